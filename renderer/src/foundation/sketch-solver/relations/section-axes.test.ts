/*
 * Resizes half sections that stand beside an upright axis at x = 0, and checks which of their
 * corners move along. An outline is merged with its axis and further constraints by `together`,
 * then `resizedPlaces` solves that with one more dimension and gives back the places by point
 * name. Where only x is compared, it is the radius of a corner. The constraints leave several
 * corners free, so the expected numbers settle which of the possible solutions the solver has to
 * choose.
 */
import { expect, test } from "vitest";

import { offsetOutline, outline, together } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { arc, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/**
 * `low` stays in line with the origin but may slide up and down, and `high` stays above it, so the
 * line can't leave x = 0.
 */
const axis: WrittenSketch = {
  points: { low: [0, -10], high: [0, 110] },
  curves: { axis: { ...line("low", "high"), construction: true } },
  constraints: ["vertical low origin", "vertical axis"],
};

/** From the bore outwards. */
const bush = outline({ a: [5, 0], b: [15, 0], c: [15, 4], d: [9, 4], e: [9, 30], f: [5, 30] });
const spacer = outline({ a: [8, 0], b: [20, 0], c: [20, 5], d: [8, 5] });

// The expected lists hold one x for each corner, in the order in which the outline names them.
// With 22 for the bush, only b and c go from 15 to 22, while the bore stays at 5 and the sleeve at
// 9.
test.each([
  ["flange", bush, 22, [5, 22, 22, 9, 9, 5]],
  ["spacer", spacer, 30, [8, 30, 30, 8]],
  ["smaller spacer", spacer, 11, [8, 11, 11, 8]],
])("a half section beside its axis keeps its bore: %s", async (_, section, radius, expected) => {
  const places = await resizedPlaces(together(section, axis), `distance axis bc = ${radius}`);
  expect(Object.keys(section.points).map((name) => places[name]?.[0])).toEqual(expected);
});

/** From the axis along the bottom, with a collar of 6 around the top. */
const stopper = outline({ a: [0, 0], b: [12, 0], c: [12, 20], d: [18, 20], e: [18, 26], f: [0, 26] });
/**
 * Pins the lower corner to the axis. Without it, a section can also answer a new radius by moving
 * sideways.
 */
const held = { constraints: ["coincident a origin"] };

test("the collar of a stopper still sticks out by half when that gets thicker", async () => {
  const { c, d, e } = await resizedPlaces(together(stopper, held, axis), "distance ab = 17");
  // The side goes out by 5, from 12 to 17. The collar then sticks out by 3.006 instead of 6, just
  // over half, so d moves by only about 2.
  expect([c, d, e]).toEqual([
    [17, 20],
    [20.006, 20],
    [20.006, 26],
  ]);
});

// Here `held` is left out, so shifting the whole stopper by -4 would also give a radius of 8, with
// a at -4. Instead a stays at 0 and the collar at 18, though its step grows from 6 to 10.
test("a stopper that lies on its axis, with nothing to hold it there, doesn't cross it when it gets slimmer", async () => {
  const { a, c, d } = await resizedPlaces(together(stopper, axis), "distance axis bc = 8");
  expect([a, c, d].map((place) => place?.[0])).toEqual([0, 8, 18]);
});

test("a tapered plug stays thinner at its end when that gets wider than its top was", async () => {
  // The side leans outwards by 2, from 8 at the bottom to 10 at the ledge. A foot of 12 is wider
  // than that, so the lean would turn round if c stayed where it is.
  const plug = outline({ a: [0, 0], b: [8, 0], c: [10, 25], d: [18, 25], e: [18, 30], f: [0, 30] });
  const { c, d } = await resizedPlaces(
    together(plug, held, axis, { dimensions: { ledge: "distance cd = 8" } }),
    "distance ab = 12",
  );
  // The lean of 2 is kept, 12 + 2 = 14, and the ledge of 8 puts d at 22.
  expect([c, d]).toEqual([
    [14, 25],
    [22, 25],
  ]);
});

/** Half of a bottle beside its axis, open at the neck. */
const bottle = together(
  offsetOutline({
    a: [0, 0],
    b: [32, 0],
    c: [32, 60],
    d: [12, 80],
    e: [12, 100],
    f: [7, 100],
    g: [7, 78],
    h: [27, 58],
    i: [27, 5],
    j: [0, 5],
  }),
  axis,
  {
    constraints: [
      ...["a", "j"].map((end) => `pointOnObject ${end} axis`),
      ...["bc", "de", "fg", "hi"].map((side) => `vertical ${side}`),
      ...["ab", "ef", "ij"].map((side) => `horizontal ${side}`),
    ],
  },
);

// One radius is larger and one smaller than the drawn 32. Only the body follows: the neck keeps 12
// outside and 7 inside.
test.each([45, 24])("a bottle's neck stays about its axis when the body's radius is %s", async (radius) => {
  const { c, d, f } = await resizedPlaces(bottle, `distance axis bc = ${radius}`);
  expect([c, d, f].map((place) => place?.[0])).toEqual([radius, 12, 7]);
});

/** Two flanges, beside an axis that was drawn when they were nearer to each other. */
const spool = outline({
  a: [13, 0],
  b: [50, 0],
  c: [50, 6],
  d: [30, 6],
  e: [30, 74],
  f: [60, 74],
  g: [60, 80],
  h: [13, 80],
});
/**
 * Ends at a height of 50, below the upper flange, which lies between 74 and 80.
 */
const shortAxis = { ...axis, points: { low: [0, -10], high: [0, 50] } } as const;

// The bore goes from 13 to 5 and the web is held at 30, but nothing fixes the flanges at 50 and
// 60.
test("a spool that has outgrown its axis keeps its flanges when its bore gets another radius", async () => {
  const { b, d, f } = await resizedPlaces(
    together(spool, shortAxis, { dimensions: { web: "distance axis de = 30" } }),
    "distance axis ha = 5",
  );
  expect([b, d, f].map((place) => place?.[0])).toEqual([50, 30, 60]);
});

/** The round shoulder inside has another centre than the one outside. */
const flask: WrittenSketch = {
  points: {
    a: [0, 0],
    b: [45, 0],
    c: [45, 120],
    d: [20, 145],
    e: [20, 170],
    f: [15, 170],
    g: [15, 140],
    h: [40, 115],
    i: [40, 5],
    j: [0, 5],
    m: [20, 120],
    n: [15, 115],
  },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: arc("m", "c", "d"),
    de: line("d", "e"),
    ef: line("e", "f"),
    fg: line("f", "g"),
    gh: arc("n", "h", "g"),
    hi: line("h", "i"),
    ij: line("i", "j"),
    ja: line("j", "a"),
  },
  constraints: [
    "coincident a origin",
    "tangent bc cd",
    "tangent hi gh",
    ...["bc", "de", "fg", "hi", "ja"].map((side) => `vertical ${side}`),
    ...["ab", "ef", "ij"].map((side) => `horizontal ${side}`),
  ],
};

test("both round shoulders of a flask come down with its side", async () => {
  const { e, g, h } = await resizedPlaces(together(flask, axis), "distance bc = 50");
  // The side gets shorter by 70, from 120 to 50, so e, g and h all come down by 70 and keep their
  // x. The inner shoulder has to follow although no dimension ties it to the outer one.
  expect([e, g, h]).toEqual([
    [20, 100],
    [15, 70],
    [40, 45],
  ]);
});

/** A wheel with a thick hub and a thick rim. */
const wheel = outline({
  a: [5, -15],
  b: [10, -15],
  c: [15, -10],
  d: [35, -10],
  e: [40, -15],
  f: [50, -15],
  g: [50, 15],
  h: [40, 15],
  i: [35, 10],
  j: [15, 10],
  k: [10, 15],
  l: [5, 15],
});

// Both sizes are measured along the axis: the hub goes from 30 to 40, the web from 20 to 12.
// Neither may change the outer radius of 50.
test.each([
  ["wider hub", "distance la = 40"],
  ["thinner web", "distance cd ij = 12"],
])("a wheel keeps its radius with a %s", async (_, size) => {
  const { f, g } = await resizedPlaces(together(wheel, axis), size);
  expect([f?.[0], g?.[0]]).toEqual([50, 50]);
});

/** Its bowl has its centre on the axis. */
const cup: WrittenSketch = {
  points: {
    a: [0, 0],
    b: [22, 0],
    c: [22, 5],
    d: [10, 25],
    e: [30, 60],
    f: [25, 60],
    g: [0, 35],
    m: [0, 60],
    n: [-15, 62.5],
  },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    de: arc("n", "d", "e"),
    ef: line("e", "f"),
    fg: arc("m", "g", "f"),
    ga: line("g", "a"),
  },
  constraints: ["coincident a origin", "horizontal ab", "horizontal ef", "vertical bc", "vertical ga"],
};

// The last case merges in nothing, so the bowl has to stay even without a construction line to
// mark the axis.
test.each([
  [30, "beside a dashed line", axis],
  [16, "beside a dashed line", axis],
  [30, "on the upright axis alone", {}],
])("the bowl of an egg cup stays as it is when its foot's radius is %s: %s", async (radius, _, dashed) => {
  const { e, f, g, m } = await resizedPlaces(together(cup, dashed), `distance ab = ${radius}`);
  // The centre m is compared too, as the bowl could otherwise keep its ends and still get another
  // curve.
  expect([e, f, g, m]).toEqual(["e", "f", "g", "m"].map((name) => cup.points[name]));
});

/**
 * Outer and inner wall lean alike, by 15 over a height of 70.
 */
const pot = outline({
  a: [0, 0],
  b: [30, 0],
  c: [45, 70],
  d: [50, 70],
  e: [50, 85],
  f: [45, 85],
  g: [45, 75],
  h: [40, 75],
  i: [25, 5],
  j: [0, 5],
});

test("the leaning wall of a flower pot goes along with its foot, up to the rim", async () => {
  const places = await resizedPlaces(together(pot, held, axis), "distance ab = 40");
  // The foot gets wider by 10, and so do c, e and h, from 45, 50 and 40. The walls therefore keep
  // their slant.
  expect(["c", "e", "h"].map((name) => places[name]?.[0])).toEqual([55, 60, 50]);
});

test("a tumbler whose axis begins at its foot stays as high when that gets narrower", async () => {
  const tumbler = outline({ a: [0, 0], b: [30, 0], c: [36, 60], d: [34, 60], e: [28, 2], f: [0, 2] });
  // Starts at corner a itself rather than at a point of its own below the foot, so the axis and
  // the outline share that point.
  const upToRim = { points: { top: [0, 70] }, curves: { axis: { ...line("a", "top"), construction: true } } } as const;
  const { c } = await resizedPlaces(
    together(tumbler, held, upToRim, { constraints: ["vertical axis"], dimensions: { rim: "distance c axis = 36" } }),
    "distance ab = 24",
  );
  // With the rim held at 36, the wall has to lean by 12 instead of 6. It gets longer for that,
  // rather than pulling the rim down from 60.
  expect(c).toEqual([36, 60]);
});
