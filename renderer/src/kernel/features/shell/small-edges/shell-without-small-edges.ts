import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { asPiece } from "#kernel/operations/pieces/join-pieces.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { faceWall } from "../by-face/face-wall.ts";
import { losesWall } from "../checks/room-for-walls.ts";
import { growSolid } from "../grow-solid.ts";
import { failForRoom } from "../hollow-solid.ts";
import type { Hollowing } from "../read-shell.ts";
import type { ShellJob } from "../shell-job.ts";
import { wallKey } from "../wall-key.ts";

import { wallOfPointedBevel } from "./pointed-bevels.ts";
import { withoutSmallEdges } from "./without-small-edges.ts";

/** Chamfers and roundings that the walls would swallow come off before. */
export async function shellWithoutSmallEdges<Shell extends BodyRecord | null>(
  job: ShellJob,
  clearance: number,
  build: (bare: ShellJob) => Promise<Shell> | Shell,
): Promise<Shell> {
  const { context, state, request: found } = job;
  const { featureId, thickness, outward } = job.options;
  const request = clearance > 0 ? await growSolid(context, state, featureId, found, clearance) : found;
  const bare = outward ? null : await withoutSmallEdges({ ...job, request });
  const walled = bare?.request ?? request;
  const hasOneThickness = found.thicknesses.size === 0;
  if (!outward && hasOneThickness && losesFreeFormWall(context, walled, thickness)) failForRoom(thickness);
  const shell = await build({ ...job, request: walled });
  if (!bare || !shell) return shell;
  const addWall = (index: number, wall: TopoDS_Shape | null | undefined) => {
    if (wall) addWallBehind(context, state, shell, request.solid, index, wall, featureId);
  };
  for (const bevel of bare.bevels) addWall(bevel, wallOfPointedBevel(context, request.solid, bevel, thickness));
  if (bare.isRemade) {
    const room = asPiece(walled.solid);
    context.combine(room, shell, "cut", featureId, state.featureOrder);
    Object.assign(shell, request.solid);
    context.combine(shell, room, "cut", featureId, state.featureOrder);
  } else context.combine(shell, request.solid, "intersect", featureId, state.featureOrder);
  for (const corner of bare.corners)
    addWall(corner, faceWall(context, request.solid, corner, thickness, new Map())?.shape);
  // Two roundings that meet in a groove as deep as the wall leave nothing of it there.
  return context.isSolidValid(shell.shape) ? shell : build({ ...job, request });
}

/** The library needs seconds to fail on that many free-form faces. */
const MANY_FREE_FORM_FACES = 12;

const isFreeForm = ({ surface }: FaceRecord): boolean => surface === "other";

/** Flat and round walls may be missing in the end, but without one of these the library never finds the others. */
function losesFreeFormWall(context: KernelContext, request: Hollowing, thickness: number): boolean {
  const isSlow = request.solid.faces.filter(isFreeForm).length >= MANY_FREE_FORM_FACES;
  return isSlow && losesWall(context, request, thickness, isFreeForm);
}

/** Adds the wall of one face; what others have built there already stays. */
function addWallBehind(
  context: KernelContext,
  { featureOrder }: EvaluationState,
  shell: BodyRecord,
  solid: NamedShape,
  index: number,
  wall: TopoDS_Shape,
  featureId: string,
): void {
  const key = wallKey(featureId, solid.faces[index]?.key ?? "");
  context.combine(
    shell,
    keyNewShapeBy(context, wall, () => key),
    "join",
    featureId,
    featureOrder,
  );
}
