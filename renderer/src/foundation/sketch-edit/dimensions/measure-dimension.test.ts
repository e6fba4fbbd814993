/*
 * Measures small shapes whose results can be worked out by hand, mostly from a triangle with sides
 * 3, 4 and 5, and then references that don't fit their kind. The tests share one entity map, as
 * measuring takes the map and not a sketch.
 */
import { expect, test } from "vitest";

import { entityMap, type DimensionKind, type SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { measureSketchDimension } from "./measure-dimension.ts";

const point = (id: string, x: number, y: number): SketchEntity => ({ id, kind: "point", x, y });
const line = (id: string, a: string, b: string): SketchEntity => ({ id, kind: "line", a, b });

/**
 * "dot" starts and ends in the same point, and "broken" names a point that doesn't exist. The
 * arc's start is 3 from its centre but its end 4, so its diameter of 6 shows that the start sets
 * the radius.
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

// The order of two lines matters: "slope" starts on "east", which gives 0, while "east" starts 3 *
// 4 / 5 = 2.4 from "slope".
test.each<[kind: DimensionKind, refs: string[], value: number]>([
  ["distance", ["slope"], 5],
  ["distance", ["e", "n"], 5],
  ["distance", ["origin", "e"], 4],
  // Measured to the line's extension, also beyond its ends.
  ["distance", ["far", "east"], 5],
  ["distance", ["east", "far"], 5],
  ["distance", ["slope", "east"], 0],
  ["distance", ["east", "slope"], 2.4],
  ["distance", ["n", "dot"], 5],
  ["horizontalDistance", ["far", "e"], 6],
  ["horizontalDistance", ["o", "n"], 0],
  ["verticalDistance", ["slope"], 3],
  ["radius", ["circle"], 2.5],
  ["diameter", ["arc"], 6],
  ["angle", ["east", "west"], 180],
  ["angle", ["west", "slope"], (Math.atan2(3, 4) * 180) / Math.PI],
  ["angle", ["slope", "west"], (Math.atan2(3, 4) * 180) / Math.PI],
])("%s of %j is %d", (kind, refs, value) => {
  expect(measureSketchDimension(entities, kind, refs)).toBeCloseTo(value, 12);
});

// Unlike a plain distance, a vertical one takes no point together with a line.
test.each<[kind: DimensionKind, refs: string[]]>([
  ["distance", ["east", "circle"]],
  ["distance", ["circle"]],
  ["distance", ["broken"]],
  ["verticalDistance", ["far", "east"]],
  ["radius", ["east"]],
  ["angle", ["east", "dot"]],
  ["angle", ["east", "e"]],
])("%s can't measure %j", (kind, refs) => {
  expect(measureSketchDimension(entities, kind, refs)).toBeUndefined();
});
