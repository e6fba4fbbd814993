// The standard parts, in millimetres and under the names that the standards give their dimensions.

/** ISO 4032: `s` across the flats, `m` high. */
export const HEX_NUT_SIZES = [
  { size: "M2", d: 2, s: 4, m: 1.6 },
  { size: "M2.5", d: 2.5, s: 5, m: 2 },
  { size: "M3", d: 3, s: 5.5, m: 2.4 },
  { size: "M4", d: 4, s: 7, m: 3.2 },
  { size: "M5", d: 5, s: 8, m: 4.7 },
  { size: "M6", d: 6, s: 10, m: 5.2 },
  { size: "M8", d: 8, s: 13, m: 6.8 },
  { size: "M10", d: 10, s: 16, m: 8.4 },
  { size: "M12", d: 12, s: 18, m: 10.8 },
  { size: "M16", d: 16, s: 24, m: 14.8 },
  { size: "M20", d: 20, s: 30, m: 18 },
  { size: "M24", d: 24, s: 36, m: 21.5 },
  { size: "M30", d: 30, s: 46, m: 25.6 },
] as const;

/** ISO 4762: a head of diameter `dk` and height `k`, with a socket `s` across the flats. */
export const SOCKET_SCREW_SIZES = [
  { size: "M2", d: 2, dk: 3.8, k: 2, s: 1.5 },
  { size: "M2.5", d: 2.5, dk: 4.5, k: 2.5, s: 2 },
  { size: "M3", d: 3, dk: 5.5, k: 3, s: 2.5 },
  { size: "M4", d: 4, dk: 7, k: 4, s: 3 },
  { size: "M5", d: 5, dk: 8.5, k: 5, s: 4 },
  { size: "M6", d: 6, dk: 10, k: 6, s: 5 },
  { size: "M8", d: 8, dk: 13, k: 8, s: 6 },
  { size: "M10", d: 10, dk: 16, k: 10, s: 8 },
  { size: "M12", d: 12, dk: 18, k: 12, s: 10 },
  { size: "M16", d: 16, dk: 24, k: 16, s: 14 },
  { size: "M20", d: 20, dk: 30, k: 20, s: 17 },
  { size: "M24", d: 24, dk: 36, k: 24, s: 19 },
  { size: "M30", d: 30, dk: 45, k: 30, s: 22 },
] as const;

/** ISO 7089: the inner and the outer diameter, `h` thick. */
export const WASHER_SIZES = [
  { size: "M2", d1: 2.2, d2: 5, h: 0.3 },
  { size: "M2.5", d1: 2.7, d2: 6, h: 0.5 },
  { size: "M3", d1: 3.2, d2: 7, h: 0.5 },
  { size: "M4", d1: 4.3, d2: 9, h: 0.8 },
  { size: "M5", d1: 5.3, d2: 10, h: 1 },
  { size: "M6", d1: 6.4, d2: 12, h: 1.6 },
  { size: "M8", d1: 8.4, d2: 16, h: 1.6 },
  { size: "M10", d1: 10.5, d2: 20, h: 2 },
  { size: "M12", d1: 13, d2: 24, h: 2.5 },
  { size: "M16", d1: 17, d2: 30, h: 3 },
  { size: "M20", d1: 21, d2: 37, h: 3 },
  { size: "M24", d1: 25, d2: 44, h: 4 },
  { size: "M30", d1: 31, d2: 56, h: 4 },
] as const;

/** Across the flats of a nut, the head of a screw or a washer; 0 for sizes that there are not. */
export function fastenerWidth(part: unknown, size: unknown): number {
  if (part === "nut") return HEX_NUT_SIZES.find((row) => row.size === size)?.s ?? 0;
  if (part === "screw") return SOCKET_SCREW_SIZES.find((row) => row.size === size)?.dk ?? 0;
  return WASHER_SIZES.find((row) => row.size === size)?.d2 ?? 0;
}

/** Of the widest screw or post that a nut or a washer goes over; 0 for a screw. */
export function fastenerBore(part: unknown, size: unknown): number {
  if (part === "nut") return HEX_NUT_SIZES.find((row) => row.size === size)?.d ?? 0;
  return (part === "washer" && WASHER_SIZES.find((row) => row.size === size)?.d1) || 0;
}

/** ISO 273: the diameter of the hole that a screw passes through. */
export const CLEARANCE_HOLES: Readonly<Record<string, number>> = {
  M2: 2.4,
  "M2.5": 2.9,
  M3: 3.4,
  M4: 4.5,
  M5: 5.5,
  M6: 6.6,
  M8: 9,
  M10: 11,
  M12: 13.5,
  M16: 17.5,
  M20: 22,
  M24: 26,
  M30: 33,
};

export const HEAT_SET_INSERT_SIZES = [
  { size: "M2", hole: 3.2, length: 4 },
  { size: "M2.5", hole: 3.6, length: 5.7 },
  { size: "M3", hole: 4, length: 5.7 },
  { size: "M4", hole: 5.6, length: 8.1 },
  { size: "M5", hole: 6.4, length: 9.5 },
  { size: "M6", hole: 8, length: 12.7 },
  { size: "M8", hole: 9.7, length: 12.7 },
] as const;

export const DISC_MAGNET_SIZES = [
  { size: "3x2", diameter: 3, height: 2 },
  { size: "5x2", diameter: 5, height: 2 },
  { size: "6x2", diameter: 6, height: 2 },
  { size: "6x3", diameter: 6, height: 3 },
  { size: "8x2", diameter: 8, height: 2 },
  { size: "8x3", diameter: 8, height: 3 },
  { size: "10x2", diameter: 10, height: 2 },
  { size: "10x3", diameter: 10, height: 3 },
  { size: "10x5", diameter: 10, height: 5 },
  { size: "12x3", diameter: 12, height: 3 },
  { size: "15x3", diameter: 15, height: 3 },
  { size: "20x3", diameter: 20, height: 3 },
] as const;

/** Across what a pocket holds; 0 for sizes that there are not. */
export function pocketWidth(pocketType: unknown, size: unknown): number {
  if (pocketType === "heatSetInsert") return HEAT_SET_INSERT_SIZES.find((row) => row.size === size)?.hole ?? 0;
  if (pocketType === "magnet") return DISC_MAGNET_SIZES.find((row) => row.size === size)?.diameter ?? 0;
  return fastenerWidth(pocketType === "nutTrap" ? "nut" : "screw", size);
}
