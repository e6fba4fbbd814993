import { round3 } from "../math/round3.ts";

/** A number in a message: three decimals at most, and no zeros at the end. */
export const formatMm = (value: number): string => String(round3(value));
