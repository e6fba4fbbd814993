import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { unlessStepFails } from "#kernel/model/unless-it-fails.ts";

import { shellBehindReliefs } from "./behind-reliefs.ts";
import { buildShell } from "./build-shell.ts";
import { meetsBend } from "./by-face/inner-edges.ts";
import { shellByFace } from "./by-face/shell-by-face.ts";
import { requireSoundWalls } from "./checks/require-sound-walls.ts";
import { mayLeaveRoom } from "./checks/room-for-walls.ts";
import { shellCollaredDuct } from "./duct/shell-collared-duct.ts";
import { shellDuct } from "./duct/shell-duct.ts";
import { explainFailure } from "./explain-failure.ts";
import { growSolid } from "./grow-solid.ts";
import { closeNarrowHoles } from "./holes/close-narrow-holes.ts";
import { shellHoles } from "./holes/shell-holes.ts";
import { failForRoom, type WallOptions } from "./hollow-solid.ts";
import { runsIntoRoundEdges } from "./openings/cut-openings.ts";
import { shellWithOpenings } from "./openings/shell-with-openings.ts";
import { shellPipes } from "./pipes/shell-pipes.ts";
import { hasRaggedCone } from "./ragged-cones.ts";
import { readShell, type Hollowing } from "./read-shell.ts";
import { shellScan } from "./scan/shell-scan.ts";
import { shellAround } from "./shell-around.ts";
import { shellToothed } from "./shell-toothed.ts";
import { pointedBevels } from "./small-edges/pointed-bevels.ts";
import { shellWithoutSmallEdges } from "./small-edges/shell-without-small-edges.ts";
import { isBetweenOpenings } from "./small-edges/without-small-edges.ts";
import { isThreadCrest } from "./thread-crests.ts";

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
    shellScan(context, state, body, found, options) ??
    shellDuct(context, state, body, found, options, clearance) ??
    shellCollaredDuct(context, state, body, found, options) ??
    shellToothed(context, state, body, found, options) ??
    (await shellOrExplain(context, state, body, found, options, clearance));
  Object.assign(body, { shape, faces });
  state.touch(body.id);
}

async function shellOrExplain(
  context: KernelContext,
  state: EvaluationState,
  body: BodyRecord,
  found: Hollowing,
  options: WallOptions,
  clearance: number,
): Promise<BodyRecord> {
  const faceByFace = () => shellFaceByFace(context, state, body, found, options, clearance);
  const early = hasRaggedCone(context, found.solid) ? await unlessStepFails(faceByFace) : undefined;
  if (early) return early;
  const start = performance.now();
  try {
    return await shellByLibrary(context, state, body, found, options, clearance);
  } catch (error) {
    if (!(error instanceof FeatureError)) throw error;
    context.clock.requireTime();
    const tookMs = performance.now() - start;
    const withReliefs = async () =>
      shellPipes(context, state, body, found, options) ??
      (await shellWithoutPointedBevels(context, state, body, found, options)) ??
      (early === undefined ? await faceByFace() : null);
    const behindReliefs = () =>
      unlessStepFails(() =>
        shellBehindReliefs(context, state, found, options, (bare) =>
          shellByLibrary(context, state, body, bare, options, 0),
        ),
      );
    let shell: BodyRecord | null;
    try {
      shell = (await withReliefs()) ?? (await behindReliefs());
    } catch (second) {
      shell = second instanceof FeatureError ? await behindReliefs() : null;
      if (!shell) throw second;
    }
    if (shell) return shell;
    return explainFailure(context, found, options, { error, tookMs }, (thickness) => {
      const thin = { ...options, thickness };
      return shellDuct(context, state, body, found, thin) ?? buildShell(context, state, body, found, thin);
    });
  }
}

/** Null without such bevels, or where that fails. */
async function shellWithoutPointedBevels(
  context: KernelContext,
  state: EvaluationState,
  body: BodyRecord,
  found: Hollowing,
  options: WallOptions,
): Promise<BodyRecord | null> {
  if (options.outward || pointedBevels(context, found, options.thickness).size === 0) return null;
  const without = { ...options, dropsBevels: true };
  return unlessStepFails(async () => {
    const shell = await shellWithoutSmallEdges(context, state, found, without, 0, (bare) =>
      shellByFace(context, state, body, bare, without),
    );
    if (shell) requireSoundWalls(context, found, shell, options);
    return shell;
  });
}

async function shellFaceByFace(
  context: KernelContext,
  state: EvaluationState,
  body: BodyRecord,
  found: Hollowing,
  options: WallOptions,
  clearance: number,
): Promise<BodyRecord | null> {
  const wall = async (request: Hollowing, followsBends: boolean, keepsPosts = false): Promise<BodyRecord | null> => {
    const build = (whole: Hollowing, inward: WallOptions) =>
      shellWithoutSmallEdges(context, state, whole, inward, 0, (bare) =>
        shellByFace(context, state, body, bare, inward, followsBends),
      );
    const shell = await (options.outward
      ? shellAround(context, state, request, options, build)
      : build(request, { ...options, keepsPosts }));
    if (shell) requireSoundWalls(context, request, shell, options);
    return shell;
  };
  try {
    const request = clearance > 0 ? await growSolid(context, state, options.featureId, found, clearance) : found;
    const followingBends = () =>
      meetsBend(context, request.solid) ? unlessStepFails(() => wall(request, true)) : Promise.resolve(null);
    const withPosts = () =>
      !options.outward && request.solid.faces.some((_, face) => isBetweenOpenings(context, request, face))
        ? unlessStepFails(() => wall(request, false, true))
        : Promise.resolve(null);
    try {
      return (await wall(request, false)) ?? (await followingBends());
    } catch (error) {
      const shell = error instanceof FeatureError && ((await followingBends()) ?? (await withPosts()));
      if (shell) return shell;
      throw error;
    }
  } catch (error) {
    // Of walls with a thickness of their own, the library's failure tells which one doesn't fit.
    if (error instanceof FeatureError && found.thicknesses.size > 0) return null;
    throw error;
  }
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
  const hollow = (request: Hollowing) =>
    shellWithoutSmallEdges(context, state, request, options, clearance, async (bare) => {
      const build = (whole: Hollowing) => shellWithOpenings(context, state, body, whole, options);
      if (!options.outward) return build(bare);
      const shell = (await closeNarrowHoles(context, state, body, bare, options, build)) ?? (await build(bare));
      // The walls of a case go round the solid with its clearance.
      requireSoundWalls(context, bare, shell, options);
      return shell;
    });
  const hollowAll = async (): Promise<BodyRecord> => {
    const shell = await hollow(found);
    if (!options.outward) requireSoundWalls(context, found, shell, options);
    return shell;
  };
  const holesLast = async (): Promise<BodyRecord | null> => {
    if (options.outward || found.thicknesses.size > 0) return null;
    return unlessStepFails(async () => {
      const shell = await shellHoles(context, state, body, found, options, hollow);
      if (shell) requireSoundWalls(context, found, shell, options);
      return shell;
    });
  };
  // Where walls meet, the library would crash over countersinks, and may lose those of holes when it cuts openings later.
  const isUnsafe = found.solid.faces.some(({ surface }) => surface === "cone") || runsIntoRoundEdges(context, found);
  const shell = isUnsafe && (await holesLast());
  if (shell) return shell;
  try {
    return await hollowAll();
  } catch (error) {
    const later = error instanceof FeatureError && !isUnsafe && (await holesLast());
    if (!later) throw error;
    return later;
  }
}
