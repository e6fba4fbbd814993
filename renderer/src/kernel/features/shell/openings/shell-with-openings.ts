import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { unlessStepFails } from "#kernel/model/unless-it-fails.ts";

import { buildShell } from "../build-shell.ts";
import type { WallOptions } from "../hollow-solid.ts";
import type { Hollowing } from "../read-shell.ts";

import { cutOpenings, runsIntoRoundEdges } from "./cut-openings.ts";
import { mayOpenLater, openBetweenWalls } from "./open-between-walls.ts";

/** Has the library build the walls, and opens those afterwards that it can't leave out. */
export async function shellWithOpenings(
  context: KernelContext,
  state: EvaluationState,
  body: BodyRecord,
  request: Hollowing,
  options: WallOptions,
): Promise<BodyRecord> {
  const closed = { ...request, openFaces: new Set<number>() };
  const isCutLater = !options.outward && runsIntoRoundEdges(context, request);
  const built = isCutLater ? closed : request;
  let shell: BodyRecord;
  try {
    shell = buildShell(context, state, body, built, options);
  } catch (error) {
    if (!(error instanceof FeatureError)) throw error;
    const opened = isCutLater ? null : await openLater(context, state, body, request, options);
    if (opened) return opened;
    throw error;
  }
  if (isCutLater) cutOpenings(context, state, shell, request, options);
  return shell;
}

/** Null where that fails as well. */
async function openLater(
  context: KernelContext,
  state: EvaluationState,
  body: BodyRecord,
  request: Hollowing,
  options: WallOptions,
): Promise<BodyRecord | null> {
  if (!mayOpenLater(request, options)) return null;
  return unlessStepFails(async () => {
    const shell = buildShell(context, state, body, { ...request, openFaces: new Set() }, options);
    return (await openBetweenWalls(context, state, shell, request, options)) ? shell : null;
  });
}
