/*
 * Keeps the names of the chosen presets on the device as JSON and checks them when reading them
 * back. What is missing, unreadable or no string counts as not chosen, so a caller gets a full
 * record in each case.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { deviceStorage } from "#store/device-storage.ts";

/** Names of presets; empty for what isn't chosen. */
export type SliceDialogChoice = Readonly<Record<"printer" | "process" | "filament", string>>;

const KEY = "orvk.slicer.orcaChoice.v1";

export const isComplete = ({ printer, process, filament }: SliceDialogChoice): boolean =>
  printer !== "" && process !== "" && filament !== "";

export const storeChoice = (choice: SliceDialogChoice): void => deviceStorage.write(KEY, JSON.stringify(choice));

export function storedChoice(): SliceDialogChoice {
  let stored: unknown;
  try {
    stored = JSON.parse(deviceStorage.read(KEY) ?? "");
  } catch {
    stored = null;
  }
  // Each field is checked by itself: {"printer": "A1", "process": 5} keeps A1 and leaves the
  // process unchosen.
  const name = (field: string): string => (isRecord(stored) && isString(stored[field]) ? stored[field] : "");
  return { printer: name("printer"), process: name("process"), filament: name("filament") };
}
