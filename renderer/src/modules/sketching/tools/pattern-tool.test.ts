/*
 * Checks the preview of a linear pattern through `sketchToolPreview`, by counting curves and
 * reading chips for several pointer positions.
 */
import { expect, it } from "vitest";

import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";

import { patternTool } from "./pattern-tool.ts";
import { sketchToolPreview } from "./sketch-tools.ts";

it("previews the copies along two directions, as long as these cross", () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const tool = patternTool.start([composer.addCircle(composer.addPoint([0, 0]), 1)]);
  // With the first direction fixed along x, the pointer decides the second one only.
  const placed = { ...tool, first: { direction: [1, 0], spacing: 5 } } as const;
  const preview = (state: typeof tool, ...pos: [number, number]) =>
    sketchToolPreview(composer.data, state, { pos }, null, { construction: false, circleDimension: "radius" });

  // Three by two, without the circle that is there, and a line for each direction.
  expect(preview(placed, 0, 1).curves).toHaveLength(5 + 2);
  // This pointer lies along the first direction, so the two do not cross and nothing is drawn.
  expect(preview(placed, -1, 0).curves).toEqual([]);
  expect(preview(placed, 0, 4).chips).toMatchObject([
    { field: "count2", value: 2 },
    { field: "spacing", value: 4 },
  ]);
  // With no direction placed yet, three instances make two copies and one line.
  expect(preview(tool, 0, 1).curves).toHaveLength(2 + 1);
});
