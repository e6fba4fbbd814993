import { isString } from "#foundation/basics/values/value-tests.ts";
import { ACCENT_COLOUR, parseBodyColour, type Rgb } from "#foundation/viewing/raster/colours.ts";

const RED: Rgb = [0.86, 0.15, 0.15];
const AMBER: Rgb = [0.96, 0.62, 0.04];
const BLUE: Rgb = [0.23, 0.51, 0.96];

/** What agents call the colours with which they mark things. */
export const NAMED_TINTS = {
  red: RED,
  amber: AMBER,
  green: [0.13, 0.77, 0.37],
  blue: BLUE,
  violet: [0.66, 0.33, 0.97],
  accent: ACCENT_COLOUR,
} as const satisfies Readonly<Record<string, Rgb>>;

/** Of print findings. */
export const SEVERITY_TINTS = {
  error: { color: RED, amount: 0.78 },
  warning: { color: AMBER, amount: 0.72 },
  info: { color: BLUE, amount: 0.5 },
} as const;

export const FAILED_CHECK: Rgb = [0.94, 0.27, 0.27];
/** Too small a gap between two bodies. */
export const CLEARANCE: Rgb = [0.98, 0.45, 0.09];
export const OVERLAP: Rgb = [0.94, 0.17, 0.42];

/** One of the names, or "#RRGGBB". */
export function parseTintColour(value: unknown): Rgb {
  const named = Object.entries(NAMED_TINTS).find(([name]) => name === value);
  if (named) return named[1];
  return isString(value) && /^#[\da-f]{6}$/iu.test(value) ? parseBodyColour(value) : ACCENT_COLOUR;
}
