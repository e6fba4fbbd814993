const LEAST = 1e-15;

/** To so many significant digits. */
export const roundToDigits = (value: number, digits: number): number => Number(value.toPrecision(digits));

/** What is no number, or too small to mean anything, becomes 0. */
export function formatXmlNumber(value: number, digits = 12): string {
  const rounded = roundToDigits(value, digits);
  return Number.isFinite(rounded) && Math.abs(rounded) >= LEAST ? String(rounded) : "0";
}

export const formatXmlVector = (values: readonly number[], digits?: number): string =>
  values.map((value) => formatXmlNumber(value, digits)).join(" ");

/** A decimal number as people write it; NaN for anything else, such as an empty text or "0x10". */
export const readDecimal = (text: string): number =>
  /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?$/iu.test(text.trim()) ? Number(text) : Number.NaN;
