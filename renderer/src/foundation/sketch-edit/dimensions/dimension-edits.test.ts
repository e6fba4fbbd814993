/*
 * Runs the dimension edits on one sketch and compares what comes back: a changed sketch, or a
 * refusal with its reason. The formula of the second dimension reads the first, so that a rename
 * has something to rewrite. The edits build new objects, which lets the tests share that sketch
 * and compare by identity where an edit leaves a part alone.
 */
import { describe, expect, it } from "vitest";

import { EMPTY_SKETCH, type Sketch } from "#foundation/model/sketch/sketch.ts";

import {
  makeDrivingDimensions,
  makeReferenceDimensions,
  newDrivingDimensions,
  renameSketchDimension,
  setDimensionValueOrExpression,
} from "./dimension-edits.ts";

const dimension = (id: string, name: string, expression?: string) => ({
  id,
  name,
  kind: "distance" as const,
  refs: ["l1"],
  value: 10,
  ...(expression !== undefined && { expression }),
});

/**
 * "d10" begins with "d1", which would expose a rename that matches part of a name. "width" belongs
 * to no dimension here, so the formula reads it as a parameter.
 */
const sketch: Sketch = {
  ...EMPTY_SKETCH,
  dimensions: [dimension("m1", "d1"), dimension("m2", "d10", "2*d1 + width"), dimension("m3", "d3")],
};

const renamed = (name: string, idOrName = "d1") => renameSketchDimension(sketch, idOrName, name);

describe("setting a dimension", () => {
  // "12,5 mm" reads as a plain number and so replaces the formula, -4 loses its sign, and blank
  // text gives way to the value. A real formula is stored trimmed while the value stays 10 until a
  // solve.
  it.each([
    [{ expression: "12,5 mm" }, { value: 12.5 }],
    [{ value: -4 }, { value: 4 }],
    [{ expression: " ", value: 3 }, { value: 3 }],
    [{ expression: " d1/2 " }, { value: 10, expression: "d1/2" }],
    [{ expression: "1/8 in" }, { value: 10, expression: "1 in/8" }],
  ])("%o", (input, expected) => {
    // m2 starts with a formula; taking it out here makes the number rows fail if the edit keeps
    // the old one.
    const { expression: _expression, ...plain } = dimension("m2", "d10");
    expect(setDimensionValueOrExpression(sketch, "d10", input)).toEqual({
      ...sketch,
      dimensions: [sketch.dimensions[0], { ...plain, ...expected }, sketch.dimensions[2]],
    });
  });

  it("refuses what is no number and no formula, and an unknown dimension", () => {
    const reason = 'Give "value" (a number) or "expression"';
    expect(setDimensionValueOrExpression(sketch, "d1", {})).toEqual({ reason });
    expect(setDimensionValueOrExpression(sketch, "d1", { value: Infinity })).toEqual({ reason });
    expect(setDimensionValueOrExpression(sketch, "d9", { value: 1 })).toEqual({
      reason: 'No dimension "d9" in this sketch',
    });
  });
});

describe("renaming a dimension", () => {
  it("rewrites the formulas that read it, and only its whole name", () => {
    expect(renamed(" depth ")).toMatchObject({
      dimensions: [{ name: "depth" }, { name: "d10", expression: "2*depth + width" }, { name: "d3" }],
    });
    // The unchanged name has to be caught before the search for duplicates, which would find this
    // very dimension.
    expect(renamed("d1", "m1")).toBe(sketch);
  });

  it.each([
    ["2w", '"2w" is not a valid name (letters, digits and _; not starting with a digit)'],
    ["d3", 'Another dimension of this sketch is already named "d3"'],
    // As a dimension, "width" would take the parameter's place in the formula.
    ["width", 'A formula of this sketch already reads a parameter named "width"'],
  ])("refuses %s", (name, reason) => {
    expect(renamed(name)).toEqual({ reason });
  });
});

it("turns dimensions into reference dimensions and back, without their formulas", () => {
  const reference = makeReferenceDimensions(sketch, ["m2"]);
  expect(reference.dimensions[1]).toEqual({ ...dimension("m2", "d10"), driven: true });
  expect(reference.dimensions[0]).toBe(sketch.dimensions[0]);
  // The formula doesn't come back: the dimension now holds its value of 10.
  expect(makeDrivingDimensions(reference, ["m2"]).dimensions[1]).toEqual(dimension("m2", "d10"));
});

it("finds the driving dimensions that an edit added", () => {
  const before = { ...sketch, dimensions: sketch.dimensions.slice(0, 1) };
  // m1 was known before and m3 is driven, which leaves m2.
  expect(newDrivingDimensions(before, makeReferenceDimensions(sketch, ["m3"]))).toEqual([sketch.dimensions[1]]);
});
