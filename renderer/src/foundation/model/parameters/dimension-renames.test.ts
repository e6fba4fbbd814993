/*
 * Checks that formulas reading sketch dimensions keep up with edits. Each test passes a list of
 * steps from before and after an edit to the rewriting, then looks at the extrude's text and
 * number. Dimensions are matched by id, so a new name under an old id is a rename. Where nothing
 * changes, the tests expect the same list object back, not merely an equal one.
 */
import { beforeAll, expect, test } from "vitest";

import { registerFeatureKind } from "../document/feature-kinds.ts";
import type { FeatureRecord } from "../document/project-document.ts";
import { extrudeKind } from "../feature-kinds/document/extrude.ts";

import { rewriteSketchDimensionRefs } from "./dimension-renames.ts";

// The formula fields of a step are looked up by its kind, so the extrude must be registered before
// its distance text can be found.
beforeAll(() => registerFeatureKind(extrudeKind));

/** A sketch whose dimensions are named by the keys, and have the first, second... id. */
const sketch = (id: string, name: string, dimensions: Record<string, number>): FeatureRecord => ({
  id,
  name,
  kind: "sketch",
  suppressed: false,
  dimensions: Object.entries(dimensions).map(([dimension, value], i) => ({
    id: `m${i}`,
    name: dimension,
    kind: "distance",
    value,
  })),
});

/**
 * The text is part of the id, which keeps two extrudes in one list apart.
 */
const extrude = (distanceExpression: string, distance: number): FeatureRecord => ({
  id: `pad ${distanceExpression}`,
  name: "Pad",
  kind: "extrude",
  suppressed: false,
  distance,
  distanceExpression,
});

/**
 * Gives d1 the id m0 and d12 the id m1. One name begins with the other, so a replacement by bare
 * text would damage "Sketch1.d12" when d1 is renamed.
 */
const base = sketch("s1", "Sketch 1", { d1: 20, d12: 5 });

test.each<[edit: string, edited: FeatureRecord, text: string, newText: string, value: number]>([
  ["a sketch gets a new name", { ...base, name: "Base" }, "Sketch1.d1 + w", "Base.d1 + w", 22],
  ["a dimension does", sketch("s1", "Sketch 1", { height: 20, d12: 5 }), "Sketch1.d1", "Sketch1.height", 20],
  ["another dimension does", sketch("s1", "Sketch 1", { d9: 20, d12: 5 }), "Sketch1.d12", "Sketch1.d12", 5],
  [
    "two dimensions exchange their names",
    sketch("s1", "Sketch 1", { d12: 20, d1: 5 }),
    "Sketch1.d1 - Sketch1.d12",
    "Sketch1.d12 - Sketch1.d1",
    15,
  ],
  ["a value changes", sketch("s1", "Sketch 1", { d1: 25, d12: 5 }), "Sketch1.d1 + w", "Sketch1.d1 + w", 27],
  ["a dimension goes", sketch("s1", "Sketch 1", {}), "Sketch1.d1", "Sketch1.d1", 1],
  ["the sketch loses its readable name", { ...base, name: "底板" }, "Sketch1.d1", "Sketch1.d1", 1],
])("when %s", (_edit, edited, text, newText, value) => {
  // Starts at 1, a number no formula here gives, so a 1 in the result shows that the old number
  // was kept. With w = 2 the first row gives 20 + 2 = 22. In the exchange both names must change
  // at once: m0 is still 20 and m1 still 5, so the result stays 15.
  const pad = extrude(text, 1);
  const [, rewritten] = rewriteSketchDimensionRefs([base, pad], [edited, pad], new Map([["w", 2]]));
  expect(rewritten).toEqual({ ...pad, distanceExpression: newText, distance: value });
});

test("a sketch that takes another's name and gives it back leaves the other's readers alone", () => {
  const other = sketch("s2", "Other", { d1: 7 });
  const features = [base, other, extrude("Sketch1.d1", 20), extrude("Other.d1", 7)];
  // "Sketch 1" and "Sketch1" both read as Sketch1 in a formula, so for now the name belongs to two
  // sketches.
  const clash = features.with(1, { ...other, name: "Sketch1" });
  const clashed = rewriteSketchDimensionRefs(features, clash, new Map());
  expect(clashed).toBe(clash);
  // On the way back the old name is still shared, so "Sketch1.d1" must not turn into "Other.d1".
  expect(rewriteSketchDimensionRefs(clashed, clashed.with(1, other), new Map())).toEqual(features);
});

test("a step does not follow a sketch after it", () => {
  // The sketch comes later, so its d1 = 20 has no value here yet and the distance stays 1.
  const pad = extrude("Sketch1.d1", 1);
  const features = [pad, base];
  expect(rewriteSketchDimensionRefs(features, features, new Map())).toBe(features);
});
