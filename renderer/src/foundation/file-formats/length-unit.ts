/** The units that files are written in. */
export type LengthUnit = "mm" | "cm" | "m" | "in" | "ft";

/** By unit; the model itself is in millimetres. */
export const MILLIMETRES: Readonly<Record<LengthUnit, number>> = { mm: 1, cm: 10, m: 1000, in: 25.4, ft: 304.8 };

export const isLengthUnit = (value: unknown): value is LengthUnit =>
  typeof value === "string" && Object.hasOwn(MILLIMETRES, value);
