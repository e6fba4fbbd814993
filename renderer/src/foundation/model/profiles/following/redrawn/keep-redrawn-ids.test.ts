/*
 * Checks that curves drawn in place of deleted ones get the ids of those back, and lines their
 * direction too. Each case writes a former and a later drawing, hands both to keepRedrawnIds and
 * reads ids, ends or references from what comes back. One case goes through rememberRegions first,
 * because the deleted side is then known from the region memory alone.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { circles, polygon, together } from "#test/support/kernel/solid-steps.ts";
import { arc, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import type { Sketch } from "../../../sketch/sketch.ts";
import { sketchProfiles } from "../../sketch-profiles.ts";
import { rememberRegions } from "../region-memory/region-memory.ts";

import { keepRedrawnIds } from "./keep-redrawn-ids.ts";

const CORNERS: readonly Vec2[] = [
  [0, 0],
  [80, 0],
  [80, 10],
  [10, 10],
  [10, 60],
  [0, 60],
];

it("finds the deleted lines of an outline again that is drawn anew, the other way round and larger", () => {
  const before = writtenSketch(together(polygon(...CORNERS), circles([60, 5, 3])));
  // Reversed, the outline starts at the last corner, so new0 lies over line4, new1 over line3 and
  // so on down to new4 over line0, while new5 matches line5. The hole moves 30 along x, too far
  // for the two circles' boxes to overlap, and keeps its new id.
  const larger = CORNERS.map(([x, y]): Vec2 => [1.2 * x, 1.1 * y]);
  const { points, curves = {} } = polygon(...larger.toReversed());
  const drawn = Object.fromEntries(Object.entries(curves).map(([id, curve]) => [id.replace("line", "new"), curve]));
  const after = writtenSketch({
    points: { ...points, centre: [30, 5] },
    curves: { ...drawn, hole: { kind: "circle", center: "centre", radius: 3 } },
    constraints: ["horizontal new4"],
  });
  const { entities, constraints } = keepRedrawnIds(after, before);
  expect(entities.filter(({ kind }) => kind !== "point").map(({ id }) => id)).toEqual([
    "line4",
    "line3",
    "line2",
    "line1",
    "line0",
    "line5",
    "hole",
  ]);
  // The constraint was written for new4 and has to follow the renaming.
  expect(constraints).toEqual([{ id: "k1", kind: "horizontal", refs: ["line0"] }]);
});

const PLATE = polygon([0, 0], [40, 0], [40, 20], [0, 20]);

/** Its right side is "line1". */
function withoutRightSide(): WrittenSketch {
  const { line1: _gone, ...curves } = PLATE.curves ?? {};
  return { ...PLATE, curves };
}

it.each<readonly [name: string, drawn: WrittenSketch, taking: string | undefined]>([
  ["an arc", { points: { c: [40, 10] }, curves: { new0: arc("c", "corner1", "corner2") } }, "new0"],
  [
    "the sides of a notch, whose floor is another side",
    {
      points: { a: [40, 5], b: [36, 5], c: [36, 14], d: [40, 14] },
      curves: {
        new0: line("corner1", "a"),
        new1: line("a", "b"),
        new2: line("b", "c"),
        new3: line("c", "d"),
        new4: line("d", "corner2"),
      },
    },
    "new4",
  ],
  [
    "two leaning lines, neither of which is the side",
    {
      points: { a: [44, 10] },
      curves: { new0: line("corner1", "a"), new1: line("a", "corner2") },
    },
    undefined,
  ],
])("follows a side that is deleted and drawn anew as %s", (_name, drawn, taking) => {
  const after = writtenSketch(together(withoutRightSide(), drawn));
  // Where no curve may take the id, taking is undefined and the place is -1, which the last line
  // then expects of "line1" too. In the notch, new0 and new4 both lie on the old side; new4 wins
  // because its middle is 7 from the old one, against 7.5 for new0. The leaning lines each have a
  // cosine of about 0.93 to the side, enough for one alone, but two such parts rule each other
  // out.
  const place = after.entities.findIndex(({ id }) => id === taking);
  const { entities } = keepRedrawnIds(after, writtenSketch(PLATE));
  expect(entities.findIndex(({ id }) => id === "line1")).toBe(place);
});

const withCorner = (corner: Vec2) => polygon([0, 0], corner, [50, 10], [50, 30], [0, 30]);

// The new first side has a cosine of about 0.87 to the old first and 0.94 to the old second; the
// new second has 0.83 to its counterpart and 0.96 to the other. Only the lower limit for curves in
// the same order, 0.8, lets the right pairs through.
it("tells two sides that are drawn anew apart by their order, though each runs more like the other", () => {
  const before = writtenSketch(withCorner([30, -6]));
  const { points, curves: { line0, line1, ...others } = {} } = withCorner([24, 8]);
  const after = writtenSketch({ points, curves: { ...(line0 && line1 && { new0: line0, new1: line1 }), ...others } });
  expect(keepRedrawnIds(after, before).entities.map(({ id }) => id)).toEqual(before.entities.map(({ id }) => id));
});

// At x = 1 the middles lie too far apart for a retraced line, so the regions of the disc must
// tell. At x = 0 the line bounds nothing and is found by its middle and its swapped ends.
it.each<readonly [name: string, others: WrittenSketch, x: number]>([
  ["divides a disc, also a little beside its place", circles([0, 0, 5]), 1],
  ["is an axis or a path, in its place", { points: {} }, 0],
])("gives a line its former direction when it is drawn anew from its other end and %s", (_name, others, x) => {
  const drawn = (id: string, place: number, start: number): Sketch =>
    writtenSketch(
      together(others, { points: { a: [place, start], b: [place, -start] }, curves: { [id]: line("a", "b") } }),
    );
  const { entities } = keepRedrawnIds(drawn("new", x, 9), drawn("old", 0, -9));
  // The new line runs down from a to b and the old one ran up, so the ends are exchanged along
  // with the id.
  expect(entities.at(-1)).toEqual({ id: "old", ...line("b", "a") });
});

it("finds a side again that an earlier edit has deleted", () => {
  const open = rememberRegions(writtenSketch(withoutRightSide()), writtenSketch(PLATE));
  const further = {
    points: { a: [50, 0], b: [50, 20] },
    curves: { new0: line("corner1", "a"), new1: line("a", "b"), new2: line("b", "corner2") },
  } as const;
  // Neither open nor this drawing has an entity "line1"; the id can come only from the outline
  // remembered in open. Of the three new lines, new1 alone runs parallel to the lost side.
  const drawn = { ...open, ...writtenSketch(together(withoutRightSide(), further)) };
  const closed = rememberRegions(keepRedrawnIds(drawn, open), open);
  expect(closed.entities.find(({ id }) => id === "line1")).toMatchObject({ a: "a", b: "b" });
  expect(JSON.stringify(open.regionMemory)).toContain("outline");
  expect(JSON.stringify(closed.regionMemory)).not.toContain("outline");
});

it("leaves the outlines of a text their names", () => {
  const outline = "M0 0L1 0L1 1L0 1Z";
  const text = { kind: "text", anchor: "at", text: "-", font: "", outline, height: 10, angle: 0 } as const;
  const before = writtenSketch({ points: { at: [0, 0] }, curves: { text } });
  const frame = polygon([-1, -1], [12, -1], [12, 12], [-1, 12]);
  const after = writtenSketch(together({ points: { at: [0, 0] }, curves: { text } }, frame));
  // Makes sure that the text does bound a region, since otherwise the next check would hold
  // without testing its outlines.
  expect(sketchProfiles(before)).toHaveLength(1);
  expect(keepRedrawnIds(after, before)).toBe(after);
});
