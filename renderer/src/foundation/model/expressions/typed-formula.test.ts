/*
 * Checks that typed fractions and mixed numbers become formulas with the meant value, and that
 * near misses come back unchanged.
 */
import { expect, it } from "vitest";

import { compileExpression } from "./compile.ts";
import { typedFormula } from "./typed-formula.ts";

it.each([
  ["3/16 in", 4.7625],
  ['wall - 1/8"', -1.175],
  ["2 * (wall + 1 / 4 inch)", 16.7],
  ["max(wall, 1/2 ft)", 152.4],
  ["10 in/4", 63.5],
  ["wall/2 in", 2 / 50.8],
  ["1/2*inner", 5],
  ["1 1/4", 1.25],
  ['inner - 1 1/4"', -21.75],
  ["10/2 1/2", 4],
  ["max(1 3/16 in, 2)", 30.1625],
  ["=2*wall", 4],
  ["= 1 1/4", 1.25],
])("reads %s as %d", (text, value) => {
  const names = new Map(Object.entries({ wall: 2, inner: 10 }));
  const formula = typedFormula(text);
  // A text that fails to compile gives undefined here and so fails its row.
  expect(compileExpression(formula)?.evaluate((name) => names.get(name))).toBeCloseTo(value, 9);
});

it.each(["sin 1 1/4", "1 1/4x", "1 1/2.5", "3 1 1/4"])("leaves %s alone", (text) => {
  expect(typedFormula(text)).toBe(text);
});
