/*
 * Shrinks or stretches shapes with a narrow or thin spot and checks that the spot is neither used
 * up nor left behind. Each case solves a drawn sketch with one new size. Some compare exact
 * places, while others only set a lower limit, where several changes share the difference and no
 * single result is the right one.
 */
import { expect, test } from "vitest";

import { outline } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { arc, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** Along the axis, a grip that gets narrower up to its neck, and a bowl of two arcs. */
const spoon: WrittenSketch = {
  points: {
    a: [-10, 0],
    b: [10, 0],
    c: [5, 55],
    d: [20, 95],
    e: [-20, 95],
    f: [-5, 55],
    right: [-37.727, 93.835],
    left: [37.727, 93.835],
    low: [0, -20],
    high: [0, 120],
  },
  curves: {
    axis: { ...line("low", "high"), construction: true },
    end: line("a", "b"),
    grip: line("b", "c"),
    bowl: { kind: "arc", center: "right", start: "c", end: "d" },
    top: line("d", "e"),
    otherBowl: { kind: "arc", center: "left", start: "e", end: "f" },
    otherGrip: line("f", "a"),
  },
  constraints: [
    "vertical axis",
    "horizontal end",
    "horizontal top",
    "symmetric a b axis",
    "symmetric c f axis",
    "symmetric d e axis",
    "symmetric left right axis",
  ],
  dimensions: { length: "distance end top = 95" },
};

test("a spoon's neck is left when its grip gets narrower or longer", async () => {
  const narrower = await resizedPlaces(spoon, "distance end = 12");
  const longer = await resizedPlaces({ ...spoon, dimensions: { end: "distance end = 20" } }, "distance end top = 130");
  // With its slant kept, the grip would bring c from 5 to 1 when b goes from 10 to 6, and to about
  // 1.8 if it took all of the 35 mm of extra length. Taking the smaller of both results holds both
  // cases to the limit, and a missing point counts as 0 and fails.
  expect(Math.min(narrower["c"]?.[0] ?? 0, longer["c"]?.[0] ?? 0)).toBeGreaterThan(3);
});

test("the waist of a winder keeps half of its height when that gets lower", async () => {
  const winder = outline({
    a: [-40, 0],
    b: [40, 0],
    c: [40, 10],
    d: [20, 30],
    e: [20, 50],
    f: [40, 70],
    g: [40, 80],
    h: [-40, 80],
    i: [-40, 70],
    j: [-20, 50],
    k: [-20, 30],
    l: [-40, 10],
  });
  const places = await resizedPlaces(winder, "distance ab gh = 56");
  // The height loses 24 of its 80, more than the 20 between d and e, so the waist would be gone if
  // it had to give all of that.
  expect((places["e"]?.[1] ?? 0) - (places["d"]?.[1] ?? 0)).toBeGreaterThanOrEqual(10);
});

const rib: WrittenSketch = {
  points: { corner: [0, 0], foot: [80, 0], head: [0, 60], low: [62, 0], high: [0, 50] },
  curves: { floor: line("corner", "foot"), wall: line("corner", "head"), rib: line("low", "high") },
  constraints: [
    "coincident corner origin",
    "horizontal floor",
    "vertical wall",
    "pointOnObject low floor",
    "pointOnObject high wall",
  ],
};
/**
 * These hold the plates that a case leaves as they are. A case that resizes a plate passes only
 * the other one's size, or the same plate would have two dimensions that contradict each other.
 */
const [length, height] = ["distance floor = 80", "distance wall = 60"];

// The ends of the rib are drawn at 62 on the floor and 50 on the wall, beyond a floor of 50 and a
// wall of 40, so they have to move inward. The last case holds both plates and lengthens the rib
// from about 80 to 92. The lower limit of half the plate keeps the rib from collapsing into the
// corner.
test.each([
  ["floor gets shorter", { height }, "distance floor = 50", "low", 0, 50],
  ["wall gets lower", { length }, "distance wall = 40", "high", 1, 40],
  ["rib gets longer", { length, height }, "distance rib = 92", "low", 0, 80],
] as const)(
  "a rib stays on the plates between which it stands when the %s",
  async (_, dimensions, size, end, axis, most) => {
    const places = await resizedPlaces({ ...rib, dimensions }, size);
    expect(places[end]?.[axis]).toBeLessThan(most);
    expect(places[end]?.[axis]).toBeGreaterThan(most / 2);
  },
);

test("the groove of a pulley comes nearer to the bore rather than take its lips when it gets lower", async () => {
  const pulley = outline({ a: [5, 0], b: [5, 20], c: [30, 20], d: [30, 15], e: [20, 10], f: [30, 5], g: [30, 0] });
  const { c = [0, 0], d = [0, 0] } = await resizedPlaces(
    { ...pulley, dimensions: { width: "distance bc = 25" } },
    "distance ab = 10",
  );
  // The groove is drawn 10 high, as much as the whole pulley has afterwards, so keeping it would
  // leave nothing for the lips. In proportion they would go from 5 to 2.5.
  expect(c[1] - d[1]).toBeGreaterThan(2);
});

test("the feet of a tube clamp go along with a narrower seat", async () => {
  const clamp: WrittenSketch = {
    points: {
      a: [-40, 0],
      b: [-25, 0],
      c: [25, 0],
      d: [40, 0],
      e: [40, 5],
      f: [30, 5],
      g: [-30, 5],
      h: [-40, 5],
      m: [0, -0.5],
      n: [0, -1.2],
    },
    curves: {
      ab: line("a", "b"),
      seat: arc("m", "c", "b"),
      cd: line("c", "d"),
      de: line("d", "e"),
      ef: line("e", "f"),
      back: arc("n", "f", "g"),
      gh: line("g", "h"),
      ha: line("h", "a"),
    },
    constraints: ["horizontal ab", "horizontal cd", "vertical de", "horizontal ef", "horizontal gh", "vertical ha"],
  };
  const { a = [0, 0], b = [0, 0] } = await resizedPlaces(clamp, "radius seat = 10");
  // The seat's end b comes in from -25 to about -10. If a stayed at -40, the foot would grow to
  // about 30 instead of keeping its 15.
  expect(b[0] - a[0]).toBeCloseTo(15);
});

test("a clamp with rounded shoulders keeps the wall above its opening when it gets lower", async () => {
  const clamp: WrittenSketch = {
    points: {
      a: [-55, 0],
      b: [-25, 0],
      c: [-25, 33],
      d: [25, 33],
      e: [25, 0],
      f: [55, 0],
      g: [55, 5],
      h: [35, 5],
      i: [35, 33],
      j: [20, 48],
      k: [-20, 48],
      l: [-35, 33],
      m: [-35, 5],
      n: [-55, 5],
      right: [20, 33],
      left: [-20, 33],
    },
    curves: {
      ...Object.fromEntries(
        ["ab", "bc", "cd", "de", "ef", "fg", "gh", "hi", "jk", "lm", "mn", "na"].map((id) => [
          id,
          line(id.charAt(0), id.charAt(1)),
        ]),
      ),
      ij: arc("right", "i", "j"),
      kl: arc("left", "k", "l"),
    },
    constraints: [
      ...["ab", "cd", "ef", "gh", "jk", "mn"].map((id) => `horizontal ${id}`),
      ...["bc", "de", "fg", "hi", "lm", "na"].map((id) => `vertical ${id}`),
      ...["hi ij", "ij jk", "jk kl", "kl lm"].map((both) => `tangent ${both}`),
    ],
  };
  const { c, k } = await resizedPlaces(clamp, "distance ab jk = 33");
  // The top comes down by 15, from 48 to 33, and the opening's upper edge by as much, from 33 to
  // 18. The wall between them keeps its 15, and the legs take the whole change.
  expect([c?.[1], k?.[1]]).toEqual([18, 33]);
});
