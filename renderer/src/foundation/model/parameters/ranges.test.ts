/*
 * Checks working out the ranges of parameters from stored numbers and expressions, and judging a
 * value against such a range.
 */
import { expect, test } from "vitest";

import type { Parameter } from "./parameter.ts";
import { evaluateParameterRanges, parameterRangeProblem, type ParameterRange } from "./ranges.ts";

const values = new Map([["base", 4]]);
const rangeOf = (fields: Partial<Parameter>) =>
  evaluateParameterRanges([{ id: "p", name: "w", unit: "mm", value: 4, ...fields }], values);

// A max below min by 5e-10 still passes, as rounding may cause that much. With base = 4 the
// expressions replace the stored numbers: min becomes −4 and step 4 / 8 = 0.5, while max has no
// expression and stays 9.
test.each<[fields: Partial<Parameter>, range: ParameterRange]>([
  [{}, {}],
  [
    { min: 3, max: 3 - 5e-10 },
    { min: 3, max: 3 - 5e-10 },
  ],
  [
    { min: 0, minExpression: "-base", max: 9, step: 1, stepExpression: "base / 8" },
    { min: -4, max: 9, step: 0.5 },
  ],
])("%j is a range", (fields, range) => {
  expect(rangeOf(fields)).toEqual({ ok: true, ranges: new Map([["p", range]]) });
});

test.each<[fields: Partial<Parameter>, message: string]>([
  [{ min: 5, max: 3 }, "w: min 5 mm is greater than max 3 mm"],
  [{ step: 0 }, "w: step must be positive"],
  [{ max: 3, maxExpression: "top + 1" }, 'w: max "top + 1" unknown name "top"'],
])("%j fails: %s", (fields, message) => {
  expect(rangeOf(fields)).toEqual({ ok: false, parameterId: "p", message });
});

// In binary 0.1 + 0.2 is slightly more than 0.3, yet it counts as inside. A range without ends
// accepts any of these values, and the message shows numbers rounded to six decimals.
test.each<[unit: Parameter["unit"], value: number, range: ParameterRange, problem: string | undefined]>([
  ["mm", 12, { min: 2, max: 10 }, "w = 12 mm is outside its range 2–10 mm"],
  ["deg", 1 / 3, { min: 5 }, "w = 0.333333° is outside its range ≥ 5°"],
  ["", 4, { max: 3 }, "w = 4 is outside its range ≤ 3"],
  ["mm", 0.1 + 0.2, { max: 0.3 }, undefined],
  ["mm", -1e9, {}, undefined],
])("in %j, %d in the range %j: %s", (unit, value, range, problem) => {
  expect(parameterRangeProblem({ name: "w", unit }, value, range)).toBe(problem);
});
