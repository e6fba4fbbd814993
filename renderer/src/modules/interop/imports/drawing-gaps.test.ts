/*
 * Checks that gaps are told of only when an outline looks closed but gives no region, by
 * shortening the sides of a 60 × 40 rectangle.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { DrawingEntity } from "#foundation/formats/drawings/drawing-entity.ts";
import { drawingToSketch } from "#foundation/formats/drawings/to-sketch.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";

import { drawingGapLines } from "./drawing-gaps.ts";

const CORNERS: readonly Vec2[] = [
  [0, 0],
  [60, 0],
  [60, 40],
  [0, 40],
];
/**
 * Makes a region of its own, so one is left when the outline is open.
 */
const SCREW_HOLE: DrawingEntity = { kind: "circle", center: [30, 20], radius: 2 };

/** Each side ends too early, the first one most. */
const outline = (widest: number): DrawingEntity[] =>
  CORNERS.map(([x, y], at) => {
    // A widest gap of 5 gives 5, 4.5, 4 and 3.5.
    const gap = widest * (1 - at / 10);
    const [toX, toY] = CORNERS[(at + 1) % CORNERS.length] ?? [x, y];
    return { kind: "line", a: [x, y], b: [toX - gap * Math.sign(toX - x), toY - gap * Math.sign(toY - y)] };
  });

// Four gaps have eight open ends, which are halved for the count. A gap of 5 is past the 0.2 mm
// limit, so plain to see and not told.
it.each([
  ["closes at once", 0, 2, ""],
  ["closes all the same", 0.0003, 2, ""],
  ["looks closed", 0.02, 1, "4 gaps of up to 0.02 mm between curves, the widest at (60, 0)"],
  ["is open", 5, 1, ""],
])("tells of the gaps of an outline that %s", (_, gap, regions, told) => {
  const { sketch } = drawingToSketch([...outline(gap), SCREW_HOLE], { scaleToMm: 1 });
  expect(sketchProfiles(sketch)).toHaveLength(regions);
  expect(drawingGapLines(sketch.entities).join("").split(":")[0]).toBe(told);
});
