/*
 * Checks the corners for measured and typed widths, on either side of the edge, and the refusal of
 * slips.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { threePointRectangle } from "./rectangle.ts";

it.each<[Vec2, typed: number | undefined, width: number | undefined]>([
  [[3, 7], undefined, 7],
  [[3, -7], -8, -8],
  [[3, 0], 8, 8],
  [[3, 0.05], undefined, undefined],
])("is as wide as the pointer is far, or as typed: %j, %s", (pointer, typed, width) => {
  const corners =
    width === undefined
      ? undefined
      : [
          [0, 0],
          [20, 0],
          [20, width],
          [0, width],
        ];
  expect(threePointRectangle([0, 0], [20, 0], pointer, typed)).toEqual(corners);
  // An edge of 0.05 is below the minimum of 0.1, so even a typed width gives no corners.
  expect(threePointRectangle([0, 0], [0.05, 0], pointer, typed)).toBeUndefined();
});
