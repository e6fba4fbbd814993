/*
 * Checks the placement arithmetic on plain rectangles, without a DOM.
 */
import { expect, it } from "vitest";

import { fitIntoViewport, placeAtPoint, placeBesideAnchor } from "./placement.ts";

/**
 * A window of 1000 by 700 with a margin of 8, which leaves 984 by 684.
 */
const bounds = { left: 8, top: 8, right: 992, bottom: 692 };

// In the third row there are 400 - 4 - 8 = 388 px above the button and 692 - 420 - 4 = 268 below,
// so the menu goes on top, limited to 388.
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

it.each([
  ["flipped in a corner", [950, 680, 100, 50], { x: 850, y: 630, side: "top" }],
  ["moved up where it fits on neither side", [300, 350, 100, 500], { x: 300, y: 192, side: "top" }],
  ["limited where it is taller than the window", [300, 350, 100, 900], { x: 300, y: 8, side: "top", maxHeight: 684 }],
] as const)("shows a context menu %s", (_, [x, y, width, height], placement) => {
  expect(placeAtPoint(x, y, { width, height }, bounds)).toEqual(placement);
});

// The top moves up to 692 - 120 = 572, hence dy = -78.
it("limits what is too tall below its place", () => {
  expect(fitIntoViewport({ left: 0, right: 50, top: 650, bottom: 1500 }, bounds)).toEqual({
    dx: 8,
    dy: -78,
    maxHeight: 120,
  });
});
