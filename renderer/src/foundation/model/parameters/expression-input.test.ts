/*
 * Checks what number a typed text stands for, or which message it gives, with and without zero and
 * negative numbers allowed.
 */
import { expect, test } from "vitest";

import { evaluateExpressionInput } from "./expression-input.ts";

const values = new Map([["width", 10]]);

// A comma may mark decimals, and units are converted: 10 − 1 cm is 10 − 10 = 0, which only the
// signed reading accepts. The first missing name is reported, and 400 nines overflow to infinity.
test.each<[text: string, unsigned: number | string, signed: number | string]>([
  ["12,5", 12.5, 12.5],
  ["5 deg", 5, 5],
  ["0", "must be positive", 0],
  ["-5", "must be positive", -5],
  ["width*2", 20, 20],
  ["width - 1 cm", "must be positive", 0],
  ["b + a", 'unknown name "b"', 'unknown name "b"'],
  [" 2+ ", 'invalid expression " 2+ "', 'invalid expression " 2+ "'],
  ["width/0", 'cannot evaluate "width/0"', 'cannot evaluate "width/0"'],
  ["9".repeat(400), "must be a finite number", "must be a finite number"],
])("%j is %s, signed %s", (text, unsigned, signed) => {
  const read = (options?: { signed: boolean }) => {
    const result = evaluateExpressionInput(text, values, options);
    return result.ok ? result.value : result.message;
  };
  expect(read()).toBe(unsigned);
  expect(read({ signed: true })).toBe(signed);
});
