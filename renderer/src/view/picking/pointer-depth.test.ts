import { expect, it } from "vitest";

import type { FrameDepth } from "#view/render/frame.ts";

import { linearDepth, nearestCoarseDepth, nearestScreenBoxDepth, surfaceDepthAt } from "./pointer-depth.ts";

/** So that a depth value of 0.1 is 10 mm. */
const frame: FrameDepth = { near: 0, far: 100, orthographic: true, worldPerPxAt1: 1 };
const none = Number.NaN;

it.each([
  [true, 0.5, 50.5],
  [false, 0, 1],
  [false, 0.5, 200 / 101],
  [false, 1, 100],
])("turns depth values into distances (parallel: %s, %d)", (orthographic, value, depth) => {
  expect(linearDepth(value, { ...frame, near: 1, orthographic })).toBeCloseTo(depth, 9);
});

/** Three by three pixels, from the corner 10, 20 on. */
const depthAt = (place: readonly [number, number], z: readonly number[], radius = 32) =>
  surfaceDepthAt({ x0: 10, y0: 20, width: 3, height: 3, z: Float32Array.from(z) }, place, frame, radius);

it("takes the surface under the pointer, or the nearest ones around it", () => {
  const around = [0.1, none, none, none, none, 0.3, none, none, none];
  expect(depthAt([10.2, 20.9], around)).toEqual({ rule: "surface", depth: expect.closeTo(10, 5) });
  const near = depthAt([11.5, 21.5], around);
  expect(near?.rule).toBe("near");
  // The one a pixel away counts a little more than the one across the corner.
  expect(near?.depth).toBeGreaterThan(20);
  expect(near?.depth).toBeLessThan(21);
  expect(depthAt([11.5, 21.5], around, 1)).toBeNull();
});

it("looks for what is nearest in the whole view", () => {
  // Blocks of 10 pixels; the first row begins above the canvas.
  const map = {
    width: 4,
    height: 2,
    block: 10,
    offsetY: -5,
    z: Float32Array.of(none, 0.2, none, 0.4, none, none, none, none),
  };
  // What lies within a block's width of the nearest one counts as well.
  expect(nearestCoarseDepth(map, [5, 0], frame)).toEqual({ rule: "nearest", depth: expect.closeTo(20, 5) });
  expect(nearestCoarseDepth(map, [20, 0], frame)?.depth).toBeCloseTo(30, 5);
  expect(nearestCoarseDepth({ ...map, z: new Float32Array(8).fill(none) }, [5, 0], frame)).toBeNull();

  const box = { left: 0, top: 0, right: 10, bottom: 10, depth: 1 };
  const boxes = [{ ...box, left: -20, right: -1 }, box, { ...box, left: 40, right: 50, depth: 2 }];
  const size = { width: 100, height: 100 };
  expect(nearestScreenBoxDepth(boxes, [0, 50], size)?.depth).toBe(1);
  expect(nearestScreenBoxDepth(boxes, [30, 5], size)?.depth).toBe(2);
  expect(nearestScreenBoxDepth(boxes.slice(0, 1), [0, 0], size)).toBeNull();
});
