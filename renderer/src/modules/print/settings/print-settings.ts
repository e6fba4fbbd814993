/*
 * Turns an unknown stored value into complete print settings, judging each field on its own so
 * that one bad field doesn't cost the others. The defaults are the same parser run on an empty
 * object, which keeps the fallback values in one place. Settings once parsed can be switched to
 * another process's thresholds, or resolved to the size of their build volume.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import { numberWithin } from "#foundation/viewing/preferences/stored-values.ts";

import { printMaterialById, printMaterials, type PrintMaterialId } from "./print-materials.ts";
import { isPrintProcess, printProcessById, type PrintProcessId, type PrintThresholds } from "./print-processes.ts";
import { buildVolumeChoices, printerVolumeById, type BuildVolumeChoice } from "./printer-volumes.ts";

export interface PrintSettings extends PrintThresholds {
  readonly process: PrintProcessId;
  readonly checkClearance: boolean;
  readonly minClearanceMm: number;
  readonly material: PrintMaterialId;
  /** In g/cm³. */
  readonly density: number;
  readonly costPerKg: number;
  readonly currency: string;
  readonly buildVolume: BuildVolumeChoice;
  readonly customVolume: Vec3;
  readonly showBuildVolume: boolean;
  readonly showOverhangs: boolean;
  readonly showThinWalls: boolean;
}

/** What is missing or out of range takes its default. */
export function parsePrintSettings(value: unknown): PrintSettings {
  const given = fieldsOf(value);
  // The fallback thresholds are FDM's whatever process is stored; `withProcessThresholds` is what
  // sets a process and its thresholds together.
  const { thresholds } = printProcessById.fdm;
  // An unknown id becomes PLA. "custom" also finds no row, but it stays the material and borrows
  // only PLA's fallback numbers: a custom density of 0 is out of range and becomes 1.24.
  const material = printMaterialById(given.material) ?? printMaterials[0];
  // Sides are checked one by one, so `[300, "a", 0]` becomes `[300, 200, 200]`, and a value that
  // is no array gives 200 for all three.
  const volume: readonly unknown[] = Array.isArray(given.customVolume) ? given.customVolume : [];
  const side = (axis: number): number => numberWithin(volume[axis], 1, 10_000, 200);
  return {
    process: isPrintProcess(given.process) ? given.process : "fdm",
    overhangAngleDeg: numberWithin(given.overhangAngleDeg, 0, 89, thresholds.overhangAngleDeg),
    minWallMm: numberWithin(given.minWallMm, 0, 100, thresholds.minWallMm),
    minHoleMm: numberWithin(given.minHoleMm, 0, 1000, thresholds.minHoleMm),
    minPinMm: numberWithin(given.minPinMm, 0, 1000, thresholds.minPinMm),
    checkClearance: given.checkClearance !== false,
    minClearanceMm: numberWithin(given.minClearanceMm, 0, 100, 0.3),
    material: given.material === "custom" ? "custom" : material.id,
    density: numberWithin(given.density, 0.01, 30, material.density),
    costPerKg: numberWithin(given.costPerKg, 0, 1_000_000, material.costPerKg),
    currency: (isString(given.currency) && given.currency.trim().slice(0, 8)) || "EUR",
    buildVolume: buildVolumeChoices.find((choice) => choice === given.buildVolume) ?? "bambuX1",
    customVolume: [side(0), side(1), side(2)],
    showBuildVolume: given.showBuildVolume !== false,
    showOverhangs: given.showOverhangs !== false,
    showThinWalls: given.showThinWalls !== false,
  };
}

export const defaultPrintSettings = parsePrintSettings({});

/**
 * The thresholds are spread last so that they replace the current ones, including any the user has
 * changed. Other settings, such as material and clearance, stay.
 */
export const withProcessThresholds = (settings: PrintSettings, process: PrintProcessId): PrintSettings => ({
  ...settings,
  process,
  ...printProcessById[process].thresholds,
});

/**
 * Null means there is no volume to compare with: "none" has no row among the printers, so its
 * lookup finds nothing.
 */
export const buildVolumeSize = ({ buildVolume, customVolume }: PrintSettings): Vec3 | null =>
  buildVolume === "custom" ? customVolume : (printerVolumeById(buildVolume)?.size ?? null);
