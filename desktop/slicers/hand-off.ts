/*
 * Checks a request to open a model in a slicer, writes the model below the temporary folder and
 * starts the slicer with that path. The checks run from the request's own values to the program on
 * disk, and each obstacle they meet comes back as a refusal, so no file is written before all of
 * them pass. A failed write is thrown instead, while a failed start is a refusal again.
 */
import { rm, writeFile } from "node:fs/promises";
import { join } from "node:path";

import { errorText } from "#foundation/basics/text/error-text.ts";

import type { SlicerList, SlicersBridge } from "../contract/desktop-bridge.ts";
import { errorCode } from "../files/error-code.ts";

import { receivedModel, safeModelName, timeStamp } from "./model-file.ts";
import { failureText, refusal } from "./refusal.ts";
import { startProblem, validateSlicerPath } from "./slicer-paths.ts";
import { startDetached } from "./start-detached.ts";
import { sweep, workFolder } from "./work-folder.ts";

/** Writes the model to a temporary file, and starts a listed slicer with it. */
export async function handOff(
  { slicers, platform }: SlicerList,
  tempDir: string,
  { id, model, projectName }: Readonly<Record<"id" | "model" | "projectName", unknown>>,
): ReturnType<SlicersBridge["open"]> {
  if (typeof id !== "string") return refusal("No slicer chosen.");
  // A string is the reason to refuse; otherwise this is a view of the received memory, not a copy.
  const bytes = receivedModel(model, "hand off");
  if (typeof bytes === "string") return refusal(bytes);
  const slicer = slicers.find((listed) => listed.id === id);
  if (!slicer) return refusal("This slicer is no longer registered.");
  if (!slicer.available) return refusal(`${slicer.name} was not found at ${slicer.path}.`);
  const problem = validateSlicerPath(slicer.path, platform);
  if (problem !== null) return refusal(problem);
  const notStarted = (why: string) => refusal(`${slicer.name} could not be started: ${why}`);
  const reason = startProblem(slicer.path);
  if (reason !== null) return notStarted(reason);

  const path = await writeHandoff(tempDir, projectName, bytes).catch((error: unknown) => {
    throw new Error(failureText(error), { cause: error });
  });
  try {
    await startDetached(slicer.path, [path]);
  } catch (error) {
    // The file itself is there.
    const lacksPart = errorCode(error) === "ENOENT";
    return notStarted(lacksPart ? "something that it needs to run is not installed." : errorText(error));
  }
  return { ok: true, path, slicer: slicer.name };
}

async function writeHandoff(tempDir: string, projectName: unknown, bytes: Uint8Array): Promise<string> {
  const folder = workFolder(tempDir, "slicer-handoff");
  await sweep(folder, (name, stats) => stats.isFile() && /\.3mf$/iu.test(name));
  const stem = join(folder, `${safeModelName(projectName)}-${timeStamp(new Date())}`);
  // A slicer may still be reading the file of this very second.
  for (let number = 1; ; number++) {
    const path = number === 1 ? `${stem}.3mf` : `${stem}-${number}.3mf`;
    try {
      // With "wx", looking for the name and creating the file are one step, so two hand-offs can't
      // both take it. A second "Cube" within one second gets EEXIST and becomes
      // "Cube-20260314-093005-2.3mf".
      await writeFile(path, bytes, { flag: "wx" });
      return path;
    } catch (error) {
      if (errorCode(error) === "EEXIST") continue;
      // EEXIST has gone on to the next number by now, so this can't remove another hand-off's
      // file. With force, a file that was never created doesn't replace the first error.
      await rm(path, { force: true });
      throw error;
    }
  }
}
