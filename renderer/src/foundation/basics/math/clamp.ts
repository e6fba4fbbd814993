/**
 * Limits a value to a range; if min exceeds max, max wins.
 */
export const clamp = (value: number, min: number, max: number): number => Math.min(max, Math.max(min, value));
