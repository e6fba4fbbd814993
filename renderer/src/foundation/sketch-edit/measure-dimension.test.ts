/*
 * Pins down what each kind of dimension measures on one small, fixed set of entities. Each row of
 * the table gives a kind, its refs and the expected value; undefined marks refs from which that
 * kind can't be measured.
 */
import { expect, test } from "vitest";

import { entityMap, type DimensionKind, type SketchEntity } from "../sketch/sketch.ts";

import { measureSketchDimension } from "./measure-dimension.ts";

const point = (id: string, x: number, y: number): SketchEntity => ({ id, kind: "point", x, y });
const line = (id: string, a: string, b: string): SketchEntity => ({ id, kind: "line", a, b });

/**
 * With o at the corner, e and n span a 3-4-5 triangle, so slope is 5 long and passes o at 3 · 4 /
 * 5 = 2.4. The line dot has no length, and broken names a point that the map lacks.
 */
const entities = entityMap({
  entities: [
    point("o", 0, 0),
    point("e", 4, 0),
    point("n", 0, 3),
    point("far", 10, 5),
    line("east", "o", "e"),
    line("west", "e", "o"),
    line("slope", "e", "n"),
    line("dot", "e", "e"),
    line("broken", "e", "gone"),
    { id: "circle", kind: "circle", center: "o", radius: 2.5 },
    { id: "arc", kind: "arc", center: "o", start: "n", end: "e" },
  ],
});

// The order of two lines counts: slope starts at e, which lies on east, so it reads 0, while east
// starts at o and reads 2.4 to slope.
test.each<[kind: DimensionKind, refs: string[], value: number | undefined]>([
  ["distance", ["slope"], 5],
  ["distance", ["e", "n"], 5],
  ["distance", ["origin", "e"], 4],
  // Measured to the line's extension, also beyond its ends.
  ["distance", ["far", "east"], 5],
  ["distance", ["east", "far"], 5],
  ["distance", ["slope", "east"], 0],
  ["distance", ["east", "slope"], 2.4],
  ["distance", ["n", "dot"], 5],
  ["distance", ["east", "circle"], undefined],
  ["distance", ["circle"], undefined],
  ["distance", ["broken"], undefined],
  ["horizontalDistance", ["far", "e"], 6],
  ["horizontalDistance", ["o", "n"], 0],
  ["verticalDistance", ["slope"], 3],
  ["verticalDistance", ["far", "east"], undefined],
  ["radius", ["circle"], 2.5],
  ["diameter", ["arc"], 6],
  ["radius", ["east"], undefined],
  ["angle", ["east", "west"], 180],
  ["angle", ["west", "slope"], (Math.atan2(3, 4) * 180) / Math.PI],
  ["angle", ["slope", "west"], (Math.atan2(3, 4) * 180) / Math.PI],
  ["angle", ["east", "dot"], undefined],
  ["angle", ["east", "e"], undefined],
])("%s of %j is %s", (kind, refs, value) => {
  // Roots and arc tangents leave rounding in the last digits, so numbers are matched closely, but
  // undefined has to match as it is.
  const expected: unknown = value === undefined ? undefined : expect.closeTo(value, 12);
  expect(measureSketchDimension(entities, kind, refs)).toEqual(expected);
});
