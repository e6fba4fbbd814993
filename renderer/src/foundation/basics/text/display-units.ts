/** What lengths are shown and typed in; documents stay in millimetres. In the order in which people choose. */
export const DISPLAY_UNITS = ["mm", "cm", "m", "in", "ft"] as const;
export type DisplayUnit = (typeof DISPLAY_UNITS)[number];
type PerUnit<Value> = Readonly<Record<DisplayUnit, Value>>;

/** Millimetres. */
export const UNIT_FACTORS: PerUnit<number> = { mm: 1, cm: 10, m: 1000, in: 25.4, ft: 304.8 };

export const UNIT_LABELS: PerUnit<string> = {
  mm: "Millimetres (mm)",
  cm: "Centimetres (cm)",
  m: "Metres (m)",
  in: "Inches (in)",
  ft: "Feet (ft)",
};

export const UNIT_DECIMALS: PerUnit<number> = { mm: 2, cm: 3, m: 5, in: 3, ft: 4 };
const AREA_DECIMALS: PerUnit<number> = { mm: 2, cm: 4, m: 8, in: 4, ft: 7 };
const VOLUME_DECIMALS: PerUnit<number> = { mm: 1, cm: 4, m: 10, in: 4, ft: 8 };

export const isLengthUnit = (value: unknown): value is DisplayUnit => DISPLAY_UNITS.some((unit) => unit === value);

export const mmToUnit = (mm: number, unit: DisplayUnit): number => mm / UNIT_FACTORS[unit];
export const unitToMm = (value: number, unit: DisplayUnit): number => value * UNIT_FACTORS[unit];

/** Rounds halves away from zero and writes no needless zeros. */
export function shortDecimal(value: number, decimals: number): string {
  const text = value.toFixed(decimals).replace(/\.0+$|(\.\d*[1-9])0+$/u, "$1");
  return text === "-0" ? "0" : text;
}

/** For number fields, which show more decimals than labels do. */
export const formatUnitNumber = (mm: number, unit: DisplayUnit, extraDecimals = 1): string =>
  shortDecimal(mmToUnit(mm, unit), UNIT_DECIMALS[unit] + extraDecimals);

export const formatLength = (mm: number, unit: DisplayUnit): string => `${formatUnitNumber(mm, unit, 0)} ${unit}`;

export const formatArea = (squareMm: number, unit: DisplayUnit): string =>
  `${shortDecimal(squareMm / UNIT_FACTORS[unit] ** 2, AREA_DECIMALS[unit])} ${unit}²`;

export const formatVolume = (cubicMm: number, unit: DisplayUnit): string =>
  `${shortDecimal(cubicMm / UNIT_FACTORS[unit] ** 3, VOLUME_DECIMALS[unit])} ${unit}³`;
