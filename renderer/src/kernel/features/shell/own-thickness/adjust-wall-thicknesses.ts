import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { offsetFacesWithHistory } from "#kernel/direct/offset/offset-faces-with-history.ts";
import { INSIDE_OUT, nameSlab, offsetSlab } from "#kernel/direct/slabs/offset-slab.ts";
import { turnsInsideOut } from "#kernel/direct/slabs/room-to-move.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord, EvaluationState, FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape, ResolvedFace } from "#kernel/model/kernel-context.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { gatherPieces } from "#kernel/operations/pieces/join-pieces.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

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
  const missing = walls.find(({ key }) => !body.faces.some((face) => face.key === key));
  if (missing) throw new FeatureError(`Missing reference: face "${missing.key}" on "${body.name}"`);

  // While walls change, so do the counters of their keys; until all are done, each has a name of its own.
  const marks = new Map(walls.map(({ key }, index) => [key, `${featureId}:at:${index}`]));
  const step = { featureId, featureOrder: state.featureOrder };
  const marked = { ...body, faces: body.faces.map((face) => ({ ...face, key: marks.get(face.key) ?? face.key })) };
  const changes = walls.map(({ key, distance }) => ({ mark: marks.get(key) ?? key, distance }));
  if (!movePlanarWalls(context, step, marked, changes)) {
    const others = changes.filter((change) => !movePlanarWalls(context, step, marked, [change]));
    const thicker = others.filter(({ distance }) => distance > 0);
    if (thicker.length > 0) growWalls(context, step, marked, thicker, solid);
    for (const [position, wall] of others.entries()) {
      if (wall.distance < 0) cutWall(context, step, marked, wall, position);
    }
  }
  const names = new Map([...marks].map(([key, mark]) => [mark, stripDuplicateSuffix(key)]));
  const unmark = (key: string): string => names.get(stripDuplicateSuffix(key)) ?? stripDuplicateSuffix(key);
  const unmarked = marked.faces.map(({ key, aliases }): FaceName => ({
    key: unmark(key),
    aliases: aliases.map(unmark),
  }));
  body.faces = context.withKeys(marked.faces, numberFaceNames(unmarked, marked.faces));
  body.shape = marked.shape;
}

interface Step {
  readonly featureId: string;
  readonly featureOrder: FeatureOrder;
}

interface MarkedWall {
  readonly mark: string;
  readonly distance: number;
}

/** Builds on all walls at once, since each would change the shape of the others. */
function growWalls(
  context: KernelContext,
  { featureId, featureOrder }: Step,
  body: BodyRecord,
  walls: readonly MarkedWall[],
  solid: NamedShape | undefined,
): void {
  const { oc, volumeOf } = context;
  const volume = volumeOf(body.shape);
  const cavity = solid && booleanWithHistory(oc, "cut", solid.shape, body.shape).shape;
  const slabs: NamedShape[] = [];
  const spaces: NamedShape[] = [];
  const closing: string[] = [];
  for (const { mark, distance } of walls) {
    for (const face of facesOfWall(context, body, mark)) {
      const position = slabs.length + spaces.length;
      const space = cavity && spaceAboveFace(context, cavity, face, distance);
      if (space) spaces.push(nameSlab(context, featureId, position, face.geom, distance, space));
      else if (turnsInsideOut(oc, face.face, distance)) closing.push(mark);
      else slabs.push(offsetSlab(context, featureId, position, face, distance));
    }
  }
  for (const piece of gatherPieces(context, [...slabs, ...spaces])) {
    context.combine(body, piece, "join", featureId, featureOrder);
  }
  // Slabs don't know where the solid ends.
  if (solid && slabs.length > 0) context.combine(body, solid, "intersect", featureId, featureOrder);
  // The library may lose most of a body to which it adds the wall of a narrow cone, and call the rest valid.
  if (volumeOf(body.shape) < volume)
    throw new FeatureError("Shell failed: the walls did not grow together; try other thicknesses");
  // A rounding too small for its wall is no matter once the walls beside it have grown over it.
  if (closing.some((mark) => facesOfWall(context, body, mark).length > 0)) throw new FeatureError(INSIDE_OUT);
}

function cutWall(
  context: KernelContext,
  { featureId, featureOrder }: Step,
  body: BodyRecord,
  { mark, distance }: MarkedWall,
  position: number,
): void {
  const faces = facesOfWall(context, body, mark);
  const slabs = faces.map((face) => offsetSlab(context, featureId, position, face, distance));
  for (const slab of slabs) context.combine(body, slab, "cut", featureId, featureOrder);
}

/** Moves the walls all together; false when one of them has to be built on instead. */
function movePlanarWalls(
  context: KernelContext,
  { featureId, featureOrder }: Step,
  body: BodyRecord,
  walls: readonly MarkedWall[],
): boolean {
  const offsets = walls.flatMap(({ mark, distance }) =>
    facesOfWall(context, body, mark).map(({ face }) => ({ face, distance })),
  );
  const moved = offsetFacesWithHistory(context, body.shape, offsets);
  if (!moved) return false;
  const { shape, history } = moved;
  body.faces = context.nameResult(shape, history, [body], featureOrder, () => `${featureId}:new`);
  body.shape = shape;
  history.free();
  return true;
}

/** None when other walls have swallowed it. */
function facesOfWall(
  { topologyOf }: Pick<KernelContext, "topologyOf">,
  { shape, faces }: BodyRecord,
  mark: string,
): readonly ResolvedFace[] {
  const topology = topologyOf(shape);
  return faces.flatMap((geom, index) => {
    const face = topology.faces[index];
    return face && stripDuplicateSuffix(geom.key) === mark ? [{ face, geom, topology, index }] : [];
  });
}
