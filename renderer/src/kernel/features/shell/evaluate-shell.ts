import { vecScale } from "#foundation/basics/math/vec3.ts";
import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";

import { FeatureError } from "../../library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "../../model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "../../model/kernel-context.ts";
import { keyNewShapeBy } from "../pieces/key-new-shape.ts";
import { prismOf } from "../solids/prisms-and-turns.ts";

import { buildShell } from "./build-shell.ts";
import { cutOpenings, runsIntoRoundEdges } from "./cut-openings.ts";
import { growSolid } from "./grow-solid.ts";
import { failForRoom, type WallOptions } from "./hollow-solid.ts";
import { readShell, type Hollowing } from "./read-shell.ts";
import { losesWall, mayLeaveRoom } from "./room-for-walls.ts";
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
  const request = clearance > 0 ? growSolid(context, featureId, found, clearance) : found;
  const options = { featureId, thickness, outward: direction === "outside" };
  const bare = options.outward ? null : await withoutSmallEdges(context, state, request, options);
  const shell = buildOpen(context, state, body, bare?.request ?? request, options);
  if (bare) {
    context.combine(shell, request.solid, "intersect", featureId, state.featureOrder);
    for (const corner of bare.corners) addWallBehind(context, state, shell, request.solid, corner, options);
  }
  body.shape = shell.shape;
  body.faces = shell.faces;
  state.touch(body.id);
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

function buildOpen(
  context: KernelContext,
  state: EvaluationState,
  body: BodyRecord,
  request: Hollowing,
  options: WallOptions,
): BodyRecord {
  const isCut = !options.outward && runsIntoRoundEdges(context, request);
  const built = isCut ? { ...request, openFaces: new Set<number>() } : request;
  const shell = explainingFailure(context, built, options, (thickness) =>
    buildShell(context, state, body, built, { ...options, thickness }),
  );
  if (isCut) cutOpenings(context, state, shell, request, options);
  return shell;
}

/** In millimetres: walls that fit into anything worth hollowing. Beside free-form faces the thinnest may still fail. */
const THIN = [0.1, 0.4];
const EXPLAINING_LIMIT_MS = 20_000;
/** Whoever waited that long for the failure wouldn't wait as long again to have it explained. */
const LONG_MS = 1000;

/** Advice to make the walls thinner is wrong where the library can't build any along these faces. */
function explainingFailure<Answer>(
  context: KernelContext,
  request: Hollowing,
  { thickness, outward }: WallOptions,
  build: (thickness: number) => Answer,
): Answer {
  const start = performance.now();
  try {
    return build(thickness);
  } catch (error) {
    const thinner = THIN.filter((thin) => thin < thickness);
    if (!(error instanceof FeatureError) || request.thicknesses.size > 0 || thinner.length === 0) throw error;
    const took = performance.now() - start;
    const isClear =
      took > EXPLAINING_LIMIT_MS || (took > LONG_MS && !outward && losesWall(context, request, thickness));
    if (isClear) throw error;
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
    if (thinner.some(isBuilt)) throw error;
    return context.fail(
      "Shell failed: the kernel can't build walls along these faces, however thin; open other faces, or shape the sides another way",
    );
  }
}
