import { chmodSync, lstatSync, mkdirSync, mkdtempSync, type Stats } from "node:fs";
import { lstat, readdir, rm } from "node:fs/promises";
import { join } from "node:path";

import { errorCode } from "../files/error-code.ts";

const OWN_FOLDER = "VovaroVAD-Korvath";
const MAX_AGE_MS = 24 * 3_600_000;

/** What is used in the place of folders that aren't the user's. */
const substitutes = new Map<string, string>();

/**
 * A folder below the temporary one that only the user can enter. Others may have been there first: with a link to the
 * user's documents in its place, they would have those swept.
 */
export function workFolder(tempDir: string, name: "slicer-handoff" | "slices"): string {
  const wanted = join(tempDir, OWN_FOLDER, name);
  mkdirSync(tempDir, { recursive: true });
  if (claim(join(tempDir, OWN_FOLDER)) && claim(wanted)) return wanted;
  const former = substitutes.get(wanted);
  if (former !== undefined && claim(former)) return former;
  const substitute = mkdtempSync(join(tempDir, `${OWN_FOLDER}-${name}-`));
  substitutes.set(wanted, substitute);
  return substitute;
}

/** Makes the folder unless something is there; answers whether it is the user's. */
function claim(folder: string): boolean {
  try {
    mkdirSync(folder, { mode: 0o700 });
  } catch (error) {
    if (errorCode(error) !== "EEXIST") throw error;
  }
  const stats = lstatSync(folder);
  if (!stats.isDirectory() || stats.uid !== (process.getuid?.() ?? stats.uid)) return false;
  chmodSync(folder, 0o700);
  return true;
}

/** Removes those of the chosen entries that are more than a day old. */
export async function sweep(folder: string, isChosen: (name: string, stats: Stats) => boolean): Promise<void> {
  try {
    for (const name of await readdir(folder)) {
      const path = join(folder, name);
      const stats = await lstat(path);
      if (isChosen(name, stats) && Date.now() - stats.mtimeMs > MAX_AGE_MS) await rm(path, { recursive: true });
    }
  } catch {
    // What is left goes the next time.
  }
}
