/** To the ten-thousandth that the standards' tables give. */
export const roundTo4 = (value: number): number => Math.round(value * 10_000) / 10_000;
