/*
 * Measures validateSchema on a long list whose items are one of six record types, once with valid
 * records and once with a mistake in each. The time is set against a trip to JSON and back on the
 * same records, which scales with the machine.
 */
import { expect, test } from "vitest";

import { compare } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";

import type { JsonSchema } from "./json-schema.ts";
import { objectSchema } from "./schema-pieces.ts";
import { validateSchema } from "./validate-schema.ts";

const text: JsonSchema = { type: "string", minLength: 1 };
/**
 * The five curves stand before the point in the schema, so a point's `kind` has to rule them out
 * before its own alternative is reached.
 */
const curves = ["line", "circle", "arc", "ellipse", "spline"].map((kind) =>
  objectSchema({ id: text, kind: { const: kind }, a: text, b: text }, ["id", "kind", "a", "b"]),
);
const number: JsonSchema = { type: "number" };
const point = objectSchema({ id: text, kind: { const: "point" }, x: number, y: number }, ["id", "kind", "x", "y"]);
const schema: JsonSchema = { type: "array", items: { oneOf: [...curves, point] } };

test("20,000 records of six kinds, right and wrong", () => {
  const points = Array.from({ length: 20_000 }, (_, n) => ({ id: `p${n}`, kind: "point", x: n, y: 1 }));
  // Only `y` has the wrong type. As `kind` still says "point", each record gives exactly one
  // problem, 20,000 in all.
  const wrong = points.map(({ id, kind, x }) => ({ id, kind, x, y: "1" }));
  expect(validateSchema(points, schema)).toEqual([]);
  expect(validateSchema(wrong, schema)).toHaveLength(20_000);

  for (const [what, records, limit, aim] of [
    ["right", points, 8, 100],
    ["wrong", wrong, 20, 250],
  ] as const) {
    const [ours, json] = compare(
      () => validateSchema(records, schema),
      () => JSON.parse(JSON.stringify(records)),
    );
    report({
      what: `20,000 ${what} records checked`,
      ours: ours.best,
      reference: json.best,
      referenceIs: "to JSON and back",
      limit,
      aim,
    });
  }
});
