/*
 * Builds the options of the grid step select for a display unit.
 */
import { formatLength, unitToMm, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { SelectOption } from "#interface/kit/choices/select-options.ts";

/**
 * Each list is in its own unit, not in millimetres.
 */
const GRID_STEP_PRESETS: Readonly<Record<DisplayUnit, readonly number[]>> = {
  mm: [0.5, 1, 2, 5, 10, 20, 50],
  cm: [0.1, 0.2, 0.5, 1, 2, 5],
  m: [0.001, 0.005, 0.01, 0.05, 0.1],
  in: [1 / 32, 1 / 16, 1 / 8, 1 / 4, 1 / 2, 1],
  ft: [1 / 48, 1 / 12, 1 / 4, 1 / 2, 1],
};

/** The values are millimetres. A step that was chosen in another unit stays, as the first. */
export function gridStepOptions(unit: DisplayUnit, currentMm: number): readonly SelectOption[] {
  // Rounding drops floating-point residue, so 1/48 ft is exactly 6.35 and `includes` below can
  // find a stored step by equality.
  const presets = GRID_STEP_PRESETS[unit].map((preset) => Number(unitToMm(preset, unit).toFixed(6)));
  const steps = presets.includes(currentMm) ? presets : [currentMm, ...presets];
  return steps.map((mm) => ({ value: String(mm), label: formatLength(mm, unit) }));
}
