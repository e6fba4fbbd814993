/*
 * Checks the order in which a label tries places: its anchor, the line it may slide along, then
 * rings around it.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { boxAround, placeLabel } from "./place-label.ts";

const size = { width: 40, height: 20 };
const view = { width: 400, height: 300 };
const at = (place: Vec2) => boxAround(place, size, 2);

// A taken box and a label's own box with its margin are clear of each other from 22 + 24 = 46
// pixels sideways or 12 + 14 = 26 up or down. Sliding 100 pixels in 13 steps first passes 46 at
// the sixth, so x is 154.
it.each<[string, anchor: Vec2, taken: readonly Vec2[], along: Vec2 | null, place: Vec2]>([
  ["stays where it is meant to be", [200, 100], [], null, [200, 100]],
  ["slides along what it measures", [200, 100], [[200, 100]], [100, 100], [154, 100]],
  ["else goes below", [200, 100], [[200, 100]], null, [200, 136]],
  [
    "leans to the right before the left",
    [200, 100],
    [
      [200, 100],
      [200, 136],
    ],
    null,
    [212, 66],
  ],
  ["stays inside the view", [200, 295], [], null, [200, 283]],
  [
    "gives up where nothing is free",
    [10, 10],
    Array.from({ length: 160 }, (_, i) => [(i % 16) * 28, Math.floor(i / 16) * 32]),
    null,
    [10, 10],
  ],
])("a label %s", (_case, anchor, taken, along, place) => {
  const [x, y] = placeLabel({ anchor, size, view, taken: taken.map(at), along });
  expect([Math.round(x), Math.round(y)]).toEqual(place);
});
