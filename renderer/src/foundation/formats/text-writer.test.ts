/*
 * Checks the bytes of `TextWriter`, decoded again, for rounding and signs at the limits of its
 * number formats and for growth of its buffer.
 */
import { expect, it } from "vitest";

import { TextWriter } from "./text-writer.ts";

const textOf = (out: TextWriter): string => new TextDecoder().decode(out.bytes());

it.each([
  [0, "0"],
  [-4e-7, "0"],
  [-0.25, "-0.25"],
  [100, "100"],
  [10.000_03, "10.00003"],
  [9.999_999_6, "10"],
  [Math.fround(12.3), "12.3"],
  [999_999_999.5, "999999999.5"],
  [-5e12, "-5000000000000"],
])("writes %d as %s", (value, text) => {
  expect(textOf(new TextWriter().decimal(value))).toBe(text);
});

it("grows with what is written", () => {
  const out = new TextWriter();
  // The largest is 4,294,745,252, just below 2³², and the whole text far outgrows the first
  // buffer.
  const numbers = Array.from({ length: 20_000 }, (_, index) => index * 214_748);
  for (const number of numbers) out.integer(number).text(" für 🔩");
  expect(textOf(out)).toBe(numbers.map((number) => `${number} für 🔩`).join(""));
});
