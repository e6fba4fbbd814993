/*
 * Pins down the exact texts of validateSchema, their order and the places they name. A table
 * covers the keywords and the choice between alternatives; the tests after it cover names
 * inherited from Object, references that lead nowhere, and deep nesting. The schemas at the top
 * are shared, and `root` supplies the definitions that references look up.
 */
import { expect, it } from "vitest";

import type { JsonSchema } from "./json-schema.ts";
import { validateSchema } from "./validate-schema.ts";

const range: JsonSchema = { type: "object", properties: { min: { type: "number" } }, additionalProperties: false };
const point: JsonSchema = { type: "object", properties: { kind: { const: "point" }, at: { $ref: "#/$defs/Vec2" } } };
const line: JsonSchema = { type: "object", properties: { kind: { const: "line" } }, required: ["a", "b", "kind"] };
const Vec2: JsonSchema = { type: "array", items: { type: "number" }, minItems: 2, maxItems: 2 };
/**
 * Refers to itself: null, or a list of such trees. It can be nested to any depth, which the tests
 * of depth need.
 */
const Tree: JsonSchema = { anyOf: [{ type: "array", items: { $ref: "#/$defs/Tree" } }, { type: "null" }] };
const root = { $defs: { Vec2, Tree } };

// All that follows value and schema in a row is an expected problem; a row without any expects the
// value to pass.
it.each<[value: unknown, schema: JsonSchema, ...problems: string[]]>([
  [2.5, { type: "integer" }, "params: expected integer, got number"],
  [Infinity, { type: "number" }, "params: expected number, got number"],
  [[], { type: ["string", "null"], minItems: 1 }, "params: expected string or null, got array"],
  [3, { type: "number", const: 4, enum: ["a", 5] }, "params: expected 4", 'params: expected one of "a", 5, got 3'],
  [0, { minimum: 1, exclusiveMinimum: 0 }, "params: must be >= 1", "params: must be > 0"],
  [9, { maximum: 8 }, "params: must be <= 8"],
  ["", { minLength: 1, pattern: "^#" }, "params: must have at least 1 characters", "params: must match ^#"],
  ["a#", { pattern: "#" }],
  [[1], Vec2, "params: needs at least 2 item(s)"],
  [[1, "2", 3], Vec2, "params: allows at most 2 item(s)", "params[1]: expected number, got string"],
  [{ min: 1, foo: 2, bar: undefined }, range, "params.foo: unknown property (allowed: min)"],
  [{ a: 1 }, { additionalProperties: false }, "params.a: unknown property"],
  [{ a: [1], b: "" }, { additionalProperties: { type: "string" } }, "params.a: expected string, got array"],
  [{ at: [0, null] }, point, "params.at[1]: expected number, got null"],
  [null, { anyOf: [point, { type: "null" }], oneOf: [{ type: "null" }, line] }],
  [{}, { oneOf: [point, range] }, "params: matches more than one alternative"],
  // The closest alternative speaks, the first of equals.
  [{ kind: "line", a: 1 }, { oneOf: [{ ...line, required: ["x", "y"] }, line, point] }, "params.b: is required"],
  [{ kind: "arc" }, { anyOf: [range, point] }, "params.kind: unknown property (allowed: min)"],
  // What a value says that it is counts for more than how little is missing.
  [{ kind: "line" }, { oneOf: [point, line] }, "params.a: is required", "params.b: is required"],
  [[[null], [[0]]], { $ref: "#/$defs/Tree", type: "string" }, "params[1][0][0]: expected array, got integer"],
])("finds in %j what %j forbids", (value, schema, ...problems) => {
  expect(validateSchema(value, schema, root)).toEqual(problems);
});

// "toString" and "constructor" exist on every plain object through its prototype, so a check with
// `in` or by plain access would find them.
it("knows no names but the schema's and the value's own", () => {
  const schema = { properties: { size: {} }, required: ["toString"], additionalProperties: false };
  // JSON.parse makes "__proto__" an ordinary member, while an object literal would set the
  // prototype instead.
  const sent: unknown = JSON.parse('{"constructor":1,"__proto__":2}');
  expect(validateSchema(sent, schema, undefined, "request")).toEqual([
    "request.toString: is required",
    "request.constructor: unknown property (allowed: size)",
    "request.__proto__: unknown property (allowed: size)",
  ]);
  // The first would be found on the prototype, the second is not defined, and the third lacks the
  // "#/$defs/" in front.
  for (const $ref of ["#/$defs/constructor", "#/$defs/Vec3", "Vec2"]) {
    expect(() => validateSchema(1, { $ref }, root)).toThrow(`Unresolvable schema $ref "${$ref}"`);
  }
});

// Recursing through 100,000 levels would overflow the stack, so the depth has to be checked before
// the search. The only problem names no place inside the value.
it("refuses what is nested too deeply to be handled", () => {
  const nested: unknown = JSON.parse("[".repeat(100_000) + "]".repeat(100_000));
  expect(validateSchema(nested, { $ref: "#/$defs/Tree" }, root)).toEqual([
    "params: is nested more than 64 levels deep",
  ]);
});

// Sixty levels stay below the limit of 64. Each level chooses between two alternatives; if the
// closest one were searched again while only counting, the work would double with every level, up
// to 2 ** 60.
it("takes no longer for each level of a wrong value", () => {
  const nested: unknown = JSON.parse("[".repeat(60) + "0" + "]".repeat(60));
  expect(validateSchema(nested, { $ref: "#/$defs/Tree" }, root)).toEqual([
    `params${"[0]".repeat(60)}: expected array, got integer`,
  ]);
});
