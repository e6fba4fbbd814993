/*
 * Pins down what the expression compiler accepts, computes and refuses. Tables of texts cover
 * values, faults, missing results and the names that are read, and a property test compares random
 * sums with the arithmetic of JavaScript. Huge inputs then check that reading stays fast and does
 * not overflow the stack, and the last table covers fields with a unit of their own.
 */
import fc from "fast-check";
import { describe, expect, test } from "vitest";

import { compileExpression, constantValue, constantValueInUnit, expressionRefs, hasReferences } from "./compile.ts";

describe("compileExpression", () => {
  // Lengths come out in mm and angles in degrees, and the two may be added: 10 mm + 30 deg is 40.
  // A comma is a decimal sign in "2 * (1,5)", which gives 3, but separates arguments inside a
  // call, even next to a semicolon: "max (1,5;2)" is 5, not 2. The result of mod takes the sign of
  // the divisor, and clamp lets the upper bound win when the bounds cross. The last row has 64
  // arguments, the most that are taken.
  test.each<[text: string, value: number]>([
    ["2+3*4", 14],
    ["(2+3)*4", 20],
    ["10-4-3", 3],
    ["16/4/2", 2],
    ["-2*3", -6],
    ["2*-3", -6],
    ["--5", 5],
    ["+-+5", -5],
    [".5", 0.5],
    ["5.", 5],

    // Decimal commas, unless a call needs them between its arguments.
    ["1,5*2", 3],
    ["max(1,5)", 5],
    ["max (1,5;2)", 5],
    ["2 * (1,5)", 3],

    // Units
    ["12mm + 1in", 37.4],
    ["1 inch", 25.4],
    ["2'", 609.6],
    ['1"', 25.4],
    ["3 M", 3000],
    ["1 um * 1000", 1],
    ["90° + 1 rad", 90 + 180 / Math.PI],
    ["10 mm + 30 deg", 40],
    ["(1+2) mm", 3],
    ["max(1, 2)deg", 2],
    ["5 cm MM", 50],

    // Functions
    ["pow(2,3)", 8],
    ["mod(-1,3)", 2],
    ["mod(5,-3)", -1],
    ["clamp(5, 4, 3)", 3],
    ["SIN(30)", 0.49999999999999994],
    ["asin(1) + acos(1) + atan(1)", 135],
    ["atan2(1, -1)", 135],
    ["round(-2.5)", -2],
    ["pi()", Math.PI],
    [`min(${"7,".repeat(63)}3)`, 3],
  ])("%s = %d", (text, value) => {
    // toBe allows no tolerance, which is why the sine of 30 is listed with its rounding error.
    expect(constantValue(text)).toBe(value);
  });

  // The names "constructor" and "__proto__" make sure that the lookup of functions does not reach
  // what plain objects inherit. The last text has 65 arguments, one more than the longest accepted
  // call above.
  test.each<[fault: string, texts: string[]]>([
    ["nothing", ["", "  "]],
    ["unknown signs", ["2^3", "7%2", "1\n+2", "é", "°"]],
    ["two values in a row", ["2x", "2(3)", "2 pi()", "1e3", "5mmx", "(1+2) in", "1.2.3", "a.b.c"]],
    ["missing values", ["2+", "*2", "2**3", "()"]],
    ["stray brackets and commas", ["(1", "1)", "1,2,3", "1,5+max(2,3)", "max(1,)"]],
    ["unknown functions", ["sum(1)", "a.max(1)", "constructor(1)", "__proto__()"]],
    ["a wrong number of arguments", ["min()", "pi(1)", "mod(1)", `min(${"7,".repeat(64)}3)`]],
  ])("%s: no expression", (_fault, texts) => {
    // Collects the texts that did compile, so a failure shows which ones.
    expect(texts.filter((text) => compileExpression(text))).toEqual([]);
  });

  // These are well formed but end in infinity, NaN or an unknown name. 400 nines exceed the
  // largest double.
  test.each(["1/0", "0*(1/0)", "1/-0", "asin(2)", "sqrt(-1)", "mod(5, 0)", "pow(10, 400)", "9".repeat(400), "a+1"])(
    "%s has no value",
    (text) => {
      const compiled = compileExpression(text);
      // Without this line a text that fails to compile would pass too, since `?.` also gives
      // undefined.
      expect(compiled).toBeDefined();
      expect(compiled?.evaluate(() => undefined)).toBeUndefined();
    },
  );

  // Names come once each, in the order they first appear, and case matters. A unit after a value
  // is no name, but "2*mm" reads mm as one. A text that does not compile has no names.
  test.each<[text: string, refs: string[]]>([
    ["b * a + b - max(c, a)", ["b", "a", "c"]],
    ["width + Width", ["width", "Width"]],
    ["Sketch1.d1 * 2", ["Sketch1.d1"]],
    ["constructor + __proto__", ["constructor", "__proto__"]],
    ["pi + pi()", ["pi"]],
    ["width_mm", ["width_mm"]],
    ["width mm", ["width"]],
    ["2*mm", ["mm"]],
    ["a +", []],
  ])("%s reads %j", (text, refs) => {
    expect(expressionRefs(text)).toEqual(refs);
    expect(hasReferences(text)).toBe(refs.length > 0);
  });

  test("computes like arithmetic does", () => {
    // Never below 0.001, and divisors are drawn from these alone, so nothing divides by zero.
    const number = fc.double({ min: 0.001, max: 1000, noNaN: true }).map((value) => value.toFixed(3));
    // Minus signs are written with a blank after them, because JavaScript would read two in a row
    // as a decrement.
    const { sum } = fc.letrec<Record<"sum" | "product" | "factor", string>>((tie) => ({
      factor: fc.oneof(
        { depthSize: "small", withCrossShrink: true },
        fc.oneof(number, fc.constantFrom("a", "b")),
        tie("sum").map((text) => `(${text})`),
        tie("factor").map((text) => `- ${text}`),
      ),
      product: fc
        .tuple(
          tie("factor"),
          fc.array(
            fc.oneof(
              tie("factor").map((text) => ` * ${text}`),
              number.map((text) => `/${text}`),
            ),
            { maxLength: 3 },
          ),
        )
        .map(([first, rest]) => first + rest.join("")),
      sum: fc
        .tuple(tie("product"), fc.array(fc.tuple(fc.constantFrom("+", " - "), tie("product")), { maxLength: 3 }))
        .map(([first, rest]) => first + rest.flat().join("")),
    }));
    fc.assert(
      fc.property(sum, (text) => {
        // oxlint-disable-next-line typescript/no-implied-eval -- JavaScript reads these texts by the same rules.
        const expected: unknown = new Function("a", "b", `return ${text}`)(3, -0.7);
        // Gives the names the same values as the arguments of the function above.
        const value = compileExpression(text)?.evaluate((name) => (name === "a" ? 3 : -0.7));
        expect(value).toBe(expected);
      }),
      { seed: 1 },
    );
  });

  // Each takes seconds or overflows the stack when it is read carelessly.
  test.each<[what: string, text: string, value: number | undefined]>([
    ["a long sum", `1${"+1".repeat(100_000)}`, 100_001],
    ["many signs", `${"-".repeat(100_000)}1`, 1],
    ["many brackets", `${"(".repeat(100_000)}1${")".repeat(100_000)}`, undefined],
    ["many calls", `${"abs(".repeat(100_000)}1${")".repeat(100_000)}`, undefined],
    ["long blanks", `1${" ".repeat(200_000)}+1${"\n".repeat(200_000)}x`, undefined],
    ["a long name before a comma", `${"a".repeat(200_000)},1`, undefined],
  ])("survives %s", (_what, text, value) => {
    // Sums and signs may be any of these lengths, while 100,000 nested brackets or calls are
    // refused.
    expect(constantValue(text)).toBe(value);
  });
});

// The factor applies to bare numbers, not to those with a unit: with 10, "1 cm + 1" is 10 + 10 =
// 20, and "3 in" stays 76.2 whatever the factor. In "(1 + 1) deg" both numbers are scaled, while a
// length unit after such a bracket leaves no value.
test.each<[text: string, unitFactor: number, value: number | undefined]>([
  ["2", 25.4, 50.8],
  ["2", 10, 20],
  ["1 cm + 1", 10, 20],
  ["3 in", 25.4, 3 * 25.4],
  ["(1 + 1) deg", 10, 20],
  ["(1 + 1) mm", 10, undefined],
  ["w + 1", 25.4, undefined],
  ["2 mm", 1, 2],
])("%s in a field of %d mm is %s", (text, unitFactor, value) => {
  expect(constantValueInUnit(text, unitFactor)).toBe(value);
});
