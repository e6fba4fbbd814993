import { UNIT_FACTORS, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { ViewState } from "#store/document/view-state.ts";
import { createStore, type Store } from "#store/observable.ts";

const MM_STEPS = [0.01, 0.02, 0.05, 0.1, 0.2, 0.5, 1, 2, 5, 10, 20, 50, 100, 200, 500, 1000] as const;
const INCH_STEPS = [1 / 128, 1 / 64, 1 / 32, 1 / 16, 1 / 8, 1 / 4, 1 / 2, 1, 3, 6, 12, 24, 60].map(
  (inches) => inches * UNIT_FACTORS.in,
);
const MIN_STEP_PX = 14;

const isImperial = (unit: DisplayUnit): boolean => unit === "in" || unit === "ft";

const stepsIn = (unit: DisplayUnit): readonly number[] => (isImperial(unit) ? INCH_STEPS : MM_STEPS);

/** In millimetres: the steps at which the user may lock the grid. */
export const gridResolutionChoices = (unit: DisplayUnit): readonly number[] =>
  stepsIn(unit).filter((step) => step >= 0.1 && step <= 160);

/** In millimetres: the finest step whose lines stand far enough apart on the screen. */
export function autoGridStep(mmPerPx: number, unit: DisplayUnit): number {
  if (!Number.isFinite(mmPerPx) || mmPerPx <= 0) return isImperial(unit) ? UNIT_FACTORS.in / 4 : 5;
  const steps = stepsIn(unit);
  return steps.find((step) => step >= mmPerPx * MIN_STEP_PX) ?? steps.at(-1) ?? 0;
}

/** The step that suits the zoom of the 3D view; null before its first picture. */
export const liveGridStep: Store<{ readonly step: number | null }> = createStore<{ readonly step: number | null }>(
  () => ({ step: null }),
);

export function setLiveGridStep(step: number): void {
  if (liveGridStep.getState().step !== step) liveGridStep.setState({ step });
}

export const effectiveGridStep = (
  { gridAuto, gridStep }: Pick<ViewState, "gridAuto" | "gridStep">,
  live: number | null = liveGridStep.getState().step,
): number => (gridAuto && live !== null ? live : gridStep);

const threeDigits = (value: number): string => String(Number(value.toPrecision(3)));

/** Inches are written as fractions, as on a ruler. */
export function formatGridStep(mm: number, unit: DisplayUnit): string {
  const size = mm / UNIT_FACTORS[unit];
  if (unit === "in" && size < 1) {
    const denominator = [2, 4, 8, 16, 32, 64, 128].find(
      (parts) => Math.abs(size * parts - Math.round(size * parts)) < 1e-6,
    );
    if (denominator) return `${Math.round(size * denominator)}/${denominator} in`;
  }
  return `${threeDigits(size)} ${unit}`;
}
