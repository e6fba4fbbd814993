import { expect, it } from "vitest";

import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";

import { patternTool, twoDirectionPattern } from "./pattern-tool.ts";
import { EMPTY_PREVIEW, previewOfEdit } from "./sketch-tool-preview.ts";

it("previews the copies along two directions, as long as these cross", () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const tool = patternTool.start([composer.addCircle(composer.addPoint([0, 0]), 1)]);
  const placed = { ...tool, first: { direction: [1, 0], spacing: 5 } } as const;
  const preview = (state: typeof tool, ...direction: [number, number]) =>
    previewOfEdit(composer.data, twoDirectionPattern(composer.data, state, { direction, spacing: 4 }));

  // Three by two, without the circle that is there, and a line for each direction.
  expect(preview(placed, 0, 1).curves).toHaveLength(5 + 2);
  expect(preview(placed, -1, 0)).toEqual(EMPTY_PREVIEW);
  expect(preview(tool, 0, 1)).toEqual(EMPTY_PREVIEW);
});
