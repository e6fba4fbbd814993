/*
 * Checks the contract from three sides: references inside the schema document lead somewhere,
 * single definitions accept and refuse sample values, and a filter picks the expected part
 * together with the definitions it needs. The module is installed once up front because the
 * definitions are read from a registry.
 */
import { beforeAll, expect, it, test } from "vitest";

import { validateSchema } from "#foundation/basics/json-schema/validate-schema.ts";
import { apiSchemaDefs } from "#store/api/api-registry.ts";
import { installModules } from "#store/modules/install-modules.ts";

import { agentApiModule } from "../agent-api-module.ts";

import { describeApi } from "./describe-api.ts";
import { SCHEMA_DOCUMENT } from "./schema-document.ts";

// Vitest evaluates the `test.each` tables while it collects tests, before this hook runs, so the
// tables hold plain values and the registry is read only inside test bodies.
beforeAll(() => installModules([agentApiModule]));

it("names only definitions that it has", () => {
  // Serialising finds references at any depth without walking the tree. The pattern relies on
  // `JSON.stringify` adding no spaces and on names made of word characters; a name with a hyphen
  // would be missed.
  const names = [...JSON.stringify(SCHEMA_DOCUMENT).matchAll(/"\$ref":"#\/\$defs\/(\w+)"/gu)].map(([, name]) => name);
  // Guards the next check, which would pass on an empty list if the pattern stopped matching.
  expect(names.length).toBeGreaterThan(0);
  expect(names.filter((name) => !Object.hasOwn(SCHEMA_DOCUMENT.$defs, name ?? ""))).toEqual([]);
});

/**
 * Valid base values: table rows spread one and change a single field, so a reported problem can
 * come only from that field.
 */
const point = { kind: "point", id: "p1", x: 0, y: 0 };
const text = { kind: "text", id: "t1", anchor: "p1", text: "", height: 5, angle: 0, font: "inter", outline: "" };
const bodyId = "body:a";
const zAxis = { kind: "world", axis: "Z" };
const linear = { kind: "linear", direction: zAxis, count: 2, spacing: 5 };
const circular = { kind: "circular", axis: zAxis, count: 3, angle: 360 };

// A row without a third entry must be valid. The messages also pin down that a `oneOf` reports the
// problem of the variant that was meant: `count: 1` gives "must be >= 2" for a linear pattern, not
// a general mismatch.
test.each<[definition: string, value: unknown, problem?: string]>([
  ["Vec3", [1, 2, 3]],
  ["Vec3", [1, 2, 3, 4], "value: allows at most 3 item(s)"],
  ["FaceInput", { bodyId, select: ">Z" }],
  ["FaceInput", { bodyId, key: "a", select: ">Z" }, "value.select: unknown property (allowed: bodyId, key, signature)"],
  ["SketchShape", { kind: "rectangle", center: [0, 0], width: 2, height: 3, expressions: { width: "wall" } }],
  ["SketchShape", { kind: "circle", cx: 0, cy: 0, radius: 0 }, "value.radius: must be > 0"],
  ["SketchEntity", { ...point, construction: true }],
  ["SketchEntity", text],
  ["SketchEntity", { ...text, align: "center" }, expect.stringMatching(/^value\.align: unknown property/u)],
  ["SketchEntity", { kind: "spline", id: "s1", mode: "fit", points: ["p1", "p2"], handles: ["p3", null] }],
  ["SketchDimension", { id: "m1", name: "1d", kind: "radius", refs: ["c1"], value: 1 }, expect.stringMatching(/name/u)],
  ["SketchPlane", { kind: "construction", featureId: "f" }],
  ["ExtrudeProfile", { kind: "sketch", featureId: "f", regions: [] }, "value.regions: needs at least 1 item(s)"],
  ["PatternDefinition", { ...linear, second: { direction: zAxis, count: 1, spacing: 0 } }],
  ["PatternDefinition", { ...linear, count: 1 }, "value.count: must be >= 2"],
  ["PatternDefinition", { ...circular, angle: 0 }, "value.angle: must be > 0"],
  ["SelectionItem", { kind: "sketchProfile", featureId: "f" }],
  ["SelectionItem", { kind: "mesh", meshId: "m" }, expect.any(String)],
  ["EdgeRule", { kind: "faceEdges", face: { bodyId, key: "a" } }],
])("a %s may be %j, unless there is a problem", (definition, value, problem) => {
  const problems = validateSchema(value, { $ref: `#/$defs/${definition}` }, { $defs: apiSchemaDefs() }, "value");
  // Only the first problem counts. A valid value gives an empty list, so `problems[0]` is
  // undefined and equals the absent third entry.
  expect(problems[0]).toEqual(problem);
});

// Expected names stand in document order, not filter order. In "feature.delete" (14 characters)
// the two single "e" pieces end at 10 and 12, which leaves exactly "te". With a further "*e" the
// "te" piece ends at 14, so no character is left for the last "e" and nothing matches.
test.each<[filter: unknown, methods: readonly string[], featureKinds: readonly string[]]>([
  ["feature.create", ["feature.create"], []],
  ["extrude", [], ["extrude"]],
  [["feature.extrude", " history.*do "], ["history.undo", "history.redo"], ["extrude"]],
  ["export.st*", ["export.stl", "export.step"], []],
  // The last "e" counts once.
  ["feature.*e*e*te", ["feature.delete"], []],
  ["feature.*e*e*te*e", [], []],
  ["  ", [], []],
])("describes what %j picks", (filter, methods, featureKinds) => {
  // A filter must leave the title and limits as they are, so they are compared apart from what it
  // picks.
  const { title, limits, ...picked } = describeApi(filter);
  expect({ title, limits }).toEqual({ title: SCHEMA_DOCUMENT.title, limits: SCHEMA_DOCUMENT.limits });
  expect([Object.keys(picked.methods), Object.keys(picked.featureKinds)]).toEqual([methods, featureKinds]);
});

it("adds the definitions that a part needs, in their order", () => {
  // Definitions are not matched against the filter but reached by reference: ShellFaceThickness
  // names FaceInput, which names FaceRef and Selector, and FaceRef leads through FaceSignature to
  // Vec3.
  expect(Object.keys(describeApi("shell").$defs)).toEqual([
    "Vec3",
    "FaceSignature",
    "FaceRef",
    "Selector",
    "FaceInput",
    "ShellFaceThickness",
  ]);
  // The bare word picks every kind because each is also tried with the prefix, as in
  // "feature.shell", which starts with "feature.".
  expect(Object.keys(describeApi("feature").featureKinds)).toEqual(Object.keys(SCHEMA_DOCUMENT.featureKinds));
  // `toBe` asks for the very same object: without a filter nothing is copied.
  expect(describeApi()).toBe(SCHEMA_DOCUMENT);
});
