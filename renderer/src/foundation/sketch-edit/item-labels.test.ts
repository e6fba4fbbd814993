/*
 * Checks the texts and glyph positions that a sketch shows for its constraints and dimensions. One
 * composer supplies the geometry for the whole file; the first test adds constraints and a
 * dimension to it, while the others make theirs by hand and use only its points, line and circle.
 */
import { expect, it } from "vitest";

import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { EMPTY_SKETCH, ORIGIN_POINT_ID, type DimensionKind } from "#foundation/model/sketch/sketch.ts";

import { addComposerDimension, SketchComposer } from "./composer.ts";
import { constraintGlyphAnchor, dimensionLabel, sketchItemLabel } from "./item-labels.ts";

const composer = new SketchComposer(EMPTY_SKETCH);
const [a, b] = [composer.addPoint([0, 0]), composer.addPoint([10, 0])];
const line = composer.addLine(a, b);
const circle = composer.addCircle(b, 2);

it("names items as people know them", () => {
  const tangent = composer.constrain("tangent", [line, circle]);
  const copy = composer.constrain("translate", [a, b, a, b]);
  const length = addComposerDimension(composer, "distance", [line], 10);
  // A dimension goes by its own name, a constraint by a readable one, and an unknown id comes back
  // as it is.
  const labels = [tangent, copy, length, "k99"].map((id) => sketchItemLabel(composer.data, id));
  expect(labels).toEqual(["Tangent", "Linear pattern", "d1", "k99"]);
});

// Angles ignore the length unit. Lengths are stored in millimetres, so 31.75 / 25.4 gives 1.25 in;
// without a unit the bare number remains.
it.each<[kind: DimensionKind, value: number, unit: DisplayUnit | undefined, label: string]>([
  ["angle", 12.504, "in", "12.5°"],
  ["distance", 12.3456, undefined, "12.35"],
  ["radius", 3, "mm", "R 3"],
  ["diameter", 31.75, "in", "Ø 1.25 in"],
])("writes a %s of %d in %s as %s", (kind, value, unit, label) => {
  expect(dimensionLabel({ id: "m1", name: "d1", kind, refs: [line], value }, unit)).toBe(label);
});

// The circle's own spot is up and to the left of its centre, at 135 degrees. The tangent glyph is
// halfway between that and the line's middle [5, 0]. A coincident glyph stands on the first point
// instead of halfway.
it.each([
  ["fixed", [circle], [10 - Math.SQRT2, Math.SQRT2]],
  ["tangent", [line, circle], [(15 - Math.SQRT2) / 2, Math.SQRT1_2]],
  ["coincident", [b, ORIGIN_POINT_ID], [10, 0]],
  ["horizontal", [b, ORIGIN_POINT_ID], [5, 0]],
] as const)("places the glyph of %s on %j", (kind, refs, [x, y]) => {
  const anchor = constraintGlyphAnchor(composer.data, { id: "k1", kind, refs });
  expect(anchor?.[0]).toBeCloseTo(x);
  expect(anchor?.[1]).toBeCloseTo(y);
});
