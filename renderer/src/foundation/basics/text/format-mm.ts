/** A number in a message: three decimals at most, and no zeros at the end. */
export const formatMm = (value: number): string => String(Math.round(value * 1000) / 1000 + 0);
