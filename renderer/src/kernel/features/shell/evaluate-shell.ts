import { vecScale } from "#foundation/basics/math/vec3.ts";
import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";

import { FeatureError } from "../../library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "../../model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "../../model/kernel-context.ts";
import type { FaceRecord } from "../../naming/face-record.ts";
import { keyNewShapeBy } from "../pieces/key-new-shape.ts";
import { prismOf } from "../solids/prisms-and-turns.ts";

import { buildShell } from "./build-shell.ts";
import { cutOpenings, runsIntoRoundEdges } from "./cut-openings.ts";
import { shellDuct } from "./duct/shell-duct.ts";
import { growSolid } from "./grow-solid.ts";
import { failForRoom, type WallOptions } from "./hollow-solid.ts";
import { mayOpenLater, openBetweenWalls } from "./open-between-walls.ts";
import { readShell, type Hollowing } from "./read-shell.ts";
import { losesWall, mayLeaveRoom } from "./room-for-walls.ts";
import { shellToothed } from "./shell-toothed.ts";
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
  const made =
    shellDuct(context, state, body, found, options, clearance) ?? shellToothed(context, state, body, found, options);
  if (made) {
    putWalls(state, body, made);
    return;
  }
  const request = clearance > 0 ? growSolid(context, featureId, found, clearance) : found;
  const bare = options.outward ? null : await withoutSmallEdges(context, state, request, options);
  const walled = bare?.request ?? request;
  if (isInside && losesFreeFormWall(context, walled, thickness)) failForRoom(thickness);
  let shell = await buildOpen(context, state, body, walled, options);
  if (bare) {
    context.combine(shell, request.solid, "intersect", featureId, state.featureOrder);
    for (const corner of bare.corners) addWallBehind(context, state, shell, request.solid, corner, options);
    // Two roundings that meet in a groove as deep as the wall leave nothing of it there.
    if (!context.isSolidValid(shell.shape)) shell = await buildOpen(context, state, body, request, options);
  }
  putWalls(state, body, shell);
}

function putWalls(state: EvaluationState, body: BodyRecord, { shape, faces }: NamedShape): void {
  Object.assign(body, { shape, faces });
  state.touch(body.id);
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

async function buildOpen(
  context: KernelContext,
  state: EvaluationState,
  body: BodyRecord,
  request: Hollowing,
  options: WallOptions,
): Promise<BodyRecord> {
  const closed = { ...request, openFaces: new Set<number>() };
  const isCut = !options.outward && runsIntoRoundEdges(context, request);
  const built = isCut ? closed : request;
  const build = (thickness: number) => {
    const wall = { ...options, thickness };
    const duct = thickness < options.thickness ? shellDuct(context, state, body, request, wall) : null;
    return duct ?? buildShell(context, state, body, built, wall);
  };
  const openLater = async (): Promise<BodyRecord | null> => {
    if (isCut || !mayOpenLater(request, options)) return null;
    const shell = buildShell(context, state, body, closed, options);
    return (await openBetweenWalls(context, state, shell, request, options)) ? shell : null;
  };
  const shell = await explainingFailure(context, built, options, build, openLater);
  if (isCut) cutOpenings(context, state, shell, request, options);
  return shell;
}

/** In millimetres: walls that fit into anything worth hollowing. Beside free-form faces the thinnest may still fail. */
const THIN = [0.1, 0.4];
const EXPLAINING_LIMIT_MS = 20_000;
/** Whoever waited that long for the failure wouldn't wait twice as long again to have it explained. */
const LONG_MS = 1000;
const TOO_LONG_MS = 5000;

/**
 * Advice to make the walls thinner is wrong where the library can't build any along these faces. The other way is for
 * what fails at once.
 */
async function explainingFailure<Answer>(
  context: KernelContext,
  request: Hollowing,
  { thickness, outward }: WallOptions,
  build: (thickness: number) => Answer,
  otherWay: () => Promise<Answer | null>,
): Promise<Answer> {
  const start = performance.now();
  try {
    return build(thickness);
  } catch (error) {
    if (!(error instanceof FeatureError)) throw error;
    const took = performance.now() - start;
    const other = took > LONG_MS ? null : await withoutFailing(otherWay);
    if (other) return other;
    const thinner = THIN.filter((thin) => thin < thickness);
    if (request.thicknesses.size > 0 || thinner.length === 0) throw error;
    if (took > TOO_LONG_MS) throw new FeatureError(`${error.message}, or open other faces`, error.refs);
    if (took > LONG_MS && !outward && losesWall(context, request, thickness)) throw error;
    // Along some faces the library never comes back, and the step has failed anyway.
    context.clock.limit(EXPLAINING_LIMIT_MS, "try a thinner wall");
    const isBuilt = (thin: number): boolean => {
      try {
        build(thin);
        return true;
      } catch (second) {
        if (!(second instanceof FeatureError)) throw second;
        return false;
      }
    };
    if (thinner.slice(took > LONG_MS ? -1 : 0).some(isBuilt)) throw error;
    return context.fail(
      "Shell failed: the kernel can't build walls along these faces, however thin; open other faces, or shape the sides another way",
    );
  }
}

async function withoutFailing<Answer>(way: () => Promise<Answer | null>): Promise<Answer | null> {
  try {
    return await way();
  } catch (error) {
    if (!(error instanceof FeatureError)) throw error;
    return null;
  }
}
