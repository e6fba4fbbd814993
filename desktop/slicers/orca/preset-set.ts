import type { OrcaSliceChoice } from "../../contract/desktop-bridge.ts";

import { BED_TEMPERATURE_KEYS } from "./bed-types.ts";
import { completePreset, isCompatible } from "./complete-preset.ts";
import { OrcaPresetError, type Preset, type PresetFs } from "./preset-files.ts";
import type { OrcaPresetIndex } from "./preset-index.ts";

/** Presets that need no other file, as OrcaSlicer's command line wants them. */
export interface OrcaPresetSet {
  readonly printer: Preset;
  readonly process: Preset;
  readonly filaments: readonly Preset[];
}

export function completePresetSet(index: OrcaPresetIndex, fs: PresetFs, choice: OrcaSliceChoice): OrcaPresetSet {
  if (choice.filaments.length === 0) throw new OrcaPresetError("Choose a filament.");
  const { settings: machine, system: printerSystem } = completePreset(index, fs, "machine", choice.printer);
  const forPrinter = (type: "process" | "filament", name: string): Preset => {
    const { settings, system } = completePreset(index, fs, type, name);
    if (isCompatible([settings], [printerSystem, choice.printer])) {
      return { ...settings, type, from: "User", inherits: system, compatible_printers: [printerSystem] };
    }
    const others = type === "process" ? "processes" : "filaments";
    throw new OrcaPresetError(`The ${type} “${name}” is not made for “${printerSystem}”: choose one of its ${others}.`);
  };
  const usualBed = machine["default_bed_type"];
  return {
    printer: {
      // Without one OrcaSlicer slices for its Cool Plate; in the process it crashes some versions.
      curr_bed_type: BED_TEMPERATURE_KEYS.has(usualBed) ? usualBed : "High Temp Plate",
      ...machine,
      type: "machine",
      from: "User",
      inherits: printerSystem,
    },
    process: forPrinter("process", choice.process),
    filaments: choice.filaments.map((name) => forPrinter("filament", name)),
  };
}

/** For versions of OrcaSlicer that look for the parent of a user's preset in their data folder, which is empty. */
export function asSystemPresets(set: OrcaPresetSet, printerName: string): OrcaPresetSet {
  const forPrinter = (preset: Preset): Preset => ({ ...withoutParent(preset), compatible_printers: [printerName] });
  return {
    printer: withoutParent(set.printer),
    process: forPrinter(set.process),
    filaments: set.filaments.map(forPrinter),
  };
}

function withoutParent(preset: Preset): Preset {
  const { inherits: _, ...others } = preset;
  return { ...others, from: "system" };
}
