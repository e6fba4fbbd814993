import { readdir, rm } from "node:fs/promises";
import { basename, dirname, join } from "node:path";

import { errorCode } from "./error-code.ts";

/** The name of the file that was to be replaced, and the process that was writing. */
const TEMPORARY_NAME = /^(.*)\.tmp-(\d+)(?:-\d+)?$/s;

/** Removes what a program left beside the file when it was killed while writing it. */
export async function removeAbandonedFiles(path: string): Promise<void> {
  const folder = dirname(path);
  const abandoned = (await readdir(folder).catch(() => [])).filter((name) => {
    const [, target, writer] = TEMPORARY_NAME.exec(name) ?? [];
    return target === basename(path) && hasEnded(Number(writer));
  });
  await Promise.allSettled(abandoned.map((name) => rm(join(folder, name))));
}

function hasEnded(processId: number): boolean {
  try {
    return !process.kill(processId, 0);
  } catch (error) {
    return errorCode(error) === "ESRCH";
  }
}
