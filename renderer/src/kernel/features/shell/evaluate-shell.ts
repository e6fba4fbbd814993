/*
 * Turns a body into its hollow shell, or into a case round it, by trying one way after another
 * until one gives a result. Ways for special bodies come first and answer null where they don't
 * apply; then the library is asked, and after it the slower ways that build walls face by face or
 * on a changed solid. Null means that the next way should be tried, while a FeatureError may carry
 * the reason that the user gets to see. The body itself is written to at the very end, so a
 * failure on the way leaves it alone.
 */
import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { unlessStepFails } from "#kernel/model/unless-it-fails.ts";

import { shellBehindReliefs } from "./behind-reliefs.ts";
import { meetsBend } from "./by-face/inner-edges.ts";
import { shellByFace } from "./by-face/shell-by-face.ts";
import { mayHoldTogether } from "./checks/hold-together.ts";
import { failForPieces, requireSoundWalls } from "./checks/require-sound-walls.ts";
import { mayLeaveRoom } from "./checks/room-for-walls.ts";
import { shellCollaredDuct } from "./duct/shell-collared-duct.ts";
import { shellDuct } from "./duct/shell-duct.ts";
import { shellFootedDuct } from "./duct/shell-footed-duct.ts";
import { explainFailure } from "./explain-failure.ts";
import { growSolid } from "./grow-solid.ts";
import { closeNarrowHoles } from "./holes/close-narrow-holes.ts";
import { shellHoles } from "./holes/shell-holes.ts";
import { failForRoom, NoRoomError } from "./hollow-solid.ts";
import { runsIntoRoundEdges } from "./openings/cut-openings.ts";
import { shellWithOpenings } from "./openings/shell-with-openings.ts";
import { shellPipes } from "./pipes/shell-pipes.ts";
import { hasRaggedCone } from "./ragged-cones.ts";
import { readShell, type Hollowing } from "./read-shell.ts";
import { shellScan } from "./scan/shell-scan.ts";
import { shellAround } from "./shell-around.ts";
import type { ShellJob } from "./shell-job.ts";
import { shellToothed } from "./shell-toothed.ts";
import { alongSplines } from "./small-edges/along-splines.ts";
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
  // One thickness can't decide this where faces have their own: 16 all round doesn't fit into a
  // box 30 deep, but with 3 at the front and back there is room. A case needs no room inside.
  if (isInside && !mayLeaveRoom(context, found, thickness)) failForRoom(thickness);
  const options = { featureId, thickness, outward: direction === "outside" };
  const job = { context, state, body, request: found, options };
  // The order matters, as the first result wins and the rest are not run. The footed duct is asked
  // here for bodies that the library can't manage, and again with false after the library has
  // failed.
  const { shape, faces } =
    shellScan(job) ??
    shellDuct(job, clearance) ??
    shellCollaredDuct(job) ??
    shellToothed(job) ??
    (await shellFootedDuct(job, true)) ??
    (await shellOrExplain(job, clearance));
  // Changes the record in place, so whoever holds the body sees the new shape. Shape and faces go
  // together, because faces are looked up by their index in the shape.
  Object.assign(body, { shape, faces });
  state.touch(body.id);
}

async function shellOrExplain(job: ShellJob, clearance: number): Promise<BodyRecord> {
  const { context, request, options } = job;
  if (!options.outward && !mayHoldTogether(context, request, options.thickness)) failForPieces();
  const faceByFace = () => shellFaceByFace(job, clearance);
  // Undefined means that this wasn't tried, and null that it was tried in vain. The difference is
  // used below, where walls face by face are built after the library unless that has already
  // failed here.
  const early = hasRaggedCone(context, request.solid) ? await unlessStepFails(faceByFace) : undefined;
  if (early) return early;
  const start = performance.now();
  try {
    // Awaited here, or a rejection would get past the catch below.
    return await shellByLibrary(job, clearance);
  } catch (error) {
    // Errors of other kinds don't say that the walls are impossible, so no other way is tried
    // after them.
    if (!(error instanceof FeatureError)) throw error;
    context.clock.requireTime();
    const withReliefs = async () =>
      shellPipes(job) ??
      (await shellFootedDuct(job, false)) ??
      (await shellWithoutPointedBevels(job)) ??
      (early === undefined ? await faceByFace() : null);
    const lastWays = async () =>
      (await unlessStepFails(() => shellBehindReliefs(job, (bare) => shellByLibrary(bare, 0)))) ??
      (await shellAlongSplines(job));
    let shell: BodyRecord | null;
    try {
      shell = (await withReliefs()) ?? (await lastWays());
    } catch (second) {
      // The last ways get their chance after a FeatureError too. If they give nothing, a
      // NoRoomError is dropped and the library's first error gets explained, while any other error
      // is thrown in place of that one.
      shell = second instanceof FeatureError ? await lastWays() : null;
      if (!shell && !(second instanceof NoRoomError)) throw second;
    }
    if (shell) return shell;
    // The time covers the library and the ways after it. The function tries a changed job, with
    // thinner walls or without some roundings, and its shell is never used: it just shows whether
    // the advice would work.
    return explainFailure(
      job,
      { error, tookMs: performance.now() - start },
      async (other) =>
        shellDuct(other) ??
        (await unlessStepFails(() => shellByLibrary(other, 0))) ??
        (await unlessStepFails(() => shellFaceByFace(other, 0))),
    );
  }
}

/** Null without such bevels, or where that fails. */
async function shellWithoutPointedBevels(job: ShellJob): Promise<BodyRecord | null> {
  const { context, request, options } = job;
  if (options.outward || pointedBevels(context, request, options.thickness).size === 0) return null;
  return unlessStepFails(async () => {
    const without = { ...job, options: { ...options, dropsBevels: true } };
    const shell = await shellWithoutSmallEdges(without, 0, (bare) => shellByFace(bare));
    // Checked against the request with its bevels, not the solid that the walls were built on. If
    // the check fails, the result is null like that of any other failure in here.
    if (shell) requireSoundWalls(context, request, shell, options);
    return shell;
  });
}

async function shellAlongSplines(job: ShellJob): Promise<BodyRecord | null> {
  // Gives a changed job, or null where there is nothing to change. Both ways below check their own
  // walls, so that isn't repeated here.
  const along = await alongSplines(job);
  if (!along) return null;
  return (
    (await unlessStepFails(() => shellByLibrary(along, 0))) ?? (await unlessStepFails(() => shellFaceByFace(along, 0)))
  );
}

/**
 * Null where no walls come out, or where a FeatureError meets walls with a thickness of their own.
 * Otherwise the error of the plain attempt is thrown.
 */
async function shellFaceByFace(job: ShellJob, clearance: number): Promise<BodyRecord | null> {
  const { context, state, request: found, options } = job;
  const wall = async (request: Hollowing, followsBends: boolean, keepsPosts = false): Promise<BodyRecord | null> => {
    // The clearance is 0 because the request has already been grown by it.
    const build = (whole: ShellJob) => shellWithoutSmallEdges(whole, 0, (bare) => shellByFace(bare, followsBends));
    const shell = await (options.outward
      ? shellAround({ ...job, request }, build)
      : build({ ...job, request, options: { ...options, keepsPosts } }));
    if (shell) requireSoundWalls(context, request, shell, options);
    return shell;
  };
  try {
    const request = clearance > 0 ? await growSolid(context, state, options.featureId, found, clearance) : found;
    // A function, so that this costly attempt isn't started before the plain one has failed.
    const followingBends = () =>
      meetsBend(context, request.solid) ? unlessStepFails(() => wall(request, true)) : Promise.resolve(null);
    const withPosts = () =>
      !options.outward && request.solid.faces.some((_, face) => isBetweenOpenings(context, request, face))
        ? unlessStepFails(() => wall(request, false, true))
        : Promise.resolve(null);
    try {
      return (await wall(request, false)) ?? (await followingBends());
    } catch (error) {
      // Posts are tried after an error, but not where the plain attempt gave null. Failures of
      // both further attempts are swallowed, so the error thrown below is still the first.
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
async function shellByLibrary(job: ShellJob, clearance: number): Promise<BodyRecord> {
  const { context, request, options } = job;
  const hollow = (whole: ShellJob) =>
    shellWithoutSmallEdges(whole, clearance, async (bare) => {
      // Walls inside are checked by hollowAll and holesLast instead, against the whole request and
      // not the one without small edges.
      if (!options.outward) return shellWithOpenings(bare);
      const shell = (await closeNarrowHoles(bare, shellWithOpenings)) ?? (await shellWithOpenings(bare));
      // The walls of a case go round the solid with its clearance.
      requireSoundWalls(context, bare.request, shell, options);
      return shell;
    });
  const hollowAll = async (): Promise<BodyRecord> => {
    const shell = await hollow(job);
    if (!options.outward) requireSoundWalls(context, request, shell, options);
    return shell;
  };
  // Null for a case, for walls with their own thickness, and where it fails.
  const holesLast = async (): Promise<BodyRecord | null> => {
    if (options.outward || request.thicknesses.size > 0) return null;
    return unlessStepFails(async () => {
      const shell = await shellHoles(job, hollow);
      if (shell) requireSoundWalls(context, request, shell, options);
      return shell;
    });
  };
  // Where walls meet, the library would crash over countersinks, and may lose those of holes when it cuts openings later.
  const isUnsafe =
    request.solid.faces.some(({ surface }) => surface === "cone") || runsIntoRoundEdges(context, request);
  // For such bodies the holes are left for last from the start, and everything at once is the
  // second choice. For others it is the other way round.
  const shell = isUnsafe && (await holesLast());
  if (shell) return shell;
  try {
    return await hollowAll();
  } catch (error) {
    // Not repeated for bodies where it was tried above. If it gives nothing, the error from
    // building all at once is the one that counts.
    const later = error instanceof FeatureError && !isUnsafe && (await holesLast());
    if (!later) throw error;
    return later;
  }
}
