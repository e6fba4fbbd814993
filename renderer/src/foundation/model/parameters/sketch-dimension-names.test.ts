/*
 * Checks how expressions name the dimensions of sketches: the identifier made from a sketch's
 * name, which texts count as references, and what a step may read or why it may not. The scope and
 * problem tests share one History, where the order of the steps and the clashing names decide each
 * expected result.
 */
import { describe, expect, test } from "vitest";

import type { FeatureRecord } from "../document/project-document.ts";

import {
  expressionScopeAt,
  hasDimensionReferences,
  sketchDimensionNameProblem,
  sketchNameIdentifier,
} from "./sketch-dimension-names.ts";

/**
 * Dimensions are named d1, d2 and so on in the order of the values, and only the second is an
 * angle: 20, 45 gives a radius d1 and an angle d2.
 */
const sketch = (id: string, name: string, ...values: number[]): FeatureRecord => ({
  id,
  name,
  kind: "sketch",
  suppressed: false,
  dimensions: values.map((value, i) => ({ id: `m${i}`, name: `d${i + 1}`, kind: i === 1 ? "angle" : "radius", value })),
});

test.each<[name: string, identifier: string | undefined]>([
  ["Sketch 1", "Sketch1"],
  ["2D base", "_2Dbase"],
  ["Base-plate_ü", "Baseplate_"],
  ["Größe 2", "Gre2"],
  ["底板", undefined],
])("expressions read the sketch %j as %s", (name, identifier) => {
  expect(sketchNameIdentifier(name)).toBe(identifier);
});

test("only whole dotted names are references to dimensions", () => {
  // The point in "1.5" belongs to a number, and a text that breaks off after "+" yields no names
  // at all.
  expect(["Sketch1.d1 / 2", "1.5 * d1", "Sketch1.d1 +"].map(hasDimensionReferences)).toEqual([true, false, false]);
});

describe("a step's expressions", () => {
  // "Sketch 1" and "Sketch1" share an identifier, so neither can be read, and "底板" has none.
  // "constructor" is also a property that plain objects inherit, and its sketch comes after the
  // pad.
  const features = [
    sketch("s1", "Base", 20, 45),
    sketch("s2", "Sketch 1", 1),
    sketch("s3", "Sketch1", 2),
    { id: "pad", name: "Pad", kind: "extrude", suppressed: false },
    sketch("s4", "constructor", 7),
    sketch("s5", "底板", 8),
  ];

  test("read the sketches before the step that have a name of their own", () => {
    const { paramValues, sketchDimensions } = expressionScopeAt(features, new Map([["w", 3]]), "pad");
    expect(sketchDimensions).toEqual([
      { name: "Base.d1", value: 20, angle: false },
      { name: "Base.d2", value: 45, angle: true },
    ]);
    expect(Object.fromEntries(paramValues)).toEqual({ w: 3, "Base.d1": 20, "Base.d2": 45 });
  });

  // An id that no step has works like none: nothing ends the list early.
  test.each([undefined, "gone"])("read every sketch for the step %s", (featureId) => {
    const names = expressionScopeAt(features, new Map(), featureId).sketchDimensions.map(({ name }) => name);
    expect(names).toEqual(["Base.d1", "Base.d2", "constructor.d1"]);
  });

  // Plain objects inherit "toString" too, yet it must count as unknown here.
  test.each<[name: string, featureId: string | undefined, problem: string | undefined]>([
    ["w", "pad", undefined],
    ["Base.d1", "pad", undefined],
    ["toString.d1", "pad", 'no sketch is named "toString"'],
    ["Sketch1.d1", "pad", 'several sketches are named "Sketch1"; rename one'],
    ["Base.d3", "pad", '"Base" has no dimension "d3"'],
    ["constructor.d1", "pad", '"constructor" comes after this step in the History'],
    ["constructor.d1", undefined, undefined],
  ])("%s read by %s: %s", (name, featureId, problem) => {
    expect(sketchDimensionNameProblem(features, featureId, name)).toBe(problem);
  });
});
