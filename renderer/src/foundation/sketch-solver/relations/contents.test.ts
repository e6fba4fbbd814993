/*
 * Checks what becomes of holes, slots and windows when one size of the sketch around them, or of
 * themselves, changes. The sketches above the tests are put together from small ones, often by
 * `plate`, which takes the letters `a` to `d`, so what lies in it has other letters. The long
 * table solves each of its sketches with one new size and compares the places of the points in
 * full. The tests after it check single places, or bounds where more than one answer would do. One
 * of them changes the dimensions of a pattern itself and calls the solver directly.
 */
import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { cross2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { EMPTY_SKETCH, entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { linearSketchPattern } from "#foundation/sketch-edit/copy/linear-pattern.ts";
import { offsetOutline, outline, rectangle, together } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** A rectangle about the origin, and what lies in it. */
const plate = (width: number, height: number, inner: WrittenSketch) =>
  together(rectangle("abcd", [-width / 2, -height / 2], [width / 2, height / 2]), inner);

/** A door with a round top, and the same smaller in it. */
const door: WrittenSketch = {
  points: {
    a: [-30, 30],
    b: [-30, -30],
    c: [30, -30],
    d: [30, 30],
    m: [0, 30],
    e: [-20, 30],
    f: [-20, -20],
    g: [20, -20],
    h: [20, 30],
    n: [0, 30],
  },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    da: arc("m", "d", "a"),
    ef: line("e", "f"),
    fg: line("f", "g"),
    gh: line("g", "h"),
    he: arc("n", "h", "e"),
  },
  constraints: ["ab", "cd", "ef", "gh"]
    .map((side) => `vertical ${side}`)
    .concat("horizontal bc", "horizontal fg", "tangent cd da", "tangent ab da", "tangent gh he", "tangent ef he"),
};

/** With a letter for each of its points: the middles of its round ends, and its corners. */
const slotBetween = (left: number, right: number, [l = "", r = "", p = "", q = "", s = "", t = ""]: string) =>
  ({
    points: { [l]: [left, 0], [r]: [right, 0], [p]: [left, -3], [q]: [right, -3], [s]: [right, 3], [t]: [left, 3] },
    curves: { [p + q]: line(p, q), [s + t]: line(s, t), [q + s]: arc(r, q, s), [t + p]: arc(l, t, p) },
    constraints: [`tangent ${p + q} ${t + p}`, `tangent ${p + q} ${q + s}`, `tangent ${s + t} ${t + p}`].concat(
      `tangent ${s + t} ${q + s}`,
      `horizontal ${p + q}`,
    ),
    dimensions: { [`${l}Wide`]: `radius ${t + p} = 3` },
  }) satisfies WrittenSketch;
/**
 * Its ends are at -11 and 15, so a plate 60 wide leaves 19 on the left and 15 on the right. When
 * the plate gets 80 wide, the gaps add up to 54 instead of 34 and keep their ratio: 19 * 54 / 34 =
 * 30.176 on the left, which puts `l` at -40 + 30.176 + 3 = -6.824. The row with a radius of 5
 * works alike, with 30 to share, and leaves out the dimensions, since `lWide` would hold the same
 * radius at 3.
 */
const slot = slotBetween(-8, 12, "lrpqst");
/**
 * With its round ends it reaches from -13 to 13, which leaves 3 on either side in a plate 32 wide.
 * Such thin rims might look like something to keep, yet the slot has to stay 20 long between its
 * middles when the plate becomes 60 wide. Another row takes the curves of `slot` for it, which
 * works because both have the same letters and so the same ids.
 */
const evenSlot = slotBetween(-10, 10, "lrpqst");

/** Two to the left and a larger one to the right, with walls of 5 mm. */
const compartments = together(
  rectangle("abcd", [0, 0], [165, 80]),
  rectangle("efgh", [5, 5], [60, 35]),
  rectangle("ijkl", [5, 40], [60, 75]),
  rectangle("mnop", [65, 5], [160, 75]),
  { dimensions: { width: "distance ab = 165", height: "distance bc = 80", right: "distance mn = 95" } },
);

/** Its corners `c` and `d` are rounded. */
const notched = together(
  outline({
    a: [0, 0],
    b: [50, 0],
    e: [50, 54],
    f: [44, 60],
    g: [32, 60],
    h: [32, 40],
    i: [18, 40],
    j: [18, 60],
    k: [6, 60],
    l: [0, 54],
  }),
  {
    points: { c: [50, 60], d: [0, 60], m: [44, 54], n: [6, 54] },
    curves: { ef: arc("m", "e", "f"), kl: arc("n", "k", "l") },
    constraints: ["c be", "c fg", "d la", "d jk", "d fg"]
      .map((corner) => `pointOnObject ${corner}`)
      .concat("tangent be ef", "tangent fg ef", "tangent la kl", "tangent jk kl", "coincident a origin"),
  },
);

/** Round ones in a row, with a letter for each. */
const wells = ([a = "", b = "", c = ""]: string, level: number, radius: number): WrittenSketch => ({
  points: { [a]: [-50, level], [b]: [0, level], [c]: [50, level] },
  curves: Object.fromEntries([a, b, c].map((middle) => [`${middle}Rim`, circle(middle, radius)])),
});

/** Five in a row, 20 mm apart. */
const fiveScrews: WrittenSketch = {
  points: { p: [-40, 0], q: [-20, 0], r: [0, 0], s: [20, 0], t: [40, 0] },
  curves: Object.fromEntries(Array.from("pqrst", (middle) => [`${middle}Rim`, circle(middle, 4)])),
};

/** The opening of a fan, and its screws. */
const fan: WrittenSketch = {
  points: { m: [0, 0], p: [-50, -50], q: [50, -50], r: [50, 50], s: [-50, 50] },
  curves: {
    opening: circle("m", 55),
    one: circle("p", 5),
    two: circle("q", 5),
    three: circle("r", 5),
    four: circle("s", 5),
  },
  constraints: ["coincident m origin"],
};

/**
 * The gaps between the middles are 20, and the outer ones are 10 from the ends of a plate 80 long.
 * At 110, the margins of 10 stay and the three gaps share the 30 that are added, so each becomes
 * 30 and `p` goes to -45.
 */
const studs: WrittenSketch = {
  points: { p: [-30, 0], q: [-10, 0], r: [10, 0], s: [30, 0] },
  curves: { one: circle("p", 5), two: circle("q", 5), three: circle("r", 5), four: circle("s", 5) },
};

/**
 * Just one side of the square has a size, `q r`. When the plate around it gets higher, the
 * opposite pair `p s` has to stay 60 apart as well, or the screws would no longer be level. The
 * row names no screw among what moves, so all four are expected where they are drawn.
 */
const screws: WrittenSketch = {
  points: { p: [-30, -30], q: [30, -30], r: [30, 30], s: [-30, 30] },
  curves: { one: circle("p", 2), two: circle("q", 2), three: circle("r", 2), four: circle("s", 2) },
  dimensions: { apart: "distance q r = 60" },
};

/**
 * In a strip 80 long, both holes are 15 from the ends. Once they are 65 apart they are at -32.5
 * and 32.5, and the strip, which has no size of its own, grows to 95 so that the margins are 15
 * again.
 */
const pair: WrittenSketch = {
  points: { p: [-25, 0], q: [25, 0] },
  curves: { one: circle("p", 4), two: circle("q", 4) },
};

/**
 * The hole is at a third of the width and a third of the height. When the base shrinks to 30 and
 * the height stays at 60, a hole left at (20, 20) would be right on the slanting side, as 20 / 30
 * + 20 / 60 = 1. At (10, 20) the sum is 2 / 3 again, as it was before.
 */
const gusset = together(outline({ a: [0, 0], b: [60, 0], c: [0, 60] }), {
  points: { m: [20, 20] },
  curves: { hole: circle("m", 5) },
  constraints: ["coincident a origin"],
  dimensions: { high: "distance ca = 60" },
});

/** With a hole in both ends and one at the elbow. */
const bellCrank = together(
  outline({ a: [-10, -10], b: [60, -10], c: [60, 10], d: [10, 10], e: [10, 50], f: [-10, 50] }),
  {
    points: { p: [0, 0], q: [50, 0], r: [0, 40] },
    curves: { elbow: circle("p", 5), right: circle("q", 3), top: circle("r", 3) },
    constraints: ["coincident p origin"],
  },
);

/**
 * The slanting side `de` lies on x + y = 56, so it leans by 45°. The hole at 35 is (56 - 35) / √2
 * = 14.8 away from it. Nothing ties the hole to the nose, `c`, `d` and `e`, except that it lies
 * near it. The arm has no length given either, so it is free to grow.
 */
const pawl: WrittenSketch = {
  points: { a: [0, -8], b: [45, -8], c: [60, -20], d: [64, -8], e: [48, 8], f: [0, 8], l: [0, 0], p: [35, 0] },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    de: line("d", "e"),
    ef: line("e", "f"),
    fa: arc("l", "f", "a"),
    bore: circle("l", 4),
    hole: circle("p", 2),
  },
  constraints: ["coincident l origin", "horizontal ab", "horizontal ef", "tangent ab fa", "tangent ef fa"],
};

/** Slanting, with a hole midway between its sides. */
const slantingArm: WrittenSketch = {
  points: { a: [0, 0], b: [60, 45], c: [51, 57], d: [-9, 12], p: [43.5, 42] },
  curves: { ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d"), da: line("d", "a"), hole: circle("p", 3) },
  constraints: ["coincident a origin", "parallel ab cd", "perpendicular ab bc", "perpendicular ab da"],
};

/** A level arm and a rising one. */
const cranked: WrittenSketch = {
  points: {
    a: [-50, -10],
    b: [5, -10],
    c: [45, 20],
    m: [37.5, 30],
    d: [30, 40],
    e: [-10, 10],
    f: [-50, 10],
    n: [-50, 0],
    p: [0, 0],
  },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: arc("m", "c", "d"),
    de: line("d", "e"),
    ef: line("e", "f"),
    fa: arc("n", "f", "a"),
    left: circle("n", 4),
    elbow: circle("p", 4),
    right: circle("m", 4),
  },
  constraints: [
    "coincident p origin",
    "horizontal ab",
    "horizontal ef",
    ...["ab fa", "ef fa", "bc cd", "de cd"].map((joint) => `tangent ${joint}`),
  ],
};

/** A large hole between two upright slits. */
const jig: WrittenSketch = {
  points: { m: [0, 0], p: [-55, -15], q: [-55, 15], r: [55, -15], s: [55, 15] },
  curves: { bore: circle("m", 25), pq: line("p", "q"), rs: line("r", "s") },
  constraints: ["vertical pq", "vertical rs"],
};

/** Four of them about a point off the middle. */
const buttons: WrittenSketch = {
  points: { p: [50, 0], q: [40, 10], r: [30, 0], s: [40, -10] },
  curves: { one: circle("p", 3.5), two: circle("q", 3.5), three: circle("r", 3.5), four: circle("s", 3.5) },
};

/** Between two screw holes at a given distance. */
const opening = together(rectangle("efgh", [-25, -15], [25, 15]), {
  points: { p: [-45, 0], q: [45, 0] },
  curves: { one: circle("p", 3), two: circle("q", 3) },
  dimensions: { apart: "distance p q = 90" },
});

/** A window between four screws. */
const hatch = together(rectangle("efgh", [-25, -20], [25, 20]), {
  points: { p: [-50, -30], q: [50, -30], r: [50, 30], s: [-50, 30] },
  curves: { one: circle("p", 3), two: circle("q", 3), three: circle("r", 3), four: circle("s", 3) },
});

/**
 * Halving the length leaves too little room to keep the gaps in their old proportion of 16 at the
 * ends to 30 between the rims. The holes take up 8 + 12 + 8 of the 60, and the other 32 are shared
 * evenly by four gaps of 8. So `p` goes to 8 + 4 = 12, and `q` stays in the middle at 30.
 */
const link = together(rectangle("abcd", [0, 0], [120, 30]), {
  points: { p: [20, 15], q: [60, 15], r: [100, 15] },
  curves: { one: circle("p", 4), two: circle("q", 6), three: circle("r", 4) },
  constraints: ["coincident a origin"],
});

/** Two in a tray, whose walls they leave thin. */
const pockets = (half: number) =>
  together(rectangle("pqrs", [-65, -half], [-15, half]), rectangle("tuvw", [15, -half], [65, half]));

/**
 * The middles are 22 apart, while the gaps between the rims are 17, 15 and 13, so this tells the
 * two ways of even spacing apart. When the plate grows from 100 to 130, the middles become 29.5
 * apart, and `p` stays 6 from the left end. The room on the right, where the row stops short,
 * grows from 28 to 35.5.
 */
const drills: WrittenSketch = {
  points: { p: [-44, 0], q: [-22, 0], r: [0, 0], s: [22, 0] },
  curves: { one: circle("p", 2), two: circle("q", 3), three: circle("r", 4), four: circle("s", 5) },
};

/**
 * The holes are drawn 60 apart, but `p q` is given as 50, so the sketch doesn't fit its own sizes
 * yet. Its row sets `ab` to the 80 that it already has, which leaves the nearer holes as the one
 * change. The pair `s r` has no size and must follow, or the rectangle would become a trapezium.
 * The dimensions of `screws` are replaced as a whole, so `q r` is given again here.
 */
const mount: WrittenSketch = { ...screws, dimensions: { apart: "distance p q = 50", above: "distance q r = 60" } };

/** A triangle, and one by offset in it. */
const hanger = together(
  outline({ a: [-40, 0], b: [40, 0], c: [0, 30] }),
  offsetOutline({ d: [-25, 5], e: [25, 5], f: [0, 23.75] }),
  { dimensions: { high: "distance c ab = 30" } },
);

/** A row of holes that fills its plate. */
const sorter: WrittenSketch = {
  points: { p: [-64, 0], q: [-37, 0], r: [-10, 0], s: [25, 0], t: [60, 0] },
  curves: {
    one: circle("p", 8),
    two: circle("q", 9.5),
    three: circle("r", 10.5),
    four: circle("s", 11.5),
    five: circle("t", 13),
  },
  dimensions: { apart: "distance p t = 124" },
};

/** A disc with a seat that is open at the top, and a screw hole on either side. */
const cup: WrittenSketch = {
  points: { m: [0, 0], a: [-24, 32], b: [-24, 0], n: [0, 0], c: [24, 0], d: [24, 32], p: [-30, -10], q: [30, -10] },
  curves: {
    rim: arc("m", "a", "d"),
    ab: line("a", "b"),
    seat: arc("n", "b", "c"),
    cd: line("c", "d"),
    left: circle("p", 2),
    right: circle("q", 2),
  },
  constraints: ["coincident m origin", "vertical ab", "vertical cd", "tangent ab seat", "tangent cd seat"],
  dimensions: { wide: "radius seat = 24" },
};

/**
 * The three holes are 30 from the middle, as 24² + 18² = 30², but not at equal angles. When the
 * rim goes from 40 to 60, their places are multiplied by 1.5: (24, -18) becomes (36, -27), which
 * keeps the angles. The opening has a middle `n` of its own, which no constraint written here
 * joins to `m`, and it has to stay there too.
 */
const ring: WrittenSketch = {
  points: { m: [0, 0], n: [0, 0], p: [0, 30], q: [24, -18], r: [-24, -18] },
  curves: {
    rim: circle("m", 40),
    opening: circle("n", 20),
    one: circle("p", 3),
    two: circle("q", 3),
    three: circle("r", 3),
  },
  constraints: ["coincident m origin"],
};

/** Each begins to the left of where the one before it ends. */
const slitsAt = (...lefts: readonly number[]): WrittenSketch =>
  together(
    ...lefts.map((x, i) =>
      outline({ [`a${i}`]: [x, -20], [`b${i}`]: [x + 8, -20], [`c${i}`]: [x + 22, 20], [`d${i}`]: [x + 14, 20] }),
    ),
  );

/** Two compartments above each other, with walls of 5 mm. */
const tray = together(rectangle("pqrs", [-45, -40], [45, -5]), rectangle("tuvw", [-45, 0], [45, 40]), {
  dimensions: { wide: "distance ab = 100", high: "distance bc = 90" },
});

/** A slit that begins in a hole. */
const keyhole = together(rectangle("pqrs", [-22, -10], [-18, 6]), {
  points: { m: [-20, 10] },
  curves: { hole: circle("m", 5) },
});

/** Holes along both arms of an angle, one of which stands where these meet. */
const brace = together(
  outline({ a: [-65, -65], b: [65, -65], c: [65, -45], d: [-45, -45], e: [-45, 65], f: [-65, 65] }),
  {
    points: { p: [-55, -55], q: [0, -55], r: [55, -55], s: [-55, 0], t: [-55, 55] },
    curves: {
      one: circle("p", 2.5),
      two: circle("q", 2.5),
      three: circle("r", 2.5),
      four: circle("s", 2.5),
      five: circle("t", 2.5),
    },
    dimensions: { long: "distance ab = 130", high: "distance fa = 130", wide: "distance ef = 20" },
  },
);

/**
 * From hole to hole it goes 18 to the right and 16 up. A plate that gets 40 higher keeps the
 * margins of 10 below and 18 above, so the two steps share the 40 and become 36 high. The steps to
 * the side stay at 18, so the row is steeper but still straight.
 */
const steps: WrittenSketch = {
  points: { p: [-30, -20], q: [-12, -4], r: [6, 12] },
  curves: { one: circle("p", 4), two: circle("q", 4), three: circle("r", 4) },
};

/** A plate with a slot that is open at the top, and two screw holes below it. */
const holder: WrittenSketch = {
  points: {
    a: [25, 0],
    b: [-25, 0],
    m: [0, 0],
    c: [-25, 65],
    d: [-45, 65],
    e: [-45, -35],
    f: [45, -35],
    g: [45, 65],
    h: [25, 65],
    p: [-30, -20],
    q: [30, -20],
  },
  curves: {
    slot: arc("m", "b", "a"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    de: line("d", "e"),
    ef: line("e", "f"),
    fg: line("f", "g"),
    gh: line("g", "h"),
    ha: line("h", "a"),
    left: circle("p", 2.5),
    right: circle("q", 2.5),
  },
  constraints: ["bc", "de", "fg", "ha"]
    .map((side) => `vertical ${side}`)
    .concat("horizontal cd", "horizontal ef", "horizontal gh", "tangent slot bc", "tangent slot ha"),
};

/** A plate with a slanting side, and holes along the other two. */
const corner = together(outline({ a: [-60, -60], b: [60, -60], c: [60, -40], d: [-40, 60], e: [-60, 60] }), {
  points: { p: [-25, -25], q: [27, -25], r: [-25, 27] },
  curves: { one: circle("p", 2.5), two: circle("q", 2.5), three: circle("r", 2.5) },
  dimensions: { high: "distance p r = 52" },
});

/**
 * A channel that is open at the top, with walls and a floor 5 thick. When `ha` goes from 42 to 60,
 * each point moves 9 away from the middle, up or down by the sign of its height. The floor moves
 * as a whole, from -21 and -16 to -30 and -25, and so stays 5 thick.
 */
const duct: Readonly<Record<string, Vec2>> = {
  a: [-46, -21],
  b: [46, -21],
  c: [46, 21],
  d: [41, 21],
  e: [41, -16],
  f: [-41, -16],
  g: [-41, 21],
  h: [-46, 21],
};
/**
 * The same shape upside down, which fits over the channel with 4 to spare at the sides and above,
 * and reaches 11 down past its top. Its letters go on from those of `duct`, so that both can be
 * put into one sketch. As all its points are above zero, the row for the width moves them by the
 * sign of x, and the one for the height adds 9 to each.
 */
const lid: Readonly<Record<string, Vec2>> = {
  i: [-55, 30],
  j: [55, 30],
  k: [55, 10],
  l: [50, 10],
  m: [50, 25],
  n: [-50, 25],
  o: [-50, 10],
  p: [-55, 10],
};
/**
 * No constraint is written between the two, so just their nearness can make one follow the other.
 * That is tried both ways: the lid goes up by 9 with higher walls, and the box gets 20 wider with
 * a lid that goes from 110 to 130.
 */
const boxWithLid = together(outline(duct), outline(lid));

/**
 * The outline of the text is 4 wide and 1 high, so at a height of 8 it covers 32 by 8, from (24,
 * 16) to (56, 24), right in the middle of the tag. Its anchor is the lower left corner. In a tag
 * 10 high, the middle is at 5, so the anchor has to go down to 5 - 4 = 1, with 1 left above and
 * below.
 */
const nameTag = together(rectangle("abcd", [0, 0], [80, 40]), {
  points: { p: [24, 16] },
  curves: {
    name: { kind: "text", anchor: "p", text: "I", font: "inter", outline: "M0 0L4 0L4 1L0 1Z", height: 8, angle: 0 },
  },
  constraints: ["coincident a origin"],
});

/** A pocket whose corners lie on a helper circle about its hole. */
const pocket = together(outline({ e: [30, 20], f: [20, 30], g: [10, 20], h: [20, 10] }), {
  points: { m: [20, 20] },
  curves: { rim: { ...circle("m", 10), construction: true }, hole: circle("m", 3) },
  constraints: [..."efgh"].map((end) => `pointOnObject ${end} rim`),
});

test.each<[what: string, WrittenSketch, size: string, Record<string, Vec2>]>([
  [
    "an opening under a round top gets lower with it",
    door,
    "distance cd = 36",
    { b: [-30, -6], c: [30, -6], f: [-20, 4], g: [20, 4] },
  ],
  [
    "a slot that isn't quite in the middle stays so in a plate that grows to both sides",
    plate(60, 30, slot),
    "distance ab = 80",
    {
      ...rectangle("abcd", [-40, -15], [40, 15]).points,
      ...slotBetween(-6.824, 13.176, "lrpqst").points,
    },
  ],
  [
    "a row of studs spreads evenly over a plate that gets longer",
    plate(80, 20, studs),
    "distance ab = 110",
    { a: [-55, -10], b: [55, -10], c: [55, 10], d: [-55, 10], p: [-45, 0], q: [-15, 0], r: [15, 0], s: [45, 0] },
  ],
  [
    "buttons stay together in a plate that gets higher",
    plate(140, 60, buttons),
    "distance bc = 80",
    { ...plate(140, 80, buttons).points },
  ],
  [
    "a window between screws stays as wide in a wider plate",
    plate(130, 90, opening),
    "distance ab = 180",
    { ...plate(180, 90, opening).points },
  ],
  [
    "a window keeps its size in a narrower plate while there is room",
    plate(120, 80, hatch),
    "distance ab = 90",
    { a: [-45, -40], b: [45, -40], c: [45, 40], d: [-45, 40], p: [-35, -30], q: [35, -30], r: [35, 30], s: [-35, 30] },
  ],
  [
    "holes share what room is left between the ends of a link and its middle",
    link,
    "distance ab = 60",
    { b: [60, 0], c: [60, 30], p: [12, 15], q: [30, 15], r: [48, 15] },
  ],
  [
    "pockets get lower with their tray, whose walls stay",
    plate(140, 90, pockets(40)),
    "distance bc = 65",
    { ...plate(140, 65, pockets(27.5)).points },
  ],
  [
    "a slot that nearly fills a plate keeps its length when that gets longer",
    plate(32, 20, evenSlot),
    "distance ab = 60",
    { a: [-30, -10], b: [30, -10], c: [30, 10], d: [-30, 10] },
  ],
  [
    "a slot gets wider about its middle",
    plate(60, 40, { ...slot, dimensions: {} }),
    "radius tp = 5",
    { l: [-8.235, 0], p: [-8.235, -5], q: [11.765, -5], r: [11.765, 0], s: [11.765, 5], t: [-8.235, 5] },
  ],
  [
    "a row of holes of several sizes stays evenly spaced",
    plate(100, 30, drills),
    "distance ab = 130",
    { a: [-65, -15], b: [65, -15], c: [65, 15], d: [-65, 15], p: [-59, 0], q: [-29.5, 0], r: [0, 0], s: [29.5, 0] },
  ],
  [
    "three wells stay evenly spaced when two of them go apart",
    plate(200, 80, together(wells("pqr", 0, 10), { constraints: ["coincident q origin"] })),
    "distance p q = 56",
    { p: [-56, 0], r: [56, 0] },
  ],
  [
    "three slots stay evenly spaced, and as far from the ends of their plate, when that gets longer",
    plate(
      120,
      30,
      together(
        slotBetween(-50, -26, "lrpqst"),
        together(slotBetween(-12, 12, "mnuvwx"), slotBetween(26, 50, "efghij")),
      ),
    ),
    "distance ab = 160",
    {
      a: [-80, -15],
      b: [80, -15],
      c: [80, 15],
      d: [-80, 15],
      ...slotBetween(-70, -46, "lrpqst").points,
      ...slotBetween(46, 70, "efghij").points,
    },
  ],
  [
    "five screw holes stay evenly spaced when two of them go apart",
    plate(160, 40, fiveScrews),
    "distance p q = 25",
    { p: [-50, 0], q: [-25, 0], s: [25, 0], t: [50, 0] },
  ],
  [
    "two rows of wells stay level when two of them come nearer",
    plate(
      150,
      100,
      together(wells("pqr", -23, 18), wells("stu", 23, 18), { dimensions: { height: "distance bc = 100" } }),
    ),
    "distance p s = 42",
    { p: [-50, -21], q: [0, -21], r: [50, -21], s: [-50, 21], t: [0, 21], u: [50, 21] },
  ],
  [
    "four screw holes stay a rectangle when two of them come nearer",
    plate(80, 80, mount),
    "distance ab = 80",
    { p: [-25, -30], q: [25, -30], r: [25, 30], s: [-25, 30] },
  ],
  [
    "screw holes stay level where two of them have a distance",
    plate(80, 80, screws),
    "distance bc = 100",
    { a: [-40, -50], b: [40, -50], c: [40, 50], d: [-40, 50] },
  ],
  [
    "two holes that go apart take the ends of their strip along",
    plate(80, 30, pair),
    "distance p q = 65",
    { a: [-47.5, -15], b: [47.5, -15], c: [47.5, 15], d: [-47.5, 15], p: [-32.5, 0], q: [32.5, 0] },
  ],
  [
    "slits go along with the sides that they are at, past a round hole",
    plate(140, 80, jig),
    "distance ab = 170",
    { a: [-85, -40], b: [85, -40], c: [85, 40], d: [-85, 40], p: [-70, -15], q: [-70, 15], r: [70, -15], s: [70, 15] },
  ],
  ["a hole stays well under a slanting side", gusset, "distance ab = 30", { b: [30, 0], m: [10, 20] }],
  [
    "the window of a triangle stays as far from all of its sides",
    hanger,
    "distance ab = 144",
    { a: [-72, 0], b: [72, 0], d: [-47, 5], e: [47, 5], f: [0, 24.583] },
  ],
  [
    "a slot about the origin gets longer to both sides",
    { ...evenSlot, curves: { ...slot.curves, lr: { ...line("l", "r"), construction: true } } },
    "distance lr = 40",
    { l: [-20, 0], r: [20, 0], p: [-20, -3], q: [20, -3], s: [20, 3], t: [-20, 3] },
  ],
  [
    "a row of holes stays together in a plate that it filled",
    plate(150, 40, sorter),
    "distance ab = 230",
    {
      ...rectangle("abcd", [-115, -20], [115, 20]).points,
      p: [-56, 0],
      q: [-29, 0],
      r: [-2, 0],
      s: [33, 0],
      t: [68, 0],
    },
  ],
  [
    "screw holes go out with the rim of an open disc",
    cup,
    "radius rim = 51",
    { a: [-24, 45], d: [24, 45], p: [-38.25, -12.75], q: [38.25, -12.75] },
  ],
  ["holes about an opening stay a ring", ring, "radius rim = 60", { p: [0, 45], q: [36, -27], r: [-36, -27] }],
  [
    "leaning slits stay evenly spaced in a plate that gets wider",
    plate(80, 60, slitsAt(-30, -10, 10)),
    "distance ab = 98",
    { a: [-49, -30], b: [49, -30], c: [49, 30], d: [-49, 30], ...slitsAt(-29, -9, 11).points },
  ],
  [
    "a holder gets narrower with its slot, and the screw holes below stay in it",
    holder,
    "radius slot = 6",
    {
      a: [6, 0],
      b: [-6, 0],
      c: [-6, 65],
      d: [-26, 65],
      e: [-26, -35],
      f: [26, -35],
      g: [26, 65],
      h: [6, 65],
      p: [-11, -10.5],
      q: [11, -10.5],
    },
  ],
  [
    "the bar above a compartment that gets lower stays as thick",
    plate(100, 90, tray),
    "distance qr = 32",
    { r: [45, -8], s: [-45, -8], t: [-45, -3], u: [45, -3] },
  ],
  [
    "a keyhole stays whole, and as near to the top of a plate that gets higher",
    plate(80, 40, keyhole),
    "distance bc = 70",
    {
      a: [-40, -35],
      b: [40, -35],
      c: [40, 35],
      d: [-40, 35],
      p: [-22, 5],
      q: [-18, 5],
      r: [-18, 21],
      s: [-22, 21],
      m: [-20, 25],
    },
  ],
  [
    "wheels that stick out below a car go along with its ends",
    plate(80, 40, { points: { p: [-25, -20], q: [28, -20] }, curves: { rear: circle("p", 8), front: circle("q", 8) } }),
    "distance ab = 120",
    { a: [-60, -20], b: [60, -20], c: [60, 20], d: [-60, 20], p: [-45, -20], q: [48, -20] },
  ],
  [
    "an eye that sits on the top of a hanger sinks with it",
    plate(80, 40, { points: { m: [10, 23] }, curves: { eye: circle("m", 5) } }),
    "distance bc = 20",
    { a: [-40, -10], b: [40, -10], c: [40, 10], d: [-40, 10], m: [10, 13] },
  ],
  [
    "holes along an arm that gets wider stay level with the one where it meets the other arm",
    brace,
    "distance bc = 30",
    { c: [65, -35], d: [-45, -35], p: [-55, -50], q: [0, -50], r: [55, -50], t: [-55, 50] },
  ],
  [
    "a slanting row of holes stays one, and spreads evenly",
    plate(90, 60, steps),
    "distance bc = 100",
    { a: [-45, -50], b: [45, -50], c: [45, 50], d: [-45, 50], p: [-30, -40], q: [-12, -4], r: [6, 32] },
  ],
  [
    "holes stay level with each other when they go apart where a slanting side is near",
    corner,
    "distance p q = 80",
    { b: [83.824, -60], c: [83.824, -40], q: [55, -25] },
  ],
  [
    "the end of an arm goes along with its hole",
    bellCrank,
    "distance p q = 75",
    { b: [85, -10], c: [85, 10], q: [75, 0] },
  ],
  [
    "screws that go further apart take the sides of their plate along",
    plate(150, 120, fan),
    "distance p q = 120",
    { a: [-85, -60], b: [85, -60], c: [85, 60], d: [-85, 60], p: [-60, -50], q: [60, -50], r: [60, 50], s: [-60, 50] },
  ],
  [
    "four holes stay a square on a disc that gets larger, as two of them have a distance",
    {
      points: { m: [0, 0], p: [-10, -10], q: [10, -10], r: [10, 10], s: [-10, 10] },
      curves: {
        rim: circle("m", 20),
        ...Object.fromEntries(Array.from("pqrs", (each) => [each + each, circle(each, 2)])),
      },
      constraints: ["coincident m origin"],
      dimensions: { apart: "distance s p = 20" },
    },
    "radius rim = 27",
    {},
  ],
  [
    "a hole keeps off the bore of a round top that grows",
    {
      points: { m: [0, 0], a: [-30, 0], b: [-30, -80], c: [30, -80], d: [30, 0], p: [0, -20] },
      curves: {
        top: arc("m", "d", "a"),
        ab: line("a", "b"),
        bc: line("b", "c"),
        cd: line("c", "d"),
        bore: circle("m", 8),
        hole: circle("p", 5),
      },
      constraints: ["vertical ab", "horizontal bc", "vertical cd", "tangent ab top", "tangent cd top"],
    },
    "radius bore = 18",
    { p: [0, -24.75] },
  ],
  [
    "two screws side by side stay apart as their plate gets lower",
    plate(80, 40, { points: { p: [-30, -14], q: [-30, -4] }, curves: { one: circle("p", 2), two: circle("q", 2) } }),
    "distance bc = 22",
    { a: [-40, -11], b: [40, -11], c: [40, 11], d: [-40, 11], p: [-30, -5], q: [-30, 3.5] },
  ],
  ["one arm of a lever gets longer alone", cranked, "distance n p = 80", { a: [-80, -10], f: [-80, 10], n: [-80, 0] }],
  [
    "a lid goes up with the walls below it",
    boxWithLid,
    "distance ha = 60",
    Object.fromEntries([
      ...Object.entries(duct).map(([name, [x, y]]) => [name, [x, y + 9 * Math.sign(y)]]),
      ...Object.entries(lid).map(([name, [x, y]]) => [name, [x, y + 9]]),
    ]),
  ],
  [
    "a text stays in the middle of a name tag that gets as low as it is",
    nameTag,
    "distance bc = 10",
    { c: [80, 10], d: [0, 10], p: [24, 1] },
  ],
  [
    "a pocket about a hole stays in the middle of a plate that gets higher",
    together(rectangle("abcd", [0, 0], [40, 40]), pocket, { constraints: ["coincident a origin"] }),
    "distance bc = 60",
    { c: [40, 60], d: [0, 60], e: [30, 30], f: [20, 40], g: [10, 30], h: [20, 20], m: [20, 30] },
  ],
  [
    "one of two slots gets shorter alone",
    plate(100, 40, together(slotBetween(-30, -15, "lrpqst"), slotBetween(10, 25, "mnuvwx"))),
    "distance l r = 10",
    { r: [-20, 0], q: [-20, -3], s: [-20, 3] },
  ],
  [
    "holes in an oval go apart to both sides, level with each other",
    {
      points: { m: [0, 0], a: [50, 0], b: [0, 30], p: [-25, 10], q: [25, 10], r: [25, -10], s: [-25, -10] },
      curves: {
        rim: { kind: "ellipse", center: "m", major: "a", minor: "b" },
        ...Object.fromEntries(Array.from("pqrs", (hole) => [`at${hole}`, circle(hole, 3)])),
      },
      constraints: ["coincident m origin"],
    },
    "distance p q = 70",
    { p: [-34.999, 10], q: [35.001, 10], r: [35.001, -10], s: [-34.999, -10] },
  ],
  [
    "a window stays in the middle of a plate with slanting shoulders when that gets wider",
    together(
      outline({ a: [0, 0], b: [90, 0], c: [90, 20], d: [70, 40], e: [20, 40], f: [0, 20] }),
      rectangle("pqrs", [30, 10], [60, 25]),
      { constraints: ["coincident a origin"] },
    ),
    "distance ab = 130",
    { b: [130, 0], c: [130, 20], d: [110, 40], p: [50, 10], q: [80, 10], r: [80, 25], s: [50, 25] },
  ],
  [
    "the holes of a gauge spread out when it gets longer, rather than huddle in its middle",
    together(rectangle("abcd", [0, 0], [110, 50]), {
      points: { p: [15, 25], q: [35, 25], r: [55, 25], s: [80, 25] },
      curves: { three: circle("p", 2), four: circle("q", 3), five: circle("r", 4), six: circle("s", 6) },
      constraints: ["coincident a origin"],
    }),
    "distance ab = 160",
    { b: [160, 0], c: [160, 50], q: [47.5, 25], r: [80, 25], s: [120.625, 25] },
  ],
  [
    "the cabin of a car stays when its axles go apart, out from under the slants of that",
    together(
      outline({ a: [0, 0], b: [140, 0], c: [140, 25], d: [95, 25], e: [85, 45], f: [55, 45], g: [45, 25], h: [0, 25] }),
      {
        points: { p: [50, 10], q: [90, 10] },
        curves: { rear: circle("p", 2.5), front: circle("q", 2.5) },
        constraints: ["coincident a origin"],
        dimensions: { length: "distance ab = 140", height: "distance ab ef = 45", boot: "distance ha = 25" },
      },
    ),
    "distance p q = 90",
    { p: [25, 10], q: [115, 10] },
  ],
  [
    "a hole near a corner gets wider where it is",
    plate(90, 90, { points: { p: [-30, -30] }, curves: { hole: circle("p", 5) } }),
    "diameter hole = 25",
    {},
  ],
  [
    "a slot goes inwards as the hole does at the other end",
    plate(
      80,
      50,
      together(slotBetween(-30, -15, "lrpqst"), { points: { m: [28, 0] }, curves: { hole: circle("m", 2.5) } }),
    ),
    "distance bc m = 15",
    {
      m: [25, 0],
      l: [-27.789, 0],
      r: [-12.789, 0],
      p: [-27.789, -3],
      q: [-12.789, -3],
      s: [-12.789, 3],
      t: [-27.789, 3],
    },
  ],
  [
    "a hole near a corner goes inwards before it breaks through the edges",
    plate(90, 90, { points: { p: [-30, -30] }, curves: { hole: circle("p", 5) } }),
    "diameter hole = 50",
    { a: [-45, -45], c: [45, 45], p: [-17.5, -17.5] },
  ],
  [
    "a window keeps its thin rims, in height as well",
    together(rectangle("abcd", [0, 0], [80, 50]), rectangle("efgh", [10, 6], [74, 44]), {
      constraints: ["coincident a origin"],
    }),
    "distance bc = 70",
    { c: [80, 70], d: [0, 70], g: [74, 64], h: [10, 64] },
  ],
  [
    "bits of several sizes spread evenly over a tray that gets longer",
    together(rectangle("abcd", [0, 0], [90, 30]), {
      points: { p: [10, 15], q: [30, 15], r: [55, 15], s: [75, 15] },
      curves: { one: circle("p", 4), two: circle("q", 5), three: circle("r", 6), four: circle("s", 7) },
      constraints: ["coincident a origin"],
    }),
    "distance ab = 130",
    { b: [130, 0], c: [130, 30], q: [42.308, 15], r: [82.692, 15], s: [115, 15] },
  ],
  [
    "a notch stays on the rim of a disc that gets larger",
    together(rectangle("efgh", [-5, 20], [5, 30]), {
      points: { m: [0, 0] },
      curves: { rim: circle("m", 25) },
      constraints: ["coincident m origin"],
    }),
    "diameter rim = 70",
    { e: [-5, 30], f: [5, 30], g: [5, 40], h: [-5, 40] },
  ],
  [
    "a box gets wider with its lid",
    boxWithLid,
    "distance ij = 130",
    Object.fromEntries(Object.entries({ ...duct, ...lid }).map(([name, [x, y]]) => [name, [x + 10 * Math.sign(x), y]])),
  ],
  [
    "one compartment of a tray gets lower, and the others stay",
    compartments,
    "distance no = 50",
    { m: [65, 15], n: [160, 15], o: [160, 65], p: [65, 65] },
  ],
  [
    "a notch stays in the middle of a plate that gets wider, though its two upper sides still are in line with one corner",
    notched,
    "distance ab = 85",
    {
      b: [85, 0],
      c: [85, 60],
      e: [85, 54],
      f: [79, 60],
      m: [79, 54],
      g: [49.5, 60],
      h: [49.5, 40],
      i: [35.5, 40],
      j: [35.5, 60],
    },
  ],
])("%s", async (_what, drawn, size, moved) => {
  // The places that move replace the drawn ones by name, so the order of the two spreads matters.
  // As the whole record is compared, a row also fails when something that it doesn't mention gets
  // dragged along. Places that don't come out even are written to three decimals in the table.
  expect(await resizedPlaces(drawn, size)).toEqual({ ...drawn.points, ...moved });
});

// If the nose stayed, the hole at 50 would be just (56 - 50) / √2 = 4.2 from the slanting side,
// less than a third of what it was. How far the nose goes is left open, so this asks for a
// distance above 7 rather than for places.
test("the nose of a pawl goes along with a hole that would come near its slanting side", async () => {
  // The defaults stand in for points that are missing from the result, and make the checks fail: a
  // `p` at zero isn't [50, 0], and an `e` at zero gives a negative distance.
  const { e = [0, 0], p = [0, 0] } = await resizedPlaces(pawl, "distance l p = 50");
  // The bore is at the origin and the arm is level, so the whole new distance has to show in x.
  expect(p).toEqual([50, 0]);
  // The side leans by 45°.
  expect((e[0] + e[1] - p[0]) / Math.SQRT2).toBeGreaterThan(7);
});

// The arm runs along (4, 3) / 5, so neither x nor y alone tells how far the hole is from a side.
// It is drawn 15 wide with the hole 7.5 from `ab`, and nothing but its place says that it belongs
// in the middle.
test("a hole stays midway between the sides of a slanting arm that gets wider", async () => {
  const { p = [0, 0] } = await resizedPlaces(slantingArm, "distance bc = 25");
  // The distance from `ab`, as the dot product of `p` with (-3, 4) / 5, which is at right angles
  // to that side. This holds as long as `a` is at the origin and the arm keeps its slant. For the
  // drawn hole it gives (168 - 130.5) / 5 = 7.5.
  const fromSide = (4 * p[1] - 3 * p[0]) / 5;
  // Half of the new width of 25. By default, `toBeCloseTo` compares to two decimals, which leaves
  // room for the rounding of places along a slant.
  expect(fromSide).toBeCloseTo(12.5);
});

// The first place follows from four holes in a plate 150 wide: (150 - 3 * 36) / 2 = 21, and (150 -
// 3 * 40) / 2 = 15. Both spacings are wider than the 32 that the row is made with, so it has to
// grow to both sides.
test.each([
  [36, 21],
  [40, 15],
])(
  "a patterned row of holes that is spaced %s mm apart stays in the middle, and so does the hole above",
  async (spacing, first) => {
    // The first hole is where a row with a spacing of 32 is in the middle: (150 - 3 * 32) / 2 =
    // 27. The hole above is at 75, half of the width, and isn't part of the pattern, so it shows
    // whether the moving row pulls at its neighbours.
    const drawn = together(rectangle("abcd", [0, 0], [150, 30]), {
      points: { p: [27, 11], q: [75, 23] },
      curves: { hole: circle("p", 2.5), above: circle("q", 2.5) },
      constraints: ["coincident a origin"],
      dimensions: { width: "distance ab = 150" },
    });
    // The count includes the hole that is copied, so the row goes from 27 to 27 + 3 * 32 = 123.
    const direction = { direction: [1, 0], spacing: 32, count: 4, horizontal: true } as const;
    // If no pattern comes back, the empty sketch takes its place. It has no point `p` or `q`, so
    // the test then fails at the places instead of breaking off here.
    const row = linearSketchPattern(writtenSketch(drawn), ["hole"], direction)?.sketch ?? EMPTY_SKETCH;
    // The spacing is found by its value, as the pattern chooses the ids of its dimensions. This
    // works because the one other size written here is 150; a plate with a size of 32 would get
    // changed as well.
    const dimensions = row.dimensions.map((each) => (each.value === 32 ? { ...each, value: spacing } : each));
    // The new value is already in the dimensions, so this needs no size as text and calls the
    // solver itself, unlike the other tests.
    const { sketch } = await sketchSolver.solve({ sketch: { ...row, dimensions } });
    // Rounded to three decimals, since the solver comes near a place but needn't hit it to the
    // last digit, and `toEqual` takes no tolerance.
    const places = ["p", "q"].map((id) => pointOf(entityMap(sketch), id)?.map((value) => roundTo(value, 3)));
    // Just the first hole of the row is checked. With the spacing given, its place tells that of
    // the others. Its height of 11 has to stay, though the other hole is 12 above it.
    expect(places).toEqual([
      [first, 11],
      [75, 23],
    ]);
  },
);

// The round end has a radius of about 18, as 17² + 6² = 325, and becomes 6. Were the whole drop to
// shrink in that ratio, the tip would come down from 64 to about 23.
test("a drop with an eye near its tip keeps its height when its round end gets smaller", async () => {
  // No constraints and no dimensions are written, so the height of the tip is held by nothing but
  // the wish to change little. The arc runs from `a` below its middle to `b`, and both straight
  // sides start from its ends and meet at the tip, 8 above the eye.
  const drop: WrittenSketch = {
    points: { a: [-17, 8], b: [17, 8], m: [0, 2], tip: [0, 64], eye: [0, 56] },
    curves: { bow: arc("m", "a", "b"), right: line("b", "tip"), left: line("tip", "a"), hole: circle("eye", 2) },
  };
  const { tip } = await resizedPlaces(drop, "radius bow = 6");
  // A bound rather than a place: the tip may sink a little as the sides lean in, but not with the
  // size of the round end.
  expect(tip?.[1]).toBeGreaterThan(50);
});

// The slot is tied to the hole and not to the plate. Its top is at 30 + 6 = 36, while a plate 60
// high about the origin ends at 30, so it would stick out if it stayed as it is.
test("the slot of a keyhole, which ends on a round hole, stays within a hanger that gets shorter", async () => {
  // Its lower ends are on the rim of the hole: from (0, -25) to (6, -17) is 10, the radius. The
  // two constraints there hold the ends on the hole but let them slide along it, so the slot can
  // get shorter in more than one way.
  const slit: WrittenSketch = {
    points: { m: [0, -25], e: [6, -17], f: [6, 30], n: [0, 30], g: [-6, 30], h: [-6, -17] },
    curves: { hole: circle("m", 10), right: line("e", "f"), end: arc("n", "f", "g"), left: line("g", "h") },
    constraints: ["pointOnObject e hole", "pointOnObject h hole", "tangent right end", "tangent left end"],
  };
  const { c = [0, 0], f = [0, 0] } = await resizedPlaces(plate(30, 100, slit), "distance bc = 60");
  // `f` is where the right side goes over into the round end, and the top of that is one radius of
  // 6 further up. Missing points count as zero, and then 6 < 0 fails.
  expect(f[1] + 6).toBeLessThan(c[1]);
});

// The corner from `b` to `c` cuts off the lower right of the plate, so a window that just kept its
// distance to the other sides could come to lie across it.
test("a window stays behind the slanting corner of a plate that gets higher", async () => {
  // The sizes differ from what is drawn: `de` is 110 long but given as 75, and the window is 63
  // wide but given as 38. The solver has to bring the plate and the window to these as well as to
  // the new height, which moves the slanting side a long way.
  const stop = together(
    outline({ a: [0, 0], b: [90, 0], c: [110, 15], d: [110, 35], e: [0, 35] }),
    rectangle("fghi", [16, 16], [79, 24]),
    {
      constraints: ["coincident a origin"],
      dimensions: {
        top: "distance de = 75",
        end: "distance cd = 20",
        wide: "distance fg = 38",
        high: "distance gh = 8",
      },
    },
  );
  const { b = [0, 0], c = [0, 0], g = [0, 0] } = await resizedPlaces(stop, "distance ea = 60");
  // The sign tells on which side of the line from `b` to `c` the lower right corner of the window
  // is; to the left of it is inside the plate. As drawn it is 20 * 16 + 15 * 11 = 485. A corner on
  // the line gives zero, and so do missing points, which fails too.
  expect(cross2(sub2(c, b), sub2(g, b))).toBeGreaterThan(0);
});

/** With compartments of given sizes, whose walls are 10 mm thick. */
const tokenTray = together(
  rectangle("abcd", [0, 0], [110, 70]),
  rectangle("efgh", [10, 10], [50, 60]),
  rectangle("ijkl", [60, 10], [100, 30]),
  {
    constraints: ["coincident a origin"],
    dimensions: {
      width: "distance ab = 150",
      wide: "distance ef = 40",
      high: "distance fg = 50",
      wideToo: "distance ij = 40",
      low: "distance jk = 20",
    },
  },
);

// The tray is drawn 110 wide but given as 150, so its drawn places can't serve for comparison. It
// is solved once with its own sizes and once with the new height, and the two results are
// compared.
test("a higher tray leaves its compartments at its sides, and level with each other", async () => {
  // Without a size, `resizedPlaces` solves the sketch for the dimensions that it has. The two runs
  // don't depend on each other, so they may go side by side.
  const [{ e, i, j }, higher] = await Promise.all([
    resizedPlaces(tokenTray),
    resizedPlaces(tokenTray, "distance bc = 100"),
  ]);
  // The left side of the left compartment and the right side of the right one: these are next to
  // the outer walls, so a change in height mustn't shift them.
  expect([higher["e"]?.[0], higher["j"]?.[0]]).toEqual([e?.[0], j?.[0]]);
  // The floors of both compartments, though one is 50 high and the other 20. A missing point
  // becomes `NaN`, which is close to no number.
  expect(higher["e"]?.[1]).toBeCloseTo(higher["i"]?.[1] ?? Number.NaN, 3);
  // The same has to hold before the tray gets higher, or the check above would compare with a tray
  // that was already askew.
  expect(e?.[1]).toBe(i?.[1]);
});

// The new size is for the wall between the large compartment and the upper one on the right. The
// wall beside the lower one has no size, so nothing but the line that both are drawn in makes it
// follow.
test("compartments one above the other stay in line when the wall beside one gets thinner", async () => {
  // Drawn at 100 by 70 but given as 150 by 100, so it grows at the same time. The sizes fix the
  // left edge of the upper compartment through the chain from the left wall, but say nothing of
  // that of the lower one.
  const organiser = together(
    rectangle("abcd", [0, 0], [100, 70]),
    rectangle("efgh", [5, 5], [45, 65]),
    rectangle("ijkl", [50, 5], [95, 30]),
    rectangle("mnop", [50, 35], [95, 65]),
    {
      constraints: ["coincident a origin"],
      dimensions: {
        width: "distance ab = 150",
        height: "distance bc = 100",
        wide: "distance ef = 60",
        low: "distance jk = 40",
        left: "distance da he = 5",
        right: "distance no bc = 5",
        between: "distance kl mn = 5",
      },
    },
  );
  const { i, m } = await resizedPlaces(organiser, "distance fg pm = 3");
  // Adding up from the left gives 5 + 60 + 3 = 68 for the upper compartment, `m`. The lower one,
  // `i`, would still be valid with another wall, and has to be at 68 too.
  expect([i?.[0], m?.[0]]).toEqual([68, 68]);
});

// The row of hooks was even, 30 apart on both sides, and is no longer so. What is under the ridge
// should go by the gable and not by the middle of the row.
test("what is below the ridge of a gable stays there when one of the hooks below it goes further out", async () => {
  // The ridge, the eye, the window and the middle hook are all drawn at 45, half of the width of
  // 90, but no constraint written here says so. The width is given as 140, so all of them have to
  // move in any case.
  const keyRack = together(
    outline({ a: [0, 0], b: [90, 0], c: [90, 40], d: [45, 70], e: [0, 40] }),
    rectangle("fghi", [30, 20], [60, 35]),
    {
      points: { eye: [45, 50], left: [15, 10], middle: [45, 10], right: [75, 10] },
      curves: { round: circle("eye", 4), one: circle("left", 3), two: circle("middle", 3), three: circle("right", 3) },
      constraints: ["coincident a origin"],
      dimensions: {
        width: "distance ab = 140",
        height: "distance ea = 40",
        wide: "distance fg = 30",
        high: "distance gh = 15",
        right: "distance middle right = 30",
      },
    },
  );
  const { d, eye, f } = await resizedPlaces(keyRack, "distance left middle = 45");
  // Half of 140 is 70, for both the ridge and the eye. The window is 30 wide, so its left corner
  // `f` is at 70 - 15 = 55. The middle hook isn't checked.
  expect([d?.[0], eye?.[0], f?.[0]]).toEqual([70, 70, 55]);
});
