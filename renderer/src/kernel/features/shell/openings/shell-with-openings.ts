/*
 * Picks one of three ways to a shell with openings. Either buildShell leaves the open faces out
 * itself, or it makes a closed shell that cutOpenings then cuts, or, after a failure, openLater
 * makes a closed shell and moves walls out to the openings.
 */
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { unlessStepFails } from "#kernel/model/unless-it-fails.ts";

import { buildShell } from "../build-shell.ts";
import type { ShellJob } from "../shell-job.ts";

import { cutOpenings, runsIntoRoundEdges } from "./cut-openings.ts";
import { mayOpenLater, openBetweenWalls } from "./open-between-walls.ts";

/** Has the library build the walls, and opens those afterwards that it can't leave out. */
export async function shellWithOpenings(job: ShellJob): Promise<BodyRecord> {
  const isCutLater = !job.options.outward && runsIntoRoundEdges(job.context, job.request);
  let shell: BodyRecord;
  try {
    shell = buildShell(isCutLater ? withoutOpenings(job) : job);
  } catch (error) {
    if (!(error instanceof FeatureError)) throw error;
    // With isCutLater the closed shell is what has just failed, so openLater, which starts from
    // one too, isn't tried.
    const opened = isCutLater ? null : await openLater(job);
    if (opened) return opened;
    throw error;
  }
  // Outside the try, so a failure to cut goes straight to the caller.
  if (isCutLater) cutOpenings(job, shell);
  return shell;
}

const withoutOpenings = (job: ShellJob): ShellJob => ({ ...job, request: { ...job.request, openFaces: new Set() } });

/** Null where that fails as well. */
async function openLater(job: ShellJob): Promise<BodyRecord | null> {
  if (!mayOpenLater(job)) return null;
  return unlessStepFails(async () => {
    // Only the build gets the job without openings; openBetweenWalls needs the original one to
    // know which faces to open.
    const shell = buildShell(withoutOpenings(job));
    return (await openBetweenWalls(job, shell)) ? shell : null;
  });
}
