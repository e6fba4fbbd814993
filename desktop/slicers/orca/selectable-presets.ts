/*
 * Lists the presets that can be chosen, either all of one kind or those that fit a printer. For a
 * printer, its system preset and vendor are found first; they make up the test that the general
 * listing then applies to processes and filaments.
 */
import type { OrcaPresetInfo, OrcaPrinterPresets } from "../../contract/desktop-bridge.ts";

import { completePreset, isCompatible, presetChain } from "./complete-preset.ts";
import { type PresetFs, readPreset, unlessFailing } from "./preset-files.ts";
import type { OrcaPresetIndex, OrcaPresetRef, PresetKind } from "./preset-index.ts";

/** The "vendor" of the generic filaments, which are for every printer. */
const FILAMENT_LIBRARY = "OrcaFilamentLibrary";
const ORIGIN_ORDER = { user: 0, system: 1, app: 2 } as const;

/** Those of the wanted presets that are no mere parents, the user's own first. */
export function selectablePresets(
  index: OrcaPresetIndex,
  fs: PresetFs,
  kind: PresetKind,
  isWanted: (ref: OrcaPresetRef) => boolean = () => true,
): readonly OrcaPresetInfo[] {
  // Numbers in names compare by value: "PLA 2" comes before "PLA 10".
  const natural = new Intl.Collator("en", { numeric: true });
  const presets: OrcaPresetInfo[] = [];
  for (const [ref] of index[kind].values()) {
    // The file is opened only if the preset is wanted. A failure in either step drops this preset
    // alone. The mark of a parent is the text "false"; a preset without the key can be chosen.
    if (ref && unlessFailing(() => isWanted(ref) && readPreset(fs, ref.path)["instantiation"] !== "false")) {
      presets.push({ name: ref.name, kind, origin: ref.origin, vendor: ref.vendor });
    }
  }
  return presets.toSorted(
    (a, b) =>
      ORIGIN_ORDER[a.origin] - ORIGIN_ORDER[b.origin] ||
      (a.vendor === b.vendor ? natural.compare(a.name, b.name) : (a.vendor ?? "").localeCompare(b.vendor ?? "", "en")),
  );
}

export function presetsForPrinter(index: OrcaPresetIndex, fs: PresetFs, printer: string): OrcaPrinterPresets {
  const printerSystem = completePreset(index, fs, "machine", printer).system;
  const vendorOf = (name: string): string | null => index.machine.get(name)?.[0]?.vendor ?? null;
  const vendor = vendorOf(printer) ?? vendorOf(printerSystem);
  // The vendor is compared first, which spares reading the parents of other vendors' presets. With
  // no vendor known for the printer or its system preset, compatibility alone decides.
  const isForPrinter = (ref: OrcaPresetRef): boolean =>
    (vendor === null || ref.origin === "user" || ref.vendor === vendor || ref.vendor === FILAMENT_LIBRARY) &&
    isCompatible(presetChain(index, fs, ref.kind, ref.name), [printerSystem, printer]);
  return {
    printerSystem,
    processes: selectablePresets(index, fs, "process", isForPrinter),
    filaments: selectablePresets(index, fs, "filament", isForPrinter),
  };
}
