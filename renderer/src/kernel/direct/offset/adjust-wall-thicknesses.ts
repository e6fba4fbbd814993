import { asPiece } from "../../features/join-pieces.ts";
import { FeatureError } from "../../library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "../../model/evaluation-state.ts";
import type { KernelContext, NamedShape, ResolvedFace } from "../../model/kernel-context.ts";

import { offsetFacesWithHistory } from "./offset-faces-with-history.ts";
import { nameSlab, offsetSlab } from "./offset-slab.ts";
import { spaceAboveFace } from "./space-above-face.ts";

export interface WallChange {
  /** Of the wall's face, with its counter. */
  readonly key: string;
  /** In millimetres; a positive one thickens the wall. */
  readonly distance: number;
}

/**
 * Makes single walls of a hollow body thicker or thinner. Walls that grow inwards stay within the solid that was
 * hollowed; without that solid they grow outwards.
 */
export function adjustWallThicknesses(
  context: KernelContext,
  state: Pick<EvaluationState, "featureOrder">,
  body: BodyRecord,
  walls: readonly WallChange[],
  featureId: string,
  solid?: NamedShape,
): void {
  if (movePlanarWalls(context, state, body, walls, featureId)) return;
  for (const [position, wall] of walls.entries()) {
    if (movePlanarWalls(context, state, body, [wall], featureId)) continue;
    const { distance } = wall;
    const face = faceWithKey(context, body, wall.key);
    const space = distance > 0 && solid ? spaceAboveFace(context, body.shape, face, distance, solid.shape) : null;
    const piece = space
      ? nameSlab(context, featureId, position, face.geom, distance, space)
      : offsetSlab(context, featureId, position, face, distance);
    const tool = asPiece(piece);
    if (distance > 0 && solid && !space) context.combine(tool, solid, "intersect", featureId, state.featureOrder);
    context.combine(body, tool, distance > 0 ? "join" : "cut", featureId, state.featureOrder);
  }
}

/** All together, each to its own thickness; false when one of them has to be built on instead. */
function movePlanarWalls(
  context: KernelContext,
  { featureOrder }: Pick<EvaluationState, "featureOrder">,
  body: BodyRecord,
  walls: readonly WallChange[],
  featureId: string,
): boolean {
  const offsets = walls.map(({ key, distance }) => ({ face: faceWithKey(context, body, key).face, distance }));
  const moved = offsetFacesWithHistory(context, body.shape, offsets);
  if (!moved) return false;
  const { shape, history } = moved;
  body.faces = context.nameResult(shape, history, [body], featureOrder, () => `${featureId}:new`);
  body.shape = shape;
  history.free();
  return true;
}

function faceWithKey(
  { topologyOf }: Pick<KernelContext, "topologyOf">,
  { name, shape, faces }: BodyRecord,
  key: string,
): Pick<ResolvedFace, "face" | "geom"> {
  const index = faces.findIndex((face) => face.key === key);
  const geom = faces[index];
  const face = topologyOf(shape).faces[index];
  if (!geom || !face) throw new FeatureError(`Missing reference: face "${key}" on "${name}"`);
  return { face, geom };
}
