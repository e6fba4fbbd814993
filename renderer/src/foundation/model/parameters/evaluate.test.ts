/*
 * Checks evaluating parameters that read one another, written as short lines and turned into
 * parameters by a helper. Success must give the values by name, whatever the order of the lines.
 * Failure must name the one parameter to blame along with a message, even when another parameter
 * led to it.
 */
import { expect, test } from "vitest";

import { evaluateParameters } from "./evaluate.ts";
import type { Parameter } from "./parameter.ts";

/** Parameters from lines such as "a = b * 2"; a stored value of 3 stands beside each expression. */
const parametersOf = (...lines: string[]): Parameter[] =>
  lines.map((line) => {
    const [name = "", expression = ""] = line.split(" = ");
    // The stored 3 shows when an expression is not computed: "5 mm" below is a plain number, and
    // the result is 3.
    return { id: `id of ${name}`, name, unit: "mm", value: 3, expression };
  });

// Names that objects inherit must work like any others. The brackets around "__proto__" make it a
// real key of the expected object, where the plain form would set the prototype.
test.each<[lines: string[], values: Record<string, number>]>([
  [["a = b * 2", "b = 3"], { a: 6, b: 3 }],
  [["b = 3", "a = b * 2 + b"], { a: 9, b: 3 }],
  [["a = 5 mm"], { a: 3 }],
  [["constructor = __proto__ + 1", "__proto__ = 1 + 1"], { constructor: 3, ["__proto__"]: 2 }],
])("%j", (lines, values) => {
  expect(evaluateParameters(parametersOf(...lines))).toEqual({ ok: true, values: new Map(Object.entries(values)) });
});

// In the third row a only leads into the circle, so b is blamed. Names are followed from left to
// right: "b + zz" meets the failure of b first, "zz + b" the unknown name. They are also looked up
// before anything is computed, so "1/0 + zz" reports zz.
test.each<[lines: string[], culprit: string, message: string]>([
  [["a = b", "b = a"], "a", "Circular reference involving a"],
  [["a = a + 1"], "a", "Circular reference involving a"],
  [["a = b", "b = c", "c = b"], "b", "Circular reference involving b"],
  [["a = b", "b = c", "c = zz"], "c", 'c: unknown name "zz"'],
  [["a = Sketch1.d1"], "a", 'a: unknown name "Sketch1.d1"'],
  [["a = 1/0"], "a", 'a: cannot evaluate "1/0"'],
  [["a = 2+"], "a", 'a: invalid expression "2+"'],
  // The first problem met stands, wherever it lies.
  [["a = b + zz", "b = 1/0"], "b", 'b: cannot evaluate "1/0"'],
  [["a = zz + b", "b = 1/0"], "a", 'a: unknown name "zz"'],
  [["a = 1/0 + zz"], "a", 'a: unknown name "zz"'],
])("%j fails: %s, %s", (lines, culprit, message) => {
  expect(evaluateParameters(parametersOf(...lines))).toEqual({ ok: false, parameterId: `id of ${culprit}`, message });
});

test("a stored value that is not finite is refused", () => {
  const parameters = [{ id: "p", name: "a", unit: "mm", value: NaN }] as const;
  expect(evaluateParameters(parameters)).toEqual({ ok: false, parameterId: "p", message: "a: not a finite number" });
});

// A chain this deep could exhaust the call stack if each parameter were evaluated by a nested
// call. The last one is a plain number and counts with its stored 3, to which 20,000 steps add 1
// each.
test("parameters that each read the next one may be many", () => {
  const lines = Array.from({ length: 20_000 }, (_, i) => `p${i} = p${i + 1} + 1`);
  const evaluation = evaluateParameters(parametersOf(...lines, "p20000 = 0"));
  expect(evaluation.ok && evaluation.values.get("p0")).toBe(20_003);
});
