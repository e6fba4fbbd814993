/** What the main process and the headless program answer alike to requests that they can't trust. */
import { readdir } from "node:fs/promises";
import { join } from "node:path";

import { errorText } from "#foundation/basics/text/error-text.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { Answer, OrcaPresetLists, OrcaSliceChoice } from "../../contract/desktop-bridge.ts";
import { settingsFolder } from "../../files/data-folder.ts";
import { bambuConnectUrl } from "../external-links.ts";
import { receivedModel, slicedDisplayName } from "../model-file.ts";
import { refusal } from "../refusal.ts";

import type { OrcaSliceResult, OrcaSlicing } from "./orca-slicing.ts";
import type { PresetFolders } from "./preset-index.ts";

/**
 * A function, so that the environment is read at each call and not once on import. ProgramFiles is
 * a variable of Windows and may be undefined elsewhere.
 */
export const userPresetFolders = (): PresetFolders => ({
  appData: settingsFolder(),
  programFiles: process.env["ProgramFiles"],
});

/**
 * Anything but a text counts as no printer, which asks for the list of printers. Errors from
 * reading presets become refusals here, since `presets` throws them.
 */
export function answerPresets(orca: OrcaSlicing, printer: unknown): Answer<OrcaPresetLists> {
  try {
    return { ok: true, ...orca.presets(isString(printer) ? printer : null) };
  } catch (error) {
    return refusal(errorText(error));
  }
}

export async function answerSlice(
  orca: OrcaSlicing,
  model: unknown,
  projectName: unknown,
  received: unknown,
): Promise<OrcaSliceResult> {
  // The model is judged before the choice, so a request that is wrong in both hears about the
  // model.
  const bytes = receivedModel(model, "slice");
  if (isString(bytes)) return refusal(bytes);
  const choice = sliceChoiceOf(received);
  return choice ? orca.slice(bytes, projectName, choice) : refusal("Choose a printer, a process and a filament.");
}

export async function answerBambuLink(orca: OrcaSlicing, sliceId: string): Promise<Answer<{ readonly url: string }>> {
  const folder = orca.sliceFolder(sliceId);
  // The model of a project called "A.gcode" ends like a sliced file too, but is the shorter name.
  const sliced = folder === null ? [] : (await readdir(folder)).filter((name) => /\.gcode\.3mf$/iu.test(name));
  // The longest name comes first. For "A.gcode" the folder holds "A.gcode.3mf", the model, and
  // "A.gcode.gcode.3mf", the result, which is the one to open.
  const [name] = sliced.toSorted((a, b) => b.length - a.length);
  if (folder === null || name === undefined) {
    return refusal("The sliced file is gone (slices are kept for a day): slice again.");
  }
  return { ok: true, url: bambuConnectUrl(join(folder, name), slicedDisplayName(name)) };
}

const isPresetName = (name: unknown): name is string => isString(name) && name.length > 0 && name.length <= 200;

/**
 * Builds a new object from the three known fields, so others in the request go no further. It
 * takes 1 to 16 filaments, and one bad name among them voids the whole choice. Whether the presets
 * exist and fit each other is found out only while slicing.
 */
function sliceChoiceOf(value: unknown): OrcaSliceChoice | null {
  if (!isRecord(value)) return null;
  const { printer, process, filaments } = value;
  const areFilaments = Array.isArray(filaments) && filaments.length > 0 && filaments.length <= 16;
  return isPresetName(printer) && isPresetName(process) && areFilaments && filaments.every(isPresetName)
    ? { printer, process, filaments }
    : null;
}
