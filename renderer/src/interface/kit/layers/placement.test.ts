import { expect, it } from "vitest";

import { fitIntoViewport, placeAtPoint, placeBesideAnchor } from "./placement.ts";

const bounds = { left: 8, top: 8, right: 992, bottom: 692 };

it.each([
  [100, 200, 300, { x: 792, y: 124, side: "bottom" }],
  [600, 200, 300, { x: 792, y: 296, side: "top" }],
  [400, 200, 900, { x: 792, y: 8, side: "top", maxHeight: 388 }],
  [100, 2000, 50, { x: 8, y: 124, side: "bottom", maxWidth: 984 }],
])("places beside a button at height %d a menu of %d by %d", (top, width, height, placement) => {
  expect(placeBesideAnchor({ left: 900, right: 950, top, bottom: top + 20 }, { width, height }, bounds)).toEqual(
    placement,
  );
});

it("flips a context menu in a corner, and limits what is too tall", () => {
  expect(placeAtPoint(950, 680, { width: 100, height: 50 }, bounds)).toEqual({ x: 850, y: 630, side: "top" });
  expect(fitIntoViewport({ left: 0, right: 50, top: 650, bottom: 1500 }, bounds)).toEqual({
    dx: 8,
    dy: -78,
    maxHeight: 120,
  });
});
