/*
 * Resizes sketches that contain equal lengths and checks which equalities survive: margins and
 * steps stay equal, while lengths that merely coincide must not pull on each other. Most cases
 * type one new dimension through resizedPlaces and read the places of a few points. The patterned
 * tray and the spindle call the solver themselves, as one gets its dimension after the pattern is
 * made and the other also passes a sketch as shown.
 */
import { expect, test } from "vitest";

import { EMPTY_SKETCH, entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { linearSketchPattern } from "#foundation/sketch-edit/copy/linear-pattern.ts";
import { mirroredOutline, outline, rectangle, together } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

const sign = rectangle("abcd", [0, 0], [100, 40]);
const hangingEye = together(sign, rectangle("efgh", [40, 40], [60, 60]), { constraints: ["pointOnObject e cd"] });
const screws: WrittenSketch = {
  points: { p: [28, 20], q: [72, 20] },
  curves: { one: circle("p", 2), two: circle("q", 2) },
  dimensions: { apart: "distance p q = 44" },
};

// What lies between the margins keeps its size, and both margins share the rest: (140 - 44) / 2 =
// 48 for the screws, and (140 - 20) / 2 = 60 for the eye, which is 20 wide.
test.each<[what: string, WrittenSketch, point: string, x: number]>([
  ["screws at a typed distance", together(sign, screws), "p", 48],
  ["eyes on the upper edge", hangingEye, "e", 60],
])("%s stay in the middle of a plate that gets longer", async (_what, drawn, point, x) => {
  expect((await resizedPlaces(drawn, "distance ab = 140"))[point]?.[0]).toBe(x);
});

test("a patterned row of wells stays in the middle of a tray that gets longer, and each as wide", async () => {
  const tray = together(rectangle("abcd", [0, 0], [140, 60]), rectangle("ijkl", [10, 10], [22, 22]));
  const direction = { direction: [1, 0], spacing: 27, count: 5, horizontal: true } as const;
  const row = linearSketchPattern(writtenSketch(tray), ["ij", "jk", "kl", "li"], direction)?.sketch ?? EMPTY_SKETCH;
  // A sketch without points serves only to turn the written dimension into the solver's form, so
  // that it can join those of the patterned sketch.
  const longer = writtenSketch({ points: {}, dimensions: { size: "distance ab = 180" } });
  const { sketch } = await sketchSolver.solve({
    sketch: { ...row, dimensions: row.dimensions.concat(longer.dimensions) },
  });
  // Five wells of 12 at a spacing of 27 span 4 * 27 + 12 = 120, which leaves (180 - 120) / 2 = 30
  // on either side.
  expect(["i", "k"].map((corner) => pointOf(entityMap(sketch), corner)?.[0])).toEqual([30, 42]);
});

test("the tube of a hose barb gets narrower as a whole, though its neck was drawn in the middle of the flange", async () => {
  const barb = outline({
    a: [4, 0],
    b: [18, 0],
    c: [18, 9],
    d: [11, 9],
    e: [11, 10.8],
    f: [12, 10.8],
    g: [10, 20.8],
    h: [11, 20.8],
    i: [11, 22],
    j: [12, 22],
    k: [10, 32],
    l: [4, 32],
  });
  // The flange runs from x = 4 to 18, and d at 11 is 7 from both edges. A cd of 9 brings d to 18 -
  // 9 = 9, and e and h, drawn at 11 as well, have to come along.
  const { e, h } = await resizedPlaces({ ...barb, dimensions: { flange: "distance ab = 14" } }, "distance cd = 9");
  expect([e?.[0], h?.[0]]).toEqual([9, 9]);
});

const vBlock = outline({ a: [0, 0], b: [20, 0], c: [20, 16], d: [14, 16], tip: [10, 8], e: [4, 16], f: [0, 16] });
const seven = outline({ a: [0, 50], b: [30, 50], c: [10, 0], d: [20, 0], e: [40, 50], f: [40, 60], g: [0, 60] });

// The groove stays 8 deep, so its tip gets to 30 - 8 = 22 rather than to half the height. The foot
// of the 7 moves by 20 with the right end, from 10 to 30; centred under ab it would begin at 20.
test.each<[what: string, drawn: WrittenSketch, change: string, point: string, place: readonly number[]]>([
  ["a V groove as deep in a higher block, of which it was half as deep", vBlock, "distance bc = 30", "tip", [10, 22]],
  ["the leg of a wider 7 as thick, whose ends lie evenly about the middle", seven, "distance fg = 60", "c", [30, 0]],
])("what is in the middle by chance leaves %s", async (_what, drawn, change, point, place) => {
  expect((await resizedPlaces(drawn, change))[point]).toEqual(place);
});

test("half a top side doesn't follow the foot of a bite that is as long by chance", async () => {
  const cover: WrittenSketch = {
    points: {
      m: [0, 0],
      a: [15, 0],
      b: [45, 0],
      c: [45, 20],
      d: [30, 45],
      e: [0, 45],
      f: [-30, 45],
      g: [-45, 20],
      h: [-45, 0],
      i: [-15, 0],
    },
    curves: {
      bite: arc("m", "a", "i"),
      ...Object.fromEntries(
        ["ab", "bc", "cd", "de", "ef", "fg", "gh", "hi"].map((side) => [side, line(side.charAt(0), side.charAt(1))]),
      ),
    },
    constraints: ["horizontal ab", "vertical bc", "horizontal de", "horizontal ef", "vertical gh", "horizontal hi"],
    dimensions: { wide: "distance bc gh = 90", high: "distance hi de = 45" },
  };
  // Both ab and de are drawn 30 long. The larger bite shortens ab to 45 - 24 = 21, but de goes on
  // straight into ef at e and is only half a side, so it isn't compared with ab.
  const { d } = await resizedPlaces(cover, "radius bite = 24");
  expect(d).toEqual([30, 45]);
});

test("the arms of a mirrored clip move apart as they are, though half its floor was as long as a flange", async () => {
  const clip = together(
    mirroredOutline({
      a: [0, 0],
      b: [35, 0],
      c: [35, 5],
      d: [20, 5],
      e: [25, 25],
      f: [15, 40],
      g: [10, 40],
      h: [20, 25],
      i: [15, 5],
      j: [0, 5],
    }),
    {
      constraints: ["coincident a origin"],
      dimensions: { thick: "distance bc = 5", wide: "distance b B = 70", mouth: "distance g G = 20" },
    },
  );
  const { d, e, f } = await resizedPlaces(clip, "distance h H = 60");
  // The arms go 10 outward with h while b stays at 35, so the flange cd shrinks from 15 to 5. The
  // slant ef keeps its angle: it now goes 20 inward instead of 10, and so rises 30 instead of 15,
  // from 25 to 55.
  expect([d, e, f]).toEqual([
    [30, 5],
    [35, 25],
    [15, 55],
  ]);
});

test("a higher stair gets equal steps, but for the one whose height was typed", async () => {
  const stair = outline({
    a: [0, 0],
    b: [15, 0],
    c: [15, 15],
    d: [30, 15],
    e: [30, 30],
    f: [45, 30],
    g: [45, 45],
    h: [60, 45],
    i: [60, 30],
    j: [15, -15],
    k: [0, -15],
  });
  const dimensions = { second: "distance de = 15", foot: "distance ka = 15" };
  const { c, d, e, f, g } = await resizedPlaces({ ...stair, dimensions }, "distance gh jk = 80");
  // Of the 80 in all, the foot and the second step take 15 each by their dimensions. The other two
  // steps share the remaining 50, so each gets 25.
  expect([c, d, e, f, g].map((corner) => corner?.[1])).toEqual([25, 25, 40, 40, 65]);
});

const spindle = (length: number, collar: number) =>
  writtenSketch({
    ...outline({
      a: [0, 0],
      b: [length, 0],
      c: [length, 6],
      d: [length - 22, 6],
      e: [length - 22, 10],
      f: [collar + 22, 10],
      g: [collar + 12, 20],
      h: [collar, 20],
      i: [collar, 10],
      j: [0, 10],
    }),
    dimensions: {
      length: "distance ab = 130",
      radius: "distance bc = 10",
      end: "distance cd = 22",
      step: "distance de = 4",
      middle: "distance ef = 55",
      width: "distance gh = 12",
      flange: "distance ab gh = 20",
    },
  });

test("a journal that got far longer than the collar beside it no longer goes by that", async () => {
  // The journal ij is 13 long in the sketch, about as long as the collar's 12, but 31 long in what
  // is shown.
  const { sketch } = await sketchSolver.solve({ sketch: spindle(92, 13), shown: spindle(130, 31) });
  const [f = [0, 0], g = [0, 0]] = ["f", "g"].map((id) => pointOf(entityMap(sketch), id));
  // The dimensions put ef 10 + 4 = 14 above the axis and gh 20 above it, so the slant rises 6.
  // Drawn 10 by 10, it keeps its angle only if it also runs 6 along the axis.
  expect([f[0] - g[0], g[1] - f[1]]).toEqual([6, 6]);
});
