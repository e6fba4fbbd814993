import { expect } from "vitest";

/** Matches a list of numbers to so many decimals. */
export const near = (numbers: readonly number[], decimals = 5): readonly unknown[] =>
  numbers.map((number): unknown => expect.closeTo(number, decimals));
