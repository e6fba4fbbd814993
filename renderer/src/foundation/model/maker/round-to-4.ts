import { roundTo } from "#foundation/basics/math/round-to.ts";
/** To the ten-thousandth that the standards' tables give. */
export const roundTo4 = (value: number): number => roundTo(value, 4);
