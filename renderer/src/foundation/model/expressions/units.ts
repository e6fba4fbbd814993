export interface ExpressionUnit {
  /** What one of it is in document units: millimetres or degrees. */
  readonly factor: number;
  readonly quantity: "length" | "angle";
}

const length = (factor: number): ExpressionUnit => ({ factor, quantity: "length" });
const angle = (factor: number): ExpressionUnit => ({ factor, quantity: "angle" });

/** The suffixes that a number may carry, in lower case. */
export const UNITS: ReadonlyMap<string, ExpressionUnit> = new Map([
  ["mm", length(1)],
  ["cm", length(10)],
  ["m", length(1000)],
  ["in", length(25.4)],
  ["inch", length(25.4)],
  ['"', length(25.4)],
  ["ft", length(304.8)],
  ["'", length(304.8)],
  ["um", length(0.001)],
  ["deg", angle(1)],
  ["°", angle(1)],
  ["rad", angle(180 / Math.PI)],
]);

/** For patterns: longest first, so that "in" does not hide "inch". */
export const UNIT_ALTERNATIVES = [...UNITS.keys()].toSorted((a, b) => b.length - a.length).join("|");
