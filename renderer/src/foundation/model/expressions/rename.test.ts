/*
 * Checks renaming in two ways: fixed rows compare the resulting text, and a property test compares
 * the values of generated formulas before and after all their names are replaced at once.
 */
import fc from "fast-check";
import { expect, test } from "vitest";

import { compileExpression } from "./compile.ts";
import { renameAllInExpression, renameInExpression } from "./rename.ts";

test.each<[text: string, name: string, newName: string, renamed: string]>([
  ["d1+d10*Sketch1.d1", "d1", "w", "w+d10*Sketch1.d1"],
  ["Sketch1.d12 - Sketch1.d1", "Sketch1.d1", "Base.height", "Sketch1.d12 - Base.height"],
  ["  1,5 *a  mm ", "a", "length", "  1,5 *length  mm "],
  ["min(min, 5 m) + m", "m", "x", "min(min, 5 m) + x"],
  ["min(min, 5 m) + m", "min", "x", "min(x, 5 m) + m"],
])("%s with %s named %s is %s", (text, name, newName, renamed) => {
  expect(renameInExpression(text, name, newName)).toBe(renamed);
});

test("no renaming changes a value, not even when names are exchanged", () => {
  // Some names are spelled like units or functions, and "a" begins "a1", so that a replacement by
  // mere spelling would show.
  const names = ["a", "a1", "mm", "deg", "m", "max", "S.a", "S.a1", "__proto__"];
  const operand = fc.oneof(fc.constantFrom(...names), fc.constantFrom("2", "3 m", "max(a, 4)", "(1 - S.a)"));
  const sum = fc.tuple(
    fc.array(operand, { minLength: 1 }),
    fc.constantFrom("+", " * ", "-"),
    fc.constantFrom("", " mm"),
  );
  // At full length this is a permutation of the names, so that renames can swap them.
  const order = fc.shuffledSubarray(names, { minLength: names.length });
  fc.assert(
    fc.property(sum, order, ([operands, operator, unit], newNames) => {
      const text = operands.join(operator) + unit;
      const renames = new Map(names.map((name, index) => [name, newNames[index] ?? name]));
      const values = new Map(names.map((name, index) => [name, index + 0.5]));
      // A value moves with its name: the one at index 3 is worth 3.5 under its old and its new
      // name.
      const renamedValues = new Map(newNames.map((name, index) => [name, index + 0.5]));

      const value = compileExpression(text)?.evaluate((name) => values.get(name));
      // Otherwise two formulas without a value would pass as equal.
      expect(value).toBeDefined();
      const renamed = compileExpression(renameAllInExpression(text, renames));
      expect(renamed?.evaluate((name) => renamedValues.get(name))).toBe(value);
    }),
    { seed: 1 },
  );
});
