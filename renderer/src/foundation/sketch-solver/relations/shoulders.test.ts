/*
 * Widens two symmetric outlines with slanted shoulders and checks what gives way. In the nut the
 * height of the shoulder does, so that its slant stays; in the stamp the slant does, so that the
 * foot keeps its thickness.
 */
import { expect, test } from "vitest";

import { outline, together } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { arc, circle, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** With a bore in the foot. */
const slotNut = together(
  outline({ a: [-20, 0], b: [20, 0], c: [20, 10], d: [10, 20], e: [10, 30], f: [-10, 30], g: [-10, 20], h: [-20, 10] }),
  {
    points: { bore: [0, 15] },
    curves: { hole: circle("bore", 4) },
    dimensions: { neck: "distance de fg = 20", foot: "distance bc = 10" },
  },
);

test("the shoulders of a wider slot nut keep their slant altogether", async () => {
  const { c, d } = await resizedPlaces(slotNut, "distance ab = 52");
  // The foot's half width goes from 20 to 26 while the neck stays at 10. The shoulder now runs 16
  // inwards, so at 45° it also rises by 16, from 10 to 26.
  expect([c, d]).toEqual([
    [26, 10],
    [10, 26],
  ]);
});

/** Upside down, with a round knob at its neck. */
const stamp: WrittenSketch = {
  points: {
    a: [10, 0],
    b: [-10, 0],
    knob: [0, 19.596],
    c: [10, -19],
    d: [25, -29],
    e: [25, -39],
    f: [-25, -39],
    g: [-25, -29],
    h: [-10, -19],
  },
  curves: {
    top: arc("knob", "a", "b"),
    ac: line("a", "c"),
    cd: line("c", "d"),
    de: line("d", "e"),
    ef: line("e", "f"),
    fg: line("f", "g"),
    gh: line("g", "h"),
    hb: line("h", "b"),
  },
  constraints: ["vertical ac", "vertical de", "horizontal ef", "vertical fg", "vertical hb"],
  dimensions: { neck: "distance ac hb = 20", round: "radius top = 22" },
};

// No dimension holds the thickness of 10. Half the width goes from 25 to 40, and both ends of the
// side must keep their heights.
test("the foot of a wider stamp stays exactly as thick as it is", async () => {
  const { d, e } = await resizedPlaces(stamp, "distance ef = 80");
  expect([d, e]).toEqual([
    [40, -29],
    [40, -39],
  ]);
});
