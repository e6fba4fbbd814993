/*
 * Pins down where labels, glyphs and value chips end up when they compete for room. The label and
 * glyph tests share one `TakenRoom` between calls, so the order in which things are placed decides
 * the expected shifts.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { placeValueChip } from "./chip-placement.ts";
import { layoutDimensionLabels, placeGlyph, TakenRoom, type LabelToPlace } from "./label-layout.ts";

/**
 * All at one centre, so every label after the first must move. A step is the height plus 4, here
 * 24 px.
 */
const label = (id: string, pinned = false): LabelToPlace => ({
  id,
  pinned,
  centre: [96, 96],
  w: 40,
  h: 20,
  push: [0, 1],
});

it("labels on one spot give way to either side, and to one that the user has placed", () => {
  const shifts = layoutDimensionLabels([label("a"), label("b"), label("own", true)], new TakenRoom());
  // The pinned one goes first although it is listed last. Then `a` steps to 24 and `b`, finding 0
  // and 24 taken, to -24. Its zero may be negative, which `toEqual` would tell from 0.
  expect(Object.fromEntries(shifts)).toEqual({ own: [0, 0], a: [0, 24], b: [expect.closeTo(0), -24] });
});

it("more labels than fit in a row stay apart", () => {
  const labels = Array.from({ length: 20 }, (_, k) => label(`d${k}`));
  const shifts = [...layoutDimensionLabels(labels, new TakenRoom()).values()];
  // Each label finds just itself within its own size.
  for (const [x, y] of shifts)
    expect(shifts.filter((o) => Math.abs(o[0] - x) < 40 && Math.abs(o[1] - y) < 20)).toHaveLength(1);
});

it("glyphs keep clear of labels and of each other, until there is no room", () => {
  const labelled = new TakenRoom();
  layoutDimensionLabels([label("a")], labelled);
  const room = new TakenRoom(labelled);
  // Three rings of eight places hold 24 glyphs at most, so 30 must run out.
  const shifts = Array.from({ length: 30 }, () => placeGlyph([96, 96], room));
  const placed = shifts.filter((shift) => shift !== undefined);
  expect(placed.length).toBeGreaterThan(5);
  expect(shifts.at(-1)).toBeUndefined();
  for (const [x, y] of placed) {
    // Half the label plus half the glyph: 20 + 8 and 10 + 8.
    expect(Math.abs(x) >= 28 || Math.abs(y) >= 18).toBe(true);
    expect(placed.filter((o) => Math.abs(o[0] - x) < 16 && Math.abs(o[1] - y) < 16)).toHaveLength(1);
  }
  // Glyphs took their room in `room`, which leaves `labelled` unchanged, so the first place is
  // free again.
  expect(placeGlyph([96, 96], labelled)).toEqual(shifts[0]);
});

it.each<[string, Vec2 | null, number, boolean, Vec2]>([
  ["without a pointer", null, 1, false, [132, 58]],
  ["above a line to the left", [0, 100], 0, false, [100, 84]],
  ["a step higher for a finger", [200, 100], 1, true, [100, 33]],
  ["right of an upright line", [100, 200], 0, false, [132, 100]],
  ["off a pointer that is close", [103, 96], 0, false, [73.76, 80]],
  ["over the first one at a pointer that has snapped", [100, 103], 1, false, [132, 74]],
])("a value chip stands %s", (_, pointer, index, touch, [x, y]) => {
  expect(placeValueChip([100, 100], pointer, index, touch)).toEqual([expect.closeTo(x), expect.closeTo(y)]);
});

it("a glyph steps off a curve", () => {
  // The three directions before [1, 1] end above y = 10 and are hidden; 17.5 px along the diagonal
  // is 12.37 each way.
  const [x = 0, y = 0] = placeGlyph([0, 0], new TakenRoom(), (centre) => centre[1] < 10) ?? [];
  expect([Math.round(x), Math.round(y)]).toEqual([12, 12]);
});
