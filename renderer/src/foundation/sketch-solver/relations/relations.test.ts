/*
 * Sets one size in a drawing, or drags points of it, and checks that what the drawing merely shows
 * still holds: equal widths, walls of one thickness, level corners, holes that lie inside.
 * Drawings are put together from outlines, rectangles and curves whose points have short names,
 * and the solved places are then read by these names. Where a drawing is free to shift as a whole,
 * places are compared with each other rather than with fixed numbers. Sizes that a drawing already
 * has are often there to leave the solver only one sensible way to go. Tolerances differ from test
 * to test, from exact places to half a millimetre and more.
 */
import { expect, test } from "vitest";

import { cross2, dist2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { offsetOutline, outline, rectangle, together } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

// What a drawing shows without saying it by constraints.

/** How far to the left of a way a place is. */
const beside = (place: Vec2, from: Vec2, to: Vec2): number => cross2(normalize2(sub2(to, from)), sub2(place, from));

// The floor goes from 46 to 70 mm while the mouth is held at 68, so the legs have to lean the
// other way than they were drawn. Points that merely moved along with their nearest corner would
// change the thickness.
test("both legs of a channel stay as thick as they are when its floor gets wider", async () => {
  const channel = outline({
    a: [-34, 20],
    b: [-23, -15],
    c: [23, -15],
    d: [34, 20],
    e: [29, 20],
    f: [18.66, -11],
    g: [-18.66, -11],
    h: [-29, 20],
  });
  const places = await resizedPlaces(
    { ...channel, dimensions: { floor: "distance fg bc = 4", mouth: "distance a d = 68" } },
    "distance bc = 70",
  );
  const { a = [0, 0], b = [0, 0], c = [0, 0], d = [0, 0], f = [0, 0], g = [0, 0] } = places;
  // The sides are followed from a down to b and from c up to d, which is counterclockwise round
  // the channel. Its material is to the left of both, so both distances are positive and can be
  // compared directly.
  const [left, right] = [beside(g, a, b), beside(f, c, d)];
  expect(left).toBeCloseTo(right, 2);
  // As drawn, a leg is about 4.8 mm thick at its mouth and 5.3 at the floor, as its two sides
  // aren't quite parallel. The range from 4.5 to 5.7 covers both.
  expect(Math.abs(left - 5.1)).toBeLessThan(0.6);
});

test.each([0, -10])("both feet of a bracket get as wide as one of them, the other one ends at %s mm", async (end) => {
  const bracket = outline({
    a: [-40, 0],
    b: [-30, 0],
    c: [-30, 20],
    d: [30, 20],
    e: [30, end],
    f: [40, end],
    g: [40, 30],
    h: [-40, 30],
  });
  // With the whole held at 80 mm, feet of 14 mm instead of 10 can only grow inwards. The opening
  // goes from 60 to 52, from -26 to 26, and d shows this for the second foot, whichever height
  // that ends at.
  const { b, d } = await resizedPlaces({ ...bracket, dimensions: { wide: "distance gh = 80" } }, "distance ab = 14");
  expect([b, d]).toEqual([
    [-26, 0],
    [26, 20],
  ]);
});

test("lines that almost touch a disc go on doing so when it gets larger", async () => {
  // Both sides pass the centre of the hub at about 23.1 mm, which is 0.92 of its radius of 25.
  // That is beyond the share of 0.8 from which a line counts as almost touching and goes out with
  // the rim.
  const arm: WrittenSketch = {
    points: { m: [-40, 0], n: [80, 0], a: [-47, 24], b: [87.2, 9.6], c: [-47, -24], d: [87.2, -9.6] },
    curves: { hub: circle("m", 25), end: circle("n", 12), top: line("a", "b"), foot: line("c", "d") },
    constraints: ["a hub", "c hub", "b end", "d end"].map((on) => `pointOnObject ${on}`),
    dimensions: { reach: "distance m n = 120", end: "diameter end = 24" },
  };
  const { m = [0, 0], a = [0, 0], b = [0, 0], c = [0, 0], d = [0, 0] } = await resizedPlaces(arm, "diameter hub = 60");
  // At a radius of 30, the same share of 0.92 gives about 27.7 mm. Lines that had kept their 23.1
  // mm would stay well below 27 and cut visibly into the hub. Which side of the line the centre is
  // on doesn't matter here, hence the absolute value.
  for (const distance of [beside(m, b, a), beside(m, c, d)]) expect(Math.abs(distance)).toBeGreaterThan(27);
});

/**
 * A square standing on its corner: 1 is at the right, 2 at the top, 3 at the left and 4 at the
 * bottom. Its sides go round, where (i % 4) + 1 leads from 4 back to 1. The name comes before each
 * point and curve, so that several windows fit into one sketch.
 */
const squareWindow = (name: string, x: number): WrittenSketch => ({
  points: {
    [name]: [x, 0],
    [`${name}1`]: [x + 9, 0],
    [`${name}2`]: [x, 9],
    [`${name}3`]: [x - 9, 0],
    [`${name}4`]: [x, -9],
  },
  curves: {
    [`${name}rim`]: { ...circle(name, 9), construction: true },
    ...Object.fromEntries([1, 2, 3, 4].map((i) => [`${name}l${i}`, line(`${name}${i}`, `${name}${(i % 4) + 1}`)])),
  },
  constraints: [1, 2, 3, 4].map((i) => `pointOnObject ${name}${i} ${name}rim`),
});

// The windows reach from -39 to 39, which is 78 mm, and the strip gets only 76 mm long. They can't
// all stay where they are, so the outer ones have to come inwards.
test("windows drawn on a helper circle stay in a strip that gets shorter", async () => {
  const strip = rectangle("abcd", [-70, -15], [70, 15]);
  const windows = [squareWindow("p", -30), squareWindow("q", 0), squareWindow("r", 30)];
  const places = await resizedPlaces(together(strip, ...windows), "distance ab = 76");
  const [left = 0, right = 0] = [places.a?.[0], places.b?.[0]];
  // p3 is the leftmost corner of the first window and r1 the rightmost one of the last. Both have
  // to keep more than 1 mm from the ends of the strip.
  expect(places.p3?.[0]).toBeGreaterThan(left + 1);
  expect(places.r1?.[0]).toBeLessThan(right - 1);
});

// The foot goes from 110 to 60 mm. Were its ends to come in evenly, they would be 30 mm from the
// middle, while the holes were drawn 37 mm from it.
test("holes stay inside bevels that get longer", async () => {
  const foot = outline({ a: [-55, -35], b: [55, -35], c: [57.9, -32.1], d: [10, 40], e: [-10, 40], f: [-57.9, -32.1] });
  const {
    a = [0, 0],
    b = [0, 0],
    c = [0, 0],
    f = [0, 0],
    left = [0, 0],
    right = [0, 0],
  } = await resizedPlaces(
    together(foot, {
      points: { left: [-37, -25], right: [37, -25] },
      curves: { one: circle("left", 2.5), other: circle("right", 2.5) },
      dimensions: { top: "distance de = 20", one: "diameter one = 5", other: "diameter other = 5" },
    }),
    "distance ab = 60",
  );
  // f to a and b to c both run counterclockwise round the foot, so a positive distance means
  // inside. More than the radius of 2.5 mm keeps the whole hole clear of the line, not just its
  // centre.
  for (const depth of [beside(left, f, a), beside(right, b, c)]) expect(depth).toBeGreaterThan(2.5);
});

test("a quarter disc stays one, though three clicks missed its middle and a hole lies in it", async () => {
  // The arc has its centre at (1, 1) and not in the corner at the origin, and no constraint joins
  // the two. As drawn, its radius at a is about 51.01 beside sides of 50, a difference of 2 %.
  const quarter: WrittenSketch = {
    points: { o: [0, 0], a: [0, -50], b: [-50, 0], m: [1, 1], hole: [-12, -12] },
    curves: { low: line("a", "o"), high: line("o", "b"), rim: arc("m", "b", "a"), pin: circle("hole", 3) },
    constraints: ["coincident o origin", "vertical low", "horizontal high", "equal low high"],
  };
  const sizes = await Promise.all(
    ["distance low = 28", "distance low = 90"].map((size) => resizedPlaces(quarter, size)),
  );
  // The corner stays at the origin and a is straight below it, so -a[1] is the length of the side,
  // and the quotient is -1 for a true quarter disc. The radius may differ from the side by less
  // than a tenth, for 28 mm as for 90.
  for (const { a = [0, 0], m = [0, 0] } of sizes) expect(Math.abs(dist2(a, m) / a[1] + 1)).toBeLessThan(0.1);
});

test("the other rim of a lid gets as thin as the first one", async () => {
  const lid = outline({
    a: [-60, 0],
    b: [-60, 25],
    c: [-10, 25],
    d: [-15, 50],
    e: [15, 50],
    f: [10, 25],
    g: [60, 25],
    h: [60, 0],
    i: [55, 0],
    j: [55, 20],
    k: [-55, 20],
    l: [-55, 0],
  });
  // With the inside held at 110 mm, the inner corners have no reason to leave -55 and 55. A rim of
  // 3 instead of 5 mm then brings the outer corners to -58 and 58, and the lid from 120 to 116 mm.
  const dimensions = { inside: "distance jk = 110", height: "distance gh = 25", knob: "distance de = 30" };
  const { a, l, h, i } = await resizedPlaces({ ...lid, dimensions }, "distance hi = 3");
  expect([a, l, i, h].map((corner) => corner?.[0])).toEqual([-58, -55, 55, 58].map((x) => expect.closeTo(x, 1)));
});

test("notches stay as far apart as each other when their strip gets longer", async () => {
  // From the left to the right, but used in reverse below: the outline runs counterclockwise, and
  // after its corner c at the upper right it meets the notch at 40 first. So t0 belongs to the
  // right notch and t2 to the left one.
  const pitches = [-40, 0, 40];
  const strip = outline({
    a: [-75, -20],
    b: [75, -20],
    c: [75, 20],
    ...Object.fromEntries(
      pitches.toReversed().flatMap((x, i): (readonly [string, Vec2])[] => [
        [`r${i}`, [x + 5, 20]],
        [`s${i}`, [x + 5, 0]],
        [`t${i}`, [x, 0]],
        [`u${i}`, [x, 20]],
      ]),
    ),
    d: [-75, 20],
  });
  // The middle notch is held at the origin by one corner, so the strip's 60 mm more have to go to
  // both sides of it.
  const held = { constraints: ["coincident t1 origin"], dimensions: { depth: "distance bc = 40" } };
  const places = await resizedPlaces(together(strip, held), "distance ab = 210");
  const [right = 0, middle = 0, left = 0] = ["t0", "t1", "t2"].map((corner) => places[corner]?.[0]);
  // No distance is given, only that both are alike within 0.05 mm. How much of the added length
  // goes between the notches is left to the solver.
  expect(right - middle).toBeCloseTo(middle - left, 1);
});

test("round notches get as wide as one, and stay so when their comb gets longer", async () => {
  const middles = [30, 0, -30];
  const sides = middles.flatMap((x, i): readonly (readonly [string, Vec2])[] => [
    [`r${i}`, [x + 10, 20]],
    [`s${i}`, [x + 10, 0]],
    [`t${i}`, [x - 10, 0]],
    [`u${i}`, [x - 10, 20]],
  ]);
  const straight = outline({ a: [-50, -20], b: [50, -20], c: [50, 20], ...Object.fromEntries(sides), d: [-50, 20] });
  // The arcs are named like the straight floors, s0t0 and so on, and so take their place when both
  // are put together. Their centres are level with the ends of the floors, which makes each a half
  // circle of 10 mm radius, bulging down to -10.
  const floors: Partial<WrittenSketch> = {
    points: Object.fromEntries(middles.map((x, i) => [`m${i}`, [x, 0]])),
    curves: Object.fromEntries(middles.map((_, i) => [`s${i}t${i}`, arc(`m${i}`, `t${i}`, `s${i}`)])),
  };
  // What the outline says of its straight floors ends with their names. It has to go, as these
  // names now stand for arcs, which can be neither level nor upright.
  const comb = {
    ...together(straight, floors),
    constraints: straight.constraints.filter((written) => !middles.some((_, i) => written.endsWith(`s${i}t${i}`))),
  };
  const widths = async (drawn: WrittenSketch, size: string): Promise<readonly number[]> => {
    const places = await resizedPlaces(drawn, size);
    return middles.map((_, i) => (places[`s${i}`]?.[0] ?? 0) - (places[`t${i}`]?.[0] ?? 0));
  };
  const dimensions = { tooth: "distance cr0 = 10", end: "radius s0t0 = 10" };
  // The two runs start from the same comb. In the first, one radius goes from 10 to 6 mm, and all
  // three notches should be 12 mm wide. In the second, that radius and the tooth at the right end
  // are held while the comb goes from 100 to 130 mm, and the notches should stay at 20.
  const narrower = await widths(comb, "radius s0t0 = 6");
  const longer = await widths({ ...comb, dimensions }, "distance ab = 130");
  expect([narrower, longer]).toEqual([12, 20].map((width) => middles.map(() => expect.closeTo(width, 2))));
});

/** On a floor from a to b, pieces so wide and high from the left to the right; each goes from l to r with its number. */
const skyline = (pieces: readonly (readonly [width: number, height: number])[]): WrittenSketch => {
  // The sum is needed first, since the floor is centred: half of it is where the rightmost piece
  // begins.
  const width = pieces.reduce((sum, [own]) => sum + own, 0);
  let right = width / 2;
  // Pieces are given from the left, but the outline goes on from b at the right end, so they are
  // laid down in reverse. For widths of 15, 25, 15, 30 and 15 the floor reaches from -50 to 50,
  // and the first two points are r4 at 50 and l4 at 35.
  const tops = pieces.toReversed().flatMap(([own, height], i): readonly (readonly [string, Vec2])[] => {
    // This has to come before the points are made: from here on `right` is the left end of this
    // piece, and right + own its right end. The next piece begins where this one stopped.
    right -= own;
    // Counts from the left again, so that numbers agree with the order in which the pieces were
    // given.
    const number = pieces.length - 1 - i;
    return [
      [`r${number}`, [right + own, height]],
      [`l${number}`, [right, height]],
    ];
  });
  return outline({ a: [-width / 2, 0], b: [width / 2, 0], ...Object.fromEntries(tops) });
};

const widthsOf = (places: Awaited<ReturnType<typeof resizedPlaces>>, pieces: readonly number[]): readonly number[] =>
  pieces.map((i) => (places[`r${i}`]?.[0] ?? 0) - (places[`l${i}`]?.[0] ?? 0));

// Five fins of 4 mm and gaps of 45 mm together make 65 mm. At 110 mm, fins that keep their
// thickness leave 90 for the gaps, twice as much, so each gap should double: 12.5 to 25 and 10 to
// 20. The odd pieces are the gaps.
test("fins that were drawn about as far apart stay so when their floor gets longer", async () => {
  const gaps = [12.5, 10, 10, 12.5];
  const fins = skyline([[4, 30], ...gaps.flatMap((gap) => [[gap, 5] as const, [4, 30] as const])]);
  const widths = widthsOf(await resizedPlaces(fins, "distance ab = 110"), [1, 3, 5, 7]);
  expect(widths.map((width, i) => width / (gaps[i] ?? 1))).toEqual(gaps.map(() => expect.closeTo(2, 1)));
});

// Fingers are the pieces 1, 3 and 5, and the gaps 2 and 4 are just as wide at 10 mm. Only height
// tells them apart, so the 7 mm must reach the other fingers. The gaps aren't compared; they and
// the ends take up what becomes free in the 90 mm.
test("all fingers get as thick as one, also where the gaps between them were as wide", async () => {
  const fingers = [30, 5, 30, 5, 30].map((height) => [10, height] as const);
  const mount = skyline([[20, 2], ...fingers, [20, 2]]);
  const places = await resizedPlaces({ ...mount, dimensions: { length: "distance ab = 90" } }, "distance r5l5 = 7");
  expect(widthsOf(places, [1, 3, 5])).toEqual([7, 7, 7].map((width) => expect.closeTo(width, 2)));
});

test("all fins get as thick as one, those at the ends, too", async () => {
  const fins = skyline([[3, 30], ...[1, 2, 3, 4].flatMap(() => [[11, 6] as const, [3, 30] as const])]);
  // r4l4 is the fin in the middle, so its 4 mm have to spread to both sides as far as the ends.
  // The length is held at 5 * 3 + 4 * 11 = 59, and the gaps share the 39 mm that remain.
  const places = await resizedPlaces({ ...fins, dimensions: { length: "distance ab = 59" } }, "distance r4l4 = 4");
  expect(widthsOf(places, [0, 2, 4, 6, 8])).toEqual([4, 4, 4, 4, 4].map((width) => expect.closeTo(width, 2)));
});

// The middle arm reaches from -10 to 5, so it is 2.5 mm off the middle, and it is 50 mm high
// beside two of 60. The outer ones are a pair all the same: setting the first to 10 mm has to do
// so for the last.
test("the outer arms of a letter get thinner together, though its middle one is shorter and off the middle", async () => {
  const letter = skyline([
    [15, 60],
    [25, 15],
    [15, 50],
    [30, 15],
    [15, 60],
  ]);
  const dimensions = { length: "distance ab = 100", height: "distance br4 = 60" };
  const places = await resizedPlaces({ ...letter, dimensions }, "distance r0l0 = 10");
  expect(widthsOf(places, [0, 4])).toEqual([10, 10].map((width) => expect.closeTo(width, 2)));
});

test("the handle of a spanner stays level with its mouth when that gets wider", async () => {
  const spanner = outline({
    a: [-60, -10],
    b: [0, -10],
    c: [15, -25],
    d: [40, -25],
    e: [40, -10],
    f: [20, -10],
    g: [20, 10],
    h: [40, 10],
    i: [40, 25],
    j: [15, 25],
    k: [0, 10],
    l: [-60, 10],
  });
  // The mouth goes from 20 to 26 mm, 3 more to each side. Handle and jaws were drawn at the same
  // heights of -10 and 10 as the mouth, so a and l at the far end have to come to -13 and 13 with
  // them.
  const { a, l, e, h } = await resizedPlaces(spanner, "distance fg = 26");
  expect([a, l, e, h].map((corner) => corner?.[1])).toEqual([-13, 13, -13, 13].map((y) => expect.closeTo(y, 2)));
});

test("the finger at the other end of a wall gets as wide as one, though the steps beside them were as long", async () => {
  const wall = outline({
    a: [-50, -30],
    b: [50, -30],
    c: [50, -10],
    d: [55, -10],
    e: [55, 10],
    f: [50, 10],
    g: [50, 30],
    h: [-50, 30],
    i: [-50, 10],
    j: [-55, 10],
    k: [-55, -10],
    l: [-50, -10],
  });
  // Each end of the wall has three upright pieces of 20 mm, the finger and what is above and below
  // it. With the height held at 60, a finger of 30 leaves 15 for each of the other two. That it is
  // the finger opposite which follows, and not one of its equally long neighbours, shows in j and
  // k at 15 and -15.
  const dimensions = { length: "distance ab = 100", height: "distance a h = 60" };
  const { j, k } = await resizedPlaces({ ...wall, dimensions }, "distance de = 30");
  expect([j, k].map((corner) => corner?.[1])).toEqual([15, -15].map((y) => expect.closeTo(y, 2)));
});

test("feet that were drawn by hand stay level when the legs get longer", async () => {
  const arch = outline({
    a: [0, 0],
    b: [18, 0],
    c: [18, 30],
    d: [82, 30],
    e: [82, 0.1],
    f: [100, 0.1],
    g: [100, 52],
    h: [0, 52],
  });
  // The right foot was drawn 0.1 mm higher than the left one. Nothing ties the arch to the origin,
  // so heights are measured from a: the feet keep their 0.1 mm within 0.05, and the top is 70 mm
  // up on the right side, too.
  const { a, f, g } = await resizedPlaces(arch, "distance ha = 70");
  expect([f, g].map((corner) => (corner?.[1] ?? 0) - (a?.[1] ?? 0))).toEqual(
    [0.1, 70].map((y) => expect.closeTo(y, 1)),
  );
});

/** What each opening spans, from its left to its right side. */
const spans = ["ef", "ij", "mn"] as const;

/**
 * Three cells of 15 mm with four walls of 5 between and around them: 45 + 20 = 65.
 */
const tray = together(
  rectangle("abcd", [0, 0], [65, 60]),
  rectangle("efgh", [5, 5], [20, 55]),
  rectangle("ijkl", [25, 5], [40, 55]),
  rectangle("mnop", [45, 5], [60, 55]),
);
/**
 * The windows are 30 mm wide and 10 apart, but not in the middle: 8 mm remain at the left and 22
 * at the right, where the lamp has its room.
 */
const panel = together(
  rectangle("abcd", [-70, -25], [70, 25]),
  rectangle("efgh", [-62, -15], [-32, 15]),
  rectangle("ijkl", [-22, -15], [8, 15]),
  rectangle("mnop", [18, -15], [48, 15]),
);
const withLamp = together(panel, { points: { s: [60, 0] }, curves: { lamp: circle("s", 4) } });

test.each([
  ["cells of a tray", tray, 90],
  ["windows beside a lamp", withLamp, 190],
] as const)("%s go on having one width when the whole gets wider", async (_, drawn, width) => {
  const places = await resizedPlaces(drawn, `distance ab = ${width}`);
  // Each span is a string of two letters, taken apart into the names of its left and its right
  // corner. The first width is the measure for the other ones, so the test doesn't say how wide
  // they should get.
  const [first = 0, ...others] = spans.map(([from = "", to = ""]) => (places[to]?.[0] ?? 0) - (places[from]?.[0] ?? 0));
  for (const each of others) expect(each).toBeCloseTo(first, 1);
});

// The circle `one` and the round end `left` share the centre m. Its diameter goes from 14 to 17,
// and no point may move for that: the slot keeps its 50 mm and the holes their places, though the
// four of them were drawn equal.
test("a hole on the centre of a slot's end gets larger alone", async () => {
  const stand: WrittenSketch = {
    points: {
      m: [-40, 0],
      n: [40, 0],
      a: [-40, 25],
      b: [40, 25],
      c: [40, -25],
      d: [-40, -25],
      p: [-20, 0],
      q: [0, 0],
      r: [20, 0],
    },
    curves: {
      left: arc("m", "a", "d"),
      right: arc("n", "c", "b"),
      top: line("a", "b"),
      foot: line("d", "c"),
      one: circle("m", 7),
      two: circle("p", 7),
      three: circle("q", 7),
      four: circle("r", 7),
    },
    constraints: [
      "horizontal top",
      "coincident q origin",
      ...["top", "foot"].flatMap((side) => [`tangent ${side} left`, `tangent ${side} right`]),
    ],
  };
  expect(await resizedPlaces(stand, "diameter one = 17")).toEqual(stand.points);
});

test("a window by offset stays upright beside holes of a given distance", async () => {
  // The wall is 8 mm thick, and each hole is in the middle of it, 4 mm from the outside. While the
  // frame goes from 150 to 200 mm, the holes are held at 142 apart, so they can't go along with
  // the outer sides.
  const frame = together(
    rectangle("abcd", [-75, -25], [75, 25]),
    offsetOutline({ p: [-67, 17], q: [-67, -17], r: [67, -17], s: [67, 17] }),
    {
      points: { m: [-71, 0], n: [71, 0] },
      curves: { one: circle("m", 1.5), other: circle("n", 1.5) },
      dimensions: { apart: "distance m n = 142", high: "distance bc = 50" },
    },
  );
  const { p, q } = await resizedPlaces(frame, "distance ab = 200");
  // Compared without any tolerance: both corners of the window's left side have to be at exactly
  // the same place across.
  expect(p?.[0]).toBe(q?.[0]);
});

test("the treads of a stair get longer together", async () => {
  const stair = outline({
    a: [0, 0],
    b: [100, 0],
    c: [100, 10],
    d: [80, 10],
    e: [80, 20],
    f: [60, 20],
    g: [60, 30],
    h: [40, 30],
    i: [40, 40],
    j: [0, 40],
  });
  // The three lower treads were drawn 20 mm long and the top one 40. Only the three are compared
  // with each other, and how the 40 mm more are shared with the top one is left open.
  const places = await resizedPlaces(stair, "distance ab = 140");
  const along = (one: string, other: string): number => (places[one]?.[0] ?? 0) - (places[other]?.[0] ?? 0);
  expect(along("e", "f")).toBeCloseTo(along("c", "d"), 2);
  expect(along("g", "h")).toBeCloseTo(along("c", "d"), 2);
});

test("a clamp ring keeps a wall when its opening gets larger", async () => {
  const clamp = {
    points: {
      m: [0, 0],
      n: [0, 0],
      a: [-3, 20],
      b: [3, 20],
      c: [-3, 45],
      d: [3, 45],
      e: [-15, 45],
      f: [15, 45],
      g: [-15, 25],
      h: [15, 25],
    },
    curves: {
      inner: arc("m", "a", "b"),
      outer: arc("n", "g", "h"),
      ac: line("a", "c"),
      ce: line("c", "e"),
      eg: line("e", "g"),
      bd: line("b", "d"),
      df: line("d", "f"),
      fh: line("f", "h"),
    },
    constraints: ["vertical ac", "vertical bd", "vertical eg", "vertical fh", "horizontal ce", "horizontal df"],
    dimensions: {},
  } as const;
  // The inner radius was about 20.2 mm and the outer one 29.2. An inner one of 29 would nearly use
  // up the wall of 9 mm if the outside stayed as it is.
  const { n, g } = await resizedPlaces(clamp, "radius inner = 29");
  // The outer radius is measured from n, the outer arc's own centre, since no constraint ties it
  // to m. It has to be more than 33 mm, which leaves a wall of over 4.
  expect(Math.hypot((g?.[0] ?? 0) - (n?.[0] ?? 0), (g?.[1] ?? 0) - (n?.[1] ?? 0))).toBeGreaterThan(29 + 4);
});

test("half a ring stays one between jaws that come nearer", async () => {
  const clip = {
    points: {
      a: [-20, 0],
      b: [20, 0],
      m: [0, 0],
      n: [0, 0],
      c: [-15, 0],
      d: [15, 0],
      e: [15, 20],
      f: [10, 20],
      g: [-15, 20],
      h: [-10, 20],
    },
    curves: {
      outer: arc("m", "a", "b"),
      inner: arc("n", "c", "d"),
      be: line("b", "e"),
      ef: line("e", "f"),
      fd: line("f", "d"),
      ag: line("a", "g"),
      gh: line("g", "h"),
      hc: line("h", "c"),
    },
    constraints: ["concentric outer inner", "horizontal ef", "horizontal gh"],
    dimensions: {},
  } as const;
  // The tips of the jaws, f and h, go from 20 to 14 mm apart. The half ring below could give way
  // to this by becoming more or less than a half.
  const { m, a, b } = await resizedPlaces(clip, "distance f h = 14");
  // An arc is half a circle when its centre is midway between its ends. Heights are enough for
  // this here, as the ends lie to the left and right of the centre.
  expect(m?.[1]).toBeCloseTo(((a?.[1] ?? 0) + (b?.[1] ?? 0)) / 2, 1);
});

/** A plate without its upper corners, whose lower ones are rounded by 12, and a rim within it. */
const roundedFoot = (name: string, inset: number): WrittenSketch => {
  // `round` is where the centres of the roundings are, not their radius, and it is the same for
  // every inset. The plate with an inset of 0 has a radius of 12, and the rim with an inset of 5
  // has 12 - 5 = 7 about the same centres.
  const [left, right, round] = [inset, 100 - inset, 12];
  const at = (own: string): string => `${name}${own}`;
  return {
    points: {
      [at("a")]: [round, inset],
      [at("b")]: [100 - round, inset],
      [at("c")]: [right, round],
      [at("d")]: [right, 60 - inset],
      [at("e")]: [left, 60 - inset],
      [at("f")]: [left, round],
      [at("m")]: [round, round],
      [at("n")]: [100 - round, round],
    },
    curves: {
      [at("foot")]: line(at("a"), at("b")),
      [at("right")]: line(at("c"), at("d")),
      [at("top")]: line(at("d"), at("e")),
      [at("left")]: line(at("e"), at("f")),
      [at("first")]: arc(at("m"), at("f"), at("a")),
      [at("second")]: arc(at("n"), at("b"), at("c")),
    },
  };
};

test("the rounding of a rim by offset stays smooth when the corner beside it gets another radius", async () => {
  // Both are written as bare points and curves. The constraints below speak of the plate only, so
  // nothing but the drawing says that the rim runs along it.
  const [outer, inner] = [roundedFoot("o", 0), roundedFoot("i", 5)];
  const {
    im,
    ia,
    if: end,
  } = await resizedPlaces(
    {
      points: { ...outer.points, ...inner.points },
      curves: { ...outer.curves, ...inner.curves },
      constraints: [
        "horizontal ofoot",
        "vertical oright",
        "horizontal otop",
        "vertical oleft",
        "tangent ofoot ofirst",
        "tangent oleft ofirst",
        "tangent ofoot osecond",
        "tangent oright osecond",
      ],
      dimensions: { wide: "distance otop = 100", high: "distance otop ofoot = 60", second: "radius osecond = 12" },
    },
    "radius ofirst = 18",
  );
  // A radius of 18 moves the plate's centre to (18, 18), and the rim's has to follow. At a
  // distance of 5 mm, its rounding then has a radius of 13 and ends at (18, 5) and (5, 18),
  // straight below and beside that centre.
  expect([ia, end, im]).toEqual([
    [18, 5],
    [5, 18],
    [18, 18],
  ]);
});

test("a rim by offset gets as thick all round as at one place", async () => {
  const rim = together(
    rectangle("abcd", [0, 0], [80, 50]),
    offsetOutline({ e: [5, 5], f: [75, 5], g: [75, 45], h: [5, 45] }),
  );
  const { a = [0, 0], e, c = [0, 0], g } = await resizedPlaces(rim, "distance ab ef = 8");
  // e shows the walls at the left and below, g those at the right and above, so two corners tell
  // of all four sides. They are measured from the outer corners, as it isn't said which of the two
  // rectangles moves.
  expect([e, g]).toEqual([
    [a[0] + 8, a[1] + 8],
    [c[0] - 8, c[1] - 8],
  ]);
});

/** Of two lines by offset, 4 mm apart. */
const openHook: WrittenSketch = {
  points: { m: [0, 0], a: [-20, 0], b: [20, 0], c: [20, 50], n: [0, 0], d: [-16, 0], e: [16, 0], f: [16, 50] },
  curves: { bend: arc("m", "a", "b"), shank: line("b", "c"), inner: arc("n", "d", "e"), along: line("e", "f") },
  constraints: ["vertical shank", "tangent shank bend"],
};

test("an open hook by offset stays as thick all along when its bend gets wider", async () => {
  // The outer bend goes from 20 to 30 mm. For the inner one to stay 4 mm within it, it needs the
  // same centre and a radius of 26, which puts its ends 4 mm beside a and b at the same height.
  const { m, n, a = [0, 0], b = [0, 0], d, e } = await resizedPlaces(openHook, "radius bend = 30");
  expect(n).toEqual(m);
  expect([d, e]).toEqual([
    [a[0] + 4, a[1]],
    [b[0] - 4, b[1]],
  ]);
});

test("both lines of an open hook end side by side when one gets longer", async () => {
  const { c = [0, 0], f } = await resizedPlaces(openHook, "distance shank = 70");
  expect(f).toEqual([c[0] - 4, c[1]]);
});

test("a hose stays as wide in its bend when that gets another radius", async () => {
  const hose: WrittenSketch = {
    points: {
      a: [0, 0],
      b: [0, 40],
      c: [40, 80],
      d: [80, 80],
      m: [40, 40],
      e: [80, 64],
      f: [40, 64],
      g: [16, 40],
      h: [16, 0],
      n: [40, 40],
    },
    curves: {
      ab: line("a", "b"),
      bend: arc("m", "c", "b"),
      cd: line("c", "d"),
      de: line("d", "e"),
      ef: line("e", "f"),
      inner: arc("n", "f", "g"),
      gh: line("g", "h"),
      ha: line("h", "a"),
    },
    constraints: ["vertical ab", "horizontal cd", "vertical de", "horizontal ha", "tangent ab bend", "tangent bend cd"],
    dimensions: { foot: "distance ab = 40", end: "distance cd = 40" },
  };
  // The hose is 40 - 24 = 16 mm wide in its bend. With 50 mm outside, the inner radius has to
  // become 34 about the same centre, so f is 16 below c and g is 16 beside b.
  const { b = [0, 0], c = [0, 0], f, g } = await resizedPlaces(hose, "radius bend = 50");
  expect([f, g]).toEqual([
    [c[0], c[1] - 16],
    [b[0] + 16, b[1]],
  ]);
});

test("an organiser goes along with a compartment of a given size that is dragged", async () => {
  const organiser = together(
    rectangle("abcd", [0, 0], [100, 60]),
    rectangle("efgh", [5, 5], [45, 55]),
    rectangle("ijkl", [50, 5], [95, 55]),
    { dimensions: { wide: "distance ef = 40" } },
  );
  // Both corners on the right side of the first compartment are dragged by 10 mm to the left. Its
  // width is given as 40, so it can't simply get narrower.
  const drag = [
    { pointId: "f", target: [35, 5] },
    { pointId: "g", target: [35, 55] },
  ] as const;
  const { sketch } = await sketchSolver.solve({ sketch: writtenSketch(organiser), drag });
  const places = ["a", "e", "f"].map((id) => pointOf(entityMap(sketch), id)?.[0]);
  // Everything moves by the same 10 mm: a from 0 to -10, e from 5 to -5 and f from 45 to 35. The
  // wall of 5 mm at the left stays.
  expect(places).toEqual([-10, -5, 35].map((place) => expect.closeTo(place, 6)));
});

test("the wall of a heart goes along with it when it gets smaller", async () => {
  const heart: WrittenSketch = {
    points: {
      a: [-40, 15],
      tip: [0, -45],
      b: [40, 15],
      dip: [0, 24.333],
      right: [20.115, 20.16],
      left: [-20.115, 20.16],
      c: [-41.847, 14.164],
      outerTip: [0, -48.606],
      d: [41.847, 14.164],
      outerDip: [0, 30.338],
      outerRight: [20.115, 20.16],
      outerLeft: [-20.115, 20.16],
    },
    curves: {
      l: line("a", "tip"),
      r: line("tip", "b"),
      lobe: arc("right", "b", "dip"),
      other: arc("left", "dip", "a"),
      ol: line("c", "outerTip"),
      or: line("outerTip", "d"),
      outer: arc("outerRight", "d", "outerDip"),
      last: arc("outerLeft", "outerDip", "c"),
    },
  };
  const { a = [0, 0], b = [0, 0], c = [0, 0], d = [0, 0] } = await resizedPlaces(heart, "distance a b = 45");
  // As drawn, a and c are about 2.03 mm apart. A precision of 0 allows less than half a
  // millimetre, which is enough to tell a kept wall from one that shrank with the heart: 2.03 * 45
  // / 80 would be about 1.1.
  expect(dist2(a, c)).toBeCloseTo(2, 0);
  expect(dist2(b, d)).toBeCloseTo(2, 0);
});

/** Bent from sheet of 3 mm. */
const channel: WrittenSketch = {
  ...outline({ a: [0, 0], b: [30, 0], c: [30, 3], d: [3, 3], e: [3, 57], f: [30, 57], g: [30, 60], h: [0, 60] }),
  constraints: ["horizontal ab", "vertical bc", "horizontal cd", "vertical de", "horizontal ef", "vertical ha"],
  dimensions: { high: "distance ha = 60" },
};

test("the back of a channel stays as thick when it is dragged", async () => {
  const drag = [
    { pointId: "a", target: [-5, 0] },
    { pointId: "h", target: [-5, 60] },
  ] as const;
  const { sketch } = await sketchSolver.solve({ sketch: writtenSketch(channel), drag });
  const places = ["a", "b", "d", "e"].map((id) => pointOf(entityMap(sketch), id)?.[0]);
  // The inner side of the back goes from 3 to -2, as far as the dragged outer one, and so keeps
  // its 3 mm. The flange ends at 30 as before, so the flanges get longer.
  expect(places).toEqual([-5, 30, -2, -2].map((place) => expect.closeTo(place, 6)));
});

test("a channel has one thickness from end to end when that changes at one place", async () => {
  const { d, e } = await resizedPlaces(channel, "distance bc = 5");
  // d shows the thickness of the lower flange and of the back, e that of the back again and of the
  // upper flange: 60 - 55 = 5. Only the lower one was set.
  expect([d, e]).toEqual([
    [5, 5],
    [5, 55],
  ]);
});

test("the bevel of a gasket keeps its slant, with holes along it", async () => {
  const gasket = together(
    outline({ a: [0, 0], b: [80, 0], c: [80, 50], d: [20, 50], e: [0, 30] }),
    offsetOutline({ f: [6, 6], g: [74, 6], h: [74, 44], i: [22.485, 44], j: [6, 27.515] }),
    {
      points: { p: [20, 47], q: [12, 38], r: [3, 29] },
      curves: { one: circle("p", 1.5), two: circle("q", 1.5), three: circle("r", 1.5) },
      constraints: ["coincident a origin"],
      dimensions: { wide: "distance ab = 80" },
    },
  );
  const { d, e, q } = await resizedPlaces(gasket, "distance bc = 85");
  // The side gets 35 mm higher, and both ends of the bevel go up by just that. It still rises 20
  // mm over 20, and the hole beside it goes from 38 to 73 with it.
  expect([d, e, q]).toEqual([
    [20, 85],
    [0, 65],
    [12, 73],
  ]);
});

test("the leaning top of a frame by offset goes down as it is when one side gets lower", async () => {
  const drawn = together(
    outline({ a: [0, 0], b: [90, 0], c: [90, 30], d: [0, 50] }),
    offsetOutline({ e: [5, 5], f: [85, 5], g: [85, 25.989], h: [5, 43.767] }),
    { constraints: ["coincident a origin"], dimensions: { wide: "distance ab = 90" } },
  );
  const { c } = await resizedPlaces(drawn, "distance da = 38");
  // The left side gets 12 mm lower, and the right one goes from 30 to 18, so the top still falls
  // by 20 mm over the 90 mm. Had c stayed, it would fall by only 8.
  expect(c).toEqual([90, 18]);
});

test("compartments of about one height share what their shelf gets higher, whatever their widths", async () => {
  const shelf = together(
    rectangle("abcd", [0, 0], [100, 86]),
    rectangle("efgh", [5, 5], [95, 40]),
    rectangle("ijkl", [5, 45], [50, 81]),
    rectangle("mnop", [55, 45], [95, 81]),
  );
  const places = await resizedPlaces(shelf, "distance bc = 126");
  const heights = ["fg", "jk", "no"].map(([low = "", high = ""]) => (places[high]?.[1] ?? 0) - (places[low]?.[1] ?? 0));
  // The 40 mm more are shared by two rows, 20 each: 35 becomes 55 and 36 becomes 56. The two
  // compartments above are side by side and count as one row, though one is 45 mm wide and the
  // other 40.
  expect(heights.map(Math.round)).toEqual([55, 56, 56]);
});

test("a bar gets longer where it lies, below the corners of a tapered frame with a window", async () => {
  const legs = together(
    outline({ a: [-50, 40], b: [50, 40], c: [30, -20], d: [-30, -20] }),
    offsetOutline({ e: [-41, 34], f: [41, 34], g: [25, -14], h: [-25, -14] }),
    outline({ i: [-30, -20], j: [-30, -30], k: [30, -30], l: [30, -20] }),
  );
  // The bar's upper corners lie on the lower ones of the frame, at -30 and 30. It should still
  // grow by 10 mm to each side at a height of -20, beyond these corners.
  const { i, l } = await resizedPlaces(legs, "distance jk = 80");
  expect([i, l]).toEqual([
    [-40, -20],
    [40, -20],
  ]);
});

test("two treads of one size stay alike between risers of one height", async () => {
  const rack = outline({
    a: [-50, -40],
    b: [50, -40],
    c: [50, -15],
    d: [20, -15],
    e: [20, 10],
    f: [-10, 10],
    g: [-10, 35],
    h: [-50, 35],
  });
  const { c, d, e, f } = await resizedPlaces(rack, "distance ab = 150");
  // Both treads were drawn 30 mm long, and all three risers are 25 mm high. The top, from g to h,
  // is 40 and isn't compared. The two have to agree within 0.0005 mm.
  expect((c?.[0] ?? 0) - (d?.[0] ?? 0)).toBeCloseTo((e?.[0] ?? 0) - (f?.[0] ?? 0), 3);
});

test.each<[what: string, WrittenSketch["points"], size: string]>([
  [
    "a broom clip",
    { m: [0, 0], n: [0, 0], a: [-10, 11], b: [10, 11], c: [12, 13.2], d: [-12, 13.2] },
    "distance end = 4",
  ],
  [
    "the track of a toy train",
    { m: [50, -37.5], n: [50, -37.5], a: [100, 0], b: [0, 0], c: [-16, 12], d: [116, 12] },
    "distance end = 30",
  ],
])("%s gets wider all along when its end does", async (_, points, size) => {
  const bow: WrittenSketch = {
    points,
    curves: { inside: arc("m", "a", "b"), outside: arc("n", "d", "c"), end: line("b", "c"), otherEnd: line("d", "a") },
  };
  // The ends were about 3 and 20 mm wide. No constraint says that both arcs have one centre, but
  // only with one is the bow as thick everywhere as at its end, so the centres have to meet again.
  const { m = [0, 0], n = [0, 0] } = await resizedPlaces(bow, size);
  expect(dist2(m, n)).toBeCloseTo(0, 2);
});

test("the head of an arrow goes along with the end of its shaft when that gets shorter", async () => {
  const arrow = outline({ a: [0, 5], b: [50, 5], c: [50, 15], d: [80, 0], e: [50, -15], f: [50, -5], g: [0, -5] });
  const { b, d, e } = await resizedPlaces(arrow, "distance ab = 20");
  // The head stays 30 mm long: its corners go from 50 to 20 with the end of the shaft, and its tip
  // from 80 to 50. No height changes.
  expect([b, d, e]).toEqual([
    [20, 5],
    [50, 0],
    [20, -15],
  ]);
});

test("the opening of a frame by offset gets lower when it gets narrower, as its walls are of one thickness", async () => {
  const frame = together(rectangle("abcd", [0, 0], [140, 90]), {
    points: { e: [5, 5], f: [135, 5], g: [135, 85], h: [5, 85] },
    curves: { ef: line("e", "f"), fg: line("f", "g"), gh: line("g", "h"), he: line("h", "e") },
    dimensions: { width: "distance ab = 140", height: "distance bc = 90" },
  });
  // The outer width of 140 less 110 leaves 15 mm for the wall at each side. The same 15 above and
  // below make the opening 90 - 30 = 60 high, from 15 to 75, though no height was set for it.
  const places = await resizedPlaces(frame, "distance ef = 110");
  expect(places).toMatchObject({ e: [15, 15], f: [125, 15], g: [125, 75], h: [15, 75] });
});
