/*
 * Checks which typed texts count as a bare number, and that a huge run of blanks before a stray
 * letter is turned down.
 */
import { expect, test } from "vitest";

import { readPlainNumber } from "./plain-number.ts";

test.each<[text: string, value: number | undefined]>([
  ["12", 12],
  [" 12.5 ", 12.5],
  ["12,5 mm", 12.5],
  ["90°", 90],
  ["45 DEG", 45],
  ["7.", 7],
  [",5", 0.5],
  ["-3", undefined],
  ["1e3", undefined],
  ["5 cm", undefined],
  [".5 mm", undefined],
  ["", undefined],
  [`1${" ".repeat(200_000)}x`, undefined],
])("%j is the plain number %s", (text, value) => {
  expect(readPlainNumber(text)).toBe(value);
});
