import { vecScale } from "#foundation/basics/math/vec3.ts";
import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";

import { FeatureError } from "../../library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "../../model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "../../model/kernel-context.ts";
import type { FaceRecord } from "../../naming/face-record.ts";
import { keyNewShapeBy } from "../pieces/key-new-shape.ts";
import { prismOf } from "../solids/prisms-and-turns.ts";

import { runsIntoRoundEdges } from "./cut-openings.ts";
import { shellDuct } from "./duct/shell-duct.ts";
import { growSolid } from "./grow-solid.ts";
import { shellHoles } from "./holes/shell-holes.ts";
import { failForRoom, type WallOptions } from "./hollow-solid.ts";
import { readShell, type Hollowing } from "./read-shell.ts";
import { losesWall, mayLeaveRoom } from "./room-for-walls.ts";
import { shellToothed } from "./shell-toothed.ts";
import { shellWithOpenings } from "./shell-with-openings.ts";
import { isThreadCrest } from "./thread-crests.ts";
import { withoutSmallEdges } from "./without-small-edges.ts";

/** Hollows a body out, or makes a case that fits over it. */
export async function evaluateShell(
  feature: ShellFeature,
  state: EvaluationState,
  context: KernelContext,
): Promise<void> {
  const { id: featureId, thickness, clearance = 0, direction } = feature;
  const { body, ...found } = readShell(context, state, feature);
  // The library searches for minutes, and has never found any.
  if (found.solid.faces.some((_, face) => !found.openFaces.has(face) && isThreadCrest(context, found.solid, face))) {
    context.fail("Shell failed: walls can't follow a modelled thread; hollow the body first, then add the thread");
  }
  // The library would look for room for minutes.
  const isInside = direction !== "outside" && found.thicknesses.size === 0;
  if (isInside && !mayLeaveRoom(context, found, thickness)) failForRoom(thickness);
  const options = { featureId, thickness, outward: direction === "outside" };
  const { shape, faces } =
    shellDuct(context, state, body, found, options, clearance) ??
    shellToothed(context, state, body, found, options) ??
    (await shellByLibrary(context, state, body, found, options, clearance));
  Object.assign(body, { shape, faces });
  state.touch(body.id);
}

/** Has the library build the walls, those round holes last where it can't build all at once. */
async function shellByLibrary(
  context: KernelContext,
  state: EvaluationState,
  body: BodyRecord,
  found: Hollowing,
  options: WallOptions,
  clearance: number,
): Promise<BodyRecord> {
  const hollow = (request: Hollowing) => shellWithoutSmallEdges(context, state, body, request, options, clearance);
  const holesLast = async (): Promise<BodyRecord | null> => {
    if (options.outward || found.thicknesses.size > 0) return null;
    try {
      return await shellHoles(context, state, body, found, options, hollow);
    } catch (error) {
      if (!(error instanceof FeatureError)) throw error;
      return null;
    }
  };
  // Where walls meet, the library would crash over countersinks, and may lose those of holes when it cuts openings later.
  const isUnsafe = found.solid.faces.some(({ surface }) => surface === "cone") || runsIntoRoundEdges(context, found);
  const shell = isUnsafe && (await holesLast());
  if (shell) return shell;
  try {
    return await hollow(found);
  } catch (error) {
    const later = error instanceof FeatureError && !isUnsafe && (await holesLast());
    if (!later) throw error;
    return later;
  }
}

/** Chamfers and roundings that the walls would swallow come off before. */
async function shellWithoutSmallEdges(
  context: KernelContext,
  state: EvaluationState,
  body: BodyRecord,
  found: Hollowing,
  options: WallOptions,
  clearance: number,
): Promise<BodyRecord> {
  const { featureId, thickness, outward } = options;
  const request = clearance > 0 ? growSolid(context, featureId, found, clearance) : found;
  const bare = outward ? null : await withoutSmallEdges(context, state, request, options);
  const walled = bare?.request ?? request;
  const hasOneThickness = found.thicknesses.size === 0;
  if (!outward && hasOneThickness && losesFreeFormWall(context, walled, thickness)) failForRoom(thickness);
  const shell = await shellWithOpenings(context, state, body, walled, options);
  if (!bare) return shell;
  context.combine(shell, request.solid, "intersect", featureId, state.featureOrder);
  for (const corner of bare.corners) addWallBehind(context, state, shell, request.solid, corner, options);
  // Two roundings that meet in a groove as deep as the wall leave nothing of it there.
  return context.isSolidValid(shell.shape) ? shell : shellWithOpenings(context, state, body, request, options);
}

/** The library needs seconds to fail on that many free-form faces. */
const MANY_FREE_FORM_FACES = 12;

const isFreeForm = ({ surface }: FaceRecord): boolean => surface === "other";

/** Flat and round walls may be missing in the end, but without one of these the library never finds the others. */
function losesFreeFormWall(context: KernelContext, request: Hollowing, thickness: number): boolean {
  const isSlow = request.solid.faces.filter(isFreeForm).length >= MANY_FREE_FORM_FACES;
  return isSlow && losesWall(context, request, thickness, isFreeForm);
}

/** Adds the wall of one flat face; what others have built there already stays. */
function addWallBehind(
  context: KernelContext,
  { featureOrder }: EvaluationState,
  shell: BodyRecord,
  solid: NamedShape,
  index: number,
  { featureId, thickness }: WallOptions,
): void {
  const [face, record] = [context.topologyOf(solid.shape).faces[index], solid.faces[index]];
  if (!face || !record?.normal) return;
  const wall = prismOf(context.oc, face, vecScale(record.normal, -thickness));
  const key = `${featureId}:inner:${stripDuplicateSuffix(record.key)}`;
  context.combine(
    shell,
    keyNewShapeBy(context, wall, () => key),
    "join",
    featureId,
    featureOrder,
  );
}
