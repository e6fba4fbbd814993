/*
 * Solves small sketches in which one size changes and checks that the walls between their sides
 * come out as thick, parallel or centred as expected. Most tests hand a sketch and one new size to
 * `resizedPlaces` and read the solved corners by name; two give `sketchSolver` a sketch whose
 * written size already differs from what is drawn. The corners then go through `thickness` or
 * `slope`, or are compared with coordinates that follow from the drawn ones and the new size.
 * Every test builds its own sketch, so they can run in any order.
 */
import { expect, test } from "vitest";

import { directionAt } from "#foundation/basics/math/direction.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { cross2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { mirroredOutline, offsetOutline, outline, rectangle, together } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { steppedOutline } from "#test/support/sketch/stepped-outline.ts";
import { arc, circle, fit, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/**
 * Runs counterclockwise, with 0 to 4 outside and 5 to 9 inside. The index is also the number in
 * the point names, so `p3` is the outer corner of the top.
 */
const shaker: readonly Vec2[] = [
  [0, -40],
  [32, -40],
  [26, 10],
  [14, 40],
  [0, 40],
  [0, 35],
  [9, 35],
  [21, 10],
  [27, -36],
  [0, -36],
];

/**
 * The distance of a corner from the line through two others, by the cross product with the unit
 * vector along it. It has a sign: positive to the left of the way from `from` to `to`, so swapping
 * those two turns it round. Only the line counts, not where it ends.
 */
const thickness = (corner: Vec2, from: Vec2, to: Vec2): number =>
  cross2(normalize2(sub2(to, from)), sub2(corner, from));

test("half a salt shaker keeps its height and the thickness of its wall with a wider top", async () => {
  // The top side `l3` is drawn 14 long, from x = 14 to the axis, so asking for 20 is what makes
  // the solver move anything.
  const sketch = steppedOutline(shaker, { d: "distance l3 = 20" });
  const { sketch: solved, message } = await sketchSolver.solve({ sketch });
  expect(message).toBeNull();
  // NaN rather than the origin for a point that isn't found: it makes the comparisons below fail
  // instead of measuring from a made-up place.
  const placeOf = (i: number): Vec2 => pointOf(entityMap(solved), `p${i}`) ?? [Number.NaN, Number.NaN];

  // From -40 to 40 as drawn. Three digits allow a difference of less than 0.0005.
  expect(placeOf(3)[1] - placeOf(0)[1]).toBeCloseTo(80, 3);
  // An inner corner, then the two ends of the outer side across from it. Corner 7 is measured from
  // the upper side only, though the lower wall ends there too.
  const walls = [
    [6, 2, 3],
    [7, 2, 3],
    [8, 1, 2],
  ] as const;
  for (const [corner, from, to] of walls) {
    // The same measure in the drawing and in the solution. Drawn, the three are about 6.5, 4.64
    // and 4.49, so the wall isn't even to begin with and each corner is compared with its own
    // value.
    const [drawn, kept] = [(i: number) => shaker[i] ?? [0, 0], placeOf].map((at) =>
      thickness(at(corner), at(from), at(to)),
    );
    expect(Math.abs((kept ?? 0) - (drawn ?? 0))).toBeLessThan(0.3);
  }
});

test("the window of a bracket stays parallel to the brace beside it", async () => {
  const bracket = together(
    outline({ a: [-40, -60], b: [-30, -60], c: [50, 20], d: [50, 30], e: [-40, 30] }),
    outline({ f: [-30, -40], g: [25, 15], h: [-30, 15] }),
    { dimensions: { height: "distance ea = 90", tip: "distance cd = 10" } },
  );
  const places = await resizedPlaces(bracket, "distance de = 140");
  const { b = [0, 0], c = [0, 0], f = [0, 0], g = [0, 0] } = places;
  // Two corners equally far from a line lie parallel to it. Drawn, both are 20 / √2 ≈ 14.1 away;
  // that the brace keeps this thickness isn't asked here, only that both ends agree.
  expect(thickness(f, b, c)).toBeCloseTo(thickness(g, b, c), 1);
});

test("the opening of a triangular support stays parallel to its slant when that turns", async () => {
  const support = together(
    outline({ a: [0, 0], b: [0, 90], c: [90, 90] }),
    outline({ f: [10, 25], g: [10, 80], h: [65, 80] }),
    { dimensions: { width: "distance bc = 90", back: "distance ab fg = 10", top: "distance bc gh = 10" } },
  );
  // The back shrinks from 90 to 50 while the top keeps its 90, so the slant can't stay at the 45
  // degrees at which it is drawn.
  const { a = [0, 0], c = [0, 0], f = [0, 0], h = [0, 0] } = await resizedPlaces(support, "distance ab = 50");
  expect(thickness(f, a, c)).toBeCloseTo(thickness(h, a, c), 2);
});

test("the diagonal of a letter stays as thick when that gets wider", async () => {
  const letter = outline({
    a: [-30, -40],
    b: [30, -40],
    c: [30, -25],
    d: [-10, -25],
    e: [30, 25],
    f: [30, 40],
    g: [-30, 40],
    h: [-30, 25],
    i: [10, 25],
    j: [-30, -25],
  });
  const dimensions = { top: "distance ef = 15", foot: "distance ja = 15", whole: "distance a g = 80" };
  const { d = [0, 0], i = [0, 0], j = [0, 0] } = await resizedPlaces({ ...letter, dimensions }, "distance ab = 100");
  // Drawn, `d` is (40 · 50 - 50 · 20) / 64 ≈ 15.6 from the line through `i` and `j`. The bound
  // leaves room for some change, but not for a diagonal that grows along with the width from 60 to
  // 100. The absolute value makes the side on which `d` lies irrelevant.
  expect(Math.abs(thickness(d, i, j))).toBeLessThan(20);
});

test("the leaning back of a stand gets thinner from end to end", async () => {
  const stand: readonly Vec2[] = [
    [-50, -35],
    [40, -35],
    [40, -30],
    [10, -30],
    [-20, 50],
    [-25, 50],
    [5, -30],
    [-50, -30],
  ];
  // Only `l4` differs from the drawing, where it is 5 long; the foot and the base are written as
  // drawn.
  const sizes = { foot: "distance l0 = 90", back: "distance l4 = 3", base: "distance l7 = 5" };
  const { sketch } = await sketchSolver.solve({ sketch: steppedOutline(stand, sizes) });
  const [front = 0, behind = 0] = ["p3", "p6"].map((id) => pointOf(entityMap(sketch), id)?.[0]);
  // Measured level, along the foot: `p3` and `p6` are 5 apart as drawn and have to follow the top
  // down to 3, though no size is set between them.
  expect(front - behind).toBeCloseTo(3, 3);
});

/**
 * Rise over run, with a missing point or coordinate counted as 0. An upright line has no finite
 * slope, so this suits slanted sides only.
 */
const slope = (from: readonly number[] = [], to: readonly number[] = []): number =>
  ((to[1] ?? 0) - (from[1] ?? 0)) / ((to[0] ?? 0) - (from[0] ?? 0));

test("the slant of a window turns with the one of its bracket, and the brace between them stays as thick", async () => {
  const bracket = together(
    outline({ a: [0, 0], b: [80, 0], c: [80, 10], d: [10, 80], e: [0, 80] }),
    outline({ p: [15, 15], q: [50, 15], r: [15, 50] }),
    { constraints: ["coincident a origin"], dimensions: { high: "distance ea = 80", end: "distance bc = 10" } },
  );
  const { c = [0, 0], d = [0, 0], q = [0, 0], r } = await resizedPlaces(bracket, "distance ab = 130");
  expect(slope(q, r)).toBeCloseTo(slope(c, d), 2);
  // As drawn: from `c` to `q` is (-30, 5), and across a slant at 45 degrees that makes (30 - 5) /
  // √2 ≈ 17.7.
  expect(thickness(q, c, d)).toBeCloseTo(25 / Math.SQRT2, 1);
});

test("both walls of a channel get thicker, though its floor has a size of its own", async () => {
  const channel = {
    ...outline({ a: [0, 0], b: [80, 0], c: [80, 30], d: [77, 30], e: [77, 3], f: [3, 3], g: [3, 30], h: [0, 30] }),
    dimensions: { floor: "distance ab ef = 3", wide: "distance ab = 80" },
  };
  const { d, e } = await resizedPlaces(channel, "distance gh = 5");
  // The left wall goes from 3 to 5, and the right one follows: 80 - 5 = 75. The floor has its own
  // size, so `e` stays at a height of 3.
  expect([d, e]).toEqual([
    [75, 30],
    [75, 3],
  ]);
});

test("the walls of a rail stay as thick when only more is left below its groove", async () => {
  const rail = together(
    mirroredOutline({
      a: [0, 0],
      b: [25, 0],
      c: [25, 25],
      d: [10, 25],
      e: [10, 20],
      f: [20, 20],
      g: [20, 5],
      h: [0, 5],
    }),
    {
      constraints: ["coincident a origin"],
      dimensions: {
        wide: "distance B b = 80",
        groove: "distance fg = 15",
        lip: "distance de = 5",
        gap: "distance D d = 20",
      },
    },
  );
  const { g } = await resizedPlaces(rail, "distance bc = 40");
  // Across, half of the 80 less the drawn wall of 5 gives 35. Upwards, 40 less the lip of 5 and
  // the groove of 15 leaves 20, so all that is added goes below the groove.
  expect(g).toEqual([35, 20]);
});

test("the opening of a bracket by offset stays level, though nothing else asks for that", async () => {
  const bracket = together(
    outline({ a: [0, 0], b: [100, 0], c: [100, -15], d: [20, -80], e: [0, -80] }),
    offsetOutline({ p: [94, -6], q: [94, -12.144], r: [17.87, -74], s: [6, -74], t: [6, -6] }),
    {
      constraints: ["coincident a origin"],
      dimensions: {
        wide: "distance ab = 150",
        end: "distance bc = 15",
        foot: "distance de = 20",
        top: "distance ab tp = 10",
        back: "distance ea st = 6",
      },
    },
  );
  const { p, t } = await resizedPlaces(bracket, "distance ea = 55");
  // Compares the two ends of the upper side with each other, not with a fixed height.
  expect(p?.[1]).toBeCloseTo(t?.[1] ?? 0);
});

test("a window with a size stays in the corner of its set square when that gets longer", async () => {
  const square = together(
    outline({ a: [0, 0], b: [70, 0], c: [70, 10], d: [10, 70], e: [0, 70] }),
    outline({ p: [10, 10], q: [50, 10], r: [10, 50] }),
    {
      constraints: ["coincident a origin"],
      dimensions: {
        high: "distance ea = 70",
        end: "distance bc = 10",
        top: "distance de = 10",
        window: "distance pq = 40",
      },
    },
  );
  const { p } = await resizedPlaces(square, "distance ab = 100");
  // The window keeps its gap of 10 to both the back and the foot; the extra 30 in length goes to
  // the side of the slant.
  expect(p).toEqual([10, 10]);
});

test("the arms of a wishbone stay as thick as they are when its legs are set wider apart", async () => {
  const wishbone = together(
    outline({ a: [0, 0], b: [60, 22], c: [60, 32], d: [0, 54], e: [0, 42], f: [32, 30], g: [32, 24], h: [0, 12] }),
    { constraints: ["coincident a origin"], dimensions: { head: "distance bc = 10" } },
  );
  const { a = [0, 0], b = [0, 0], g = [0, 0], h = [0, 0] } = await resizedPlaces(wishbone, "distance a d = 70");
  // Drawn, `g` is about 11.5 and `h` about 11.3 from the lower side. Zero digits allow a
  // difference of less than 0.5, which covers both.
  for (const corner of [g, h]) expect(thickness(corner, a, b)).toBeCloseTo(11.3, 0);
});

test("the wall of a vase between two splines keeps its thickness on a wider foot", async () => {
  const vase: WrittenSketch = {
    points: {
      a: [0, 0],
      b: [25, 0],
      belly: [40, 35],
      waist: [18, 85],
      c: [28, 120],
      d: [25, 120],
      innerWaist: [15, 85],
      innerBelly: [37, 35],
      e: [22, 4],
      f: [0, 4],
    },
    curves: {
      foot: line("a", "b"),
      outside: fit("b", "belly", "waist", "c"),
      rim: line("c", "d"),
      inside: fit("d", "innerWaist", "innerBelly", "e"),
      floor: line("e", "f"),
      axis: line("f", "a"),
    },
    constraints: ["coincident a origin", "horizontal foot", "horizontal rim", "horizontal floor", "vertical axis"],
  };
  const places = await resizedPlaces(vase, "distance foot = 30");
  const { belly = [0, 0], innerBelly = [0, 0], waist = [0, 0], innerWaist = [0, 0] } = places;
  // Belly and waist are each drawn 3 apart at one height, so the difference in x stands for the
  // thickness there.
  expect(belly[0] - innerBelly[0]).toBeCloseTo(3, 0);
  expect(waist[0] - innerWaist[0]).toBeCloseTo(3, 0);
});

// Either lip may be the one that is measured: both runs expect the same corners.
test.each(["bc de", "hi jk"])("all walls of a C section get as thin as its lip %s", async (lip) => {
  const runner = outline({
    a: [0, 0],
    b: [60, 0],
    c: [60, 18],
    d: [56, 18],
    e: [56, 4],
    f: [4, 4],
    g: [4, 66],
    h: [56, 66],
    i: [56, 52],
    j: [60, 52],
    k: [60, 70],
    l: [0, 70],
  });
  const dimensions = { width: "distance ab = 60", height: "distance la = 70" };
  const { e, g } = await resizedPlaces({ ...runner, dimensions }, `distance ${lip} = 2.5`);
  // Everything goes from 4 to 2.5 within the fixed 60 by 70: 60 - 2.5 = 57.5 and 70 - 2.5 = 67.5.
  expect([e, g]).toEqual([
    [57.5, 2.5],
    [2.5, 67.5],
  ]);
});

test("a small window in the middle of a plate stays there, as large as it is", async () => {
  const [level, upright] = [
    ["ab", "cd", "ef", "gh"],
    ["bc", "da", "fg", "he"],
  ];
  // Has no dimensions at all, so neither the size of the window nor its place is fixed by anything
  // written here.
  const plate = {
    points: { a: [0, 0], b: [80, 0], c: [80, 80], d: [0, 80], e: [30, 30], f: [50, 30], g: [50, 50], h: [30, 50] },
    curves: Object.fromEntries([...level, ...upright].map((id) => [id, line(id.charAt(0), id.charAt(1))])),
    constraints: [...level.map((id) => `horizontal ${id}`), ...upright.map((id) => `vertical ${id}`)],
  } as const;
  const { e, g } = await resizedPlaces(plate, "distance ab = 100");
  // The window stays 20 wide, which leaves (100 - 20) / 2 = 40 on either side. Heights don't
  // change.
  expect([e, g]).toEqual([
    [40, 30],
    [60, 50],
  ]);
});

test("the window of a frame stays in the middle when it gets lower, though a nail hole is next to it", async () => {
  const frame = together(rectangle("abcd", [0, 0], [100, 80]), rectangle("efgh", [15, 15], [85, 65]), {
    points: { nail: [50, 73] },
    curves: { hole: circle("nail", 2.5) },
    constraints: ["coincident a origin"],
    dimensions: {
      wide: "distance ab = 150",
      high: "distance bc = 80",
      window: "distance ef = 118",
      below: "distance nail cd = 7",
    },
  });
  const { e, g } = await resizedPlaces(frame, "distance fg = 28");
  // What is left of the height is shared equally: (80 - 28) / 2 = 26 below and above.
  expect([e?.[1], 80 - (g?.[1] ?? 0)]).toEqual([26, 26]);
});

test("both feet of a saddle clamp stay equal when its wall gets thicker, though only one was measured", async () => {
  const feet = ["ab", "bc", "cd", "de", "ef", "gh", "hi", "ij", "jk", "kl"];
  const clamp: WrittenSketch = {
    points: {
      a: [-10, 20],
      b: [-10, 0],
      c: [-30, 0],
      d: [-30, 5],
      e: [-15, 5],
      f: [-15, 20],
      g: [10, 20],
      h: [10, 0],
      i: [30, 0],
      j: [30, 5],
      k: [15, 5],
      l: [15, 20],
      m: [0, 20],
      n: [0, 20],
    },
    curves: {
      ...Object.fromEntries(feet.map((id) => [id, line(id.charAt(0), id.charAt(1))])),
      inner: arc("m", "g", "a"),
      outer: arc("n", "l", "f"),
    },
    constraints: [
      ...["ab", "cd", "ef", "gh", "ij", "kl"].map((side) => `vertical ${side}`),
      ...["bc", "de", "hi", "jk"].map((side) => `horizontal ${side}`),
      ...["ab inner", "gh inner", "ef outer", "kl outer"].map((ends) => `tangent ${ends}`),
      "concentric inner outer",
    ],
    dimensions: {
      opening: "distance ab gh = 32",
      foot: "distance cd = 5",
      left: "distance bc = 20",
      right: "distance hi = 20",
    },
  };
  const { j } = await resizedPlaces(clamp, "distance gh kl = 8");
  // The wall and both feet are all drawn 5 thick. The right foot has no size of its own and must
  // match the measured left one rather than follow the wall to 8.
  expect(j?.[1]).toBe(5);
});

/**
 * One corner every 60 degrees about the origin, starting on the x axis, named in that order. The
 * radius goes to the corners, not to the sides.
 */
const hexagon = (corners: string, radius: number) =>
  outline(
    Object.fromEntries(
      [...corners].map((corner, i) => [corner, scale2(directionAt((i * Math.PI) / 3), radius)] as const),
    ),
  );

test("a hole to hang it stays within the wall of a hexagonal frame that gets larger", async () => {
  // Sides that move in by 8 take their corners in by 8 / cos 30° ≈ 9.24, hence the division.
  const frame = together(hexagon("abcdef", 40), hexagon("ghijkl", 40 - 8 / Math.cos(Math.PI / 6)), {
    // As the polygon tool draws it
    points: { m: [0, 0], hole: [0, -30] },
    curves: { round: { ...circle("m", 40), construction: true }, hanger: circle("hole", 2) },
    constraints: [..."abcdef"].map((corner) => `pointOnObject ${corner} round`).concat("coincident m origin"),
    dimensions: { wall: "distance bc hi = 8" },
  });
  const { e, k, hole } = await resizedPlaces(frame, "distance ab = 60");
  // The gaps below and above the centre of the hole, as drawn: the lower sides are at -34.64 and
  // -26.64, the hole at -30. Together they make up the wall of 8.
  expect([(hole?.[1] ?? 0) - (e?.[1] ?? 0), (k?.[1] ?? 0) - (hole?.[1] ?? 0)].map((gap) => roundTo(gap, 2))).toEqual([
    4.64, 3.36,
  ]);
});

test("a lever that hardly tapers doesn't get longer with a thicker head", async () => {
  const lever: WrittenSketch = {
    points: { m: [0, 0], n: [80, 0], a: [0, 10], b: [80, 9], c: [0, -10], d: [80, -9] },
    curves: {
      head: arc("m", "a", "c"),
      tail: arc("n", "d", "b"),
      top: line("a", "b"),
      foot: line("c", "d"),
      bore: circle("m", 4),
      pin: circle("n", 2),
    },
    constraints: ["tangent head top", "tangent head foot", "tangent tail top", "tangent tail foot"],
    dimensions: { end: "radius tail = 9" },
  };
  const { n } = await resizedPlaces(lever, "radius head = 15");
  // With radii of 15 and 9 instead of 10 and 9 the sides lean much more, yet the far centre has to
  // stay within 0.5 of where it was.
  expect(n?.[0]).toBeCloseTo(80, 0);
});
