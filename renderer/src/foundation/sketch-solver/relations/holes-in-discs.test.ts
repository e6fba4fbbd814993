/*
 * Resizes plates, discs and other shapes with holes or slots and checks where the holes end up.
 * One table covers pairs of holes in fixtures that have little in common but the point names left
 * and right. The later cases are about rings of holes, drawn by hand or made with
 * circularSketchPattern, which must neither fall apart nor turn. Fixtures are written sketches,
 * and the new size joins their dimensions before solving.
 */
import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { EMPTY_SKETCH, entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { circularSketchPattern } from "#foundation/sketch-edit/copy/circular-pattern.ts";
import { rectangle, together } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/**
 * Shared by fixtures whose holes have a radius of 3. Each of these has to define the points left
 * and right, which the table below also reads.
 */
const holes = { one: circle("left", 3), other: circle("right", 3) };

/**
 * Both holes are 10 from their nearest edges. The right one therefore follows the right edge, to
 * 54 - 10 = 44 or 120 - 10 = 110, while the left one stays beside the origin.
 */
const plate = together(rectangle("abcd", [0, 0], [90, 60]), {
  points: { left: [10, 10], right: [80, 50] },
  curves: holes,
  constraints: ["coincident a origin"],
});

const evenPlate = together(rectangle("abcd", [-30, -20], [30, 20]), {
  points: { left: [-20, 0], right: [20, 0] },
  curves: holes,
});

/** Its end is narrower than the rest, and the right hole sees the slant that leads there. */
const flange: WrittenSketch = {
  points: { m: [0, 0], left: [-30, 0], right: [0, 30] },
  curves: { rim: circle("m", 40), ...holes },
  constraints: ["coincident m origin"],
};

/**
 * The holes are held on the pitch circle but free to slide along it. They have to keep their angle
 * of 45 degrees, which at a radius of 25 gives 25 / sqrt(2) = 17.678 for both coordinates.
 */
const boltCircle = together(rectangle("abcd", [-45, -30], [45, 30]), {
  points: { m: [0, 0], left: [-15, -15], right: [15, 15], high: [-15, 15], low: [15, -15] },
  curves: {
    pitch: { ...circle("m", 15 * Math.SQRT2), construction: true },
    ...holes,
    third: circle("high", 3),
    fourth: circle("low", 3),
  },
  constraints: ["left", "right", "high", "low"]
    .map((hole) => `pointOnObject ${hole} pitch`)
    .concat("coincident m origin"),
});

/**
 * The holes are drawn halfway between the opening at 20 and the rim at 40. In proportion to a rim
 * of 30 they would be at 22.5 and, with their radius of 3, cut into the opening. The expected
 * 24.75 is close to the new halfway, 25.
 */
const ring: WrittenSketch = {
  ...flange,
  curves: { ...flange.curves, opening: circle("m", 20) },
  dimensions: { within: "diameter opening = 40" },
};

/**
 * The centres lie outside the rim, at 23 / 20 = 1.15 times its radius, and keep that share: 1.15 *
 * 25 = 28.75.
 */
const starKnob: WrittenSketch = {
  points: { m: [0, 0], left: [-23, 0], right: [23, 0] },
  curves: { rim: circle("m", 20), scallop: circle("left", 6), other: circle("right", 6) },
  constraints: ["coincident m origin"],
};

/**
 * The lug meets the boss at x = 24, as 24 and 7 give a radius of 25, and its hole is 8 further
 * out. On a boss of radius 37 they meet at sqrt(37 * 37 - 7 * 7) = 36.332, so the hole belongs at
 * 44.332.
 */
const lug: WrittenSketch = {
  points: { m: [0, 0], a: [24, -7], b: [40, -7], c: [40, 7], d: [24, 7], left: [0, 0], right: [32, 0] },
  curves: {
    boss: circle("m", 25),
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    one: circle("left", 8),
    other: circle("right", 3),
  },
  constraints: [
    "coincident m origin",
    "coincident left m",
    "pointOnObject a boss",
    "pointOnObject d boss",
    "horizontal ab",
    "vertical bc",
    "horizontal cd",
  ],
  dimensions: { reach: "distance ab = 16" },
};

/** Where a line touches two discs of 10 and 5 mm that are 75 mm apart, by their size. */
const touch = (x: number, radius: number, side: 1 | -1): Vec2 => [
  x + radius / 15,
  (side * radius * Math.sqrt(224)) / 15,
];

/**
 * The sides are drawn as true tangents, so nothing but the new size has to be solved. Both touch
 * points of a side lie in the same direction from their centres, which leans by (10 - 5) / 75 = 1
 * / 15 towards the tip: a is at about (0.667, 9.978) and b at (75.333, 4.989).
 */
const lever: WrittenSketch = {
  points: {
    m: [0, 0],
    n: [75, 0],
    a: touch(0, 10, 1),
    b: touch(75, 5, 1),
    c: touch(0, 10, -1),
    d: touch(75, 5, -1),
    left: [30, 0],
    right: [45, 0],
  },
  curves: {
    hub: circle("m", 10),
    tip: circle("n", 5),
    ab: line("a", "b"),
    cd: line("c", "d"),
    one: circle("left", 1),
    other: circle("right", 1),
  },
  constraints: ["a hub", "b tip", "c hub", "d tip"]
    .map((ends) => `pointOnObject ${ends}`)
    .concat("tangent ab hub", "tangent ab tip", "tangent cd hub", "tangent cd tip"),
  dimensions: { reach: "distance m n = 75" },
};

/** With a slot that runs round its middle. */
const dial: WrittenSketch = {
  points: { m: [0, 0], left: [0, 30], right: [30, 0], a: [33, 0], b: [0, 33], c: [0, 27], d: [27, 0] },
  curves: {
    rim: circle("m", 50),
    outer: arc("m", "a", "b"),
    inner: arc("m", "d", "c"),
    one: arc("left", "b", "c"),
    other: arc("right", "d", "a"),
  },
  constraints: ["coincident m origin"].concat(
    ["one outer", "one inner", "other outer", "other inner"].map((ends) => `tangent ${ends}`),
  ),
  dimensions: { wide: "radius other = 3" },
};

test.each<[what: string, WrittenSketch, size: string, left: Vec2, right: Vec2]>([
  ["a plate that gets narrower", plate, "distance ab = 54", [10, 10], [44, 50]],
  ["a plate that gets wider", plate, "distance ab = 120", [10, 10], [110, 50]],
  ["the middle of a plate that gets higher", evenPlate, "distance bc = 80", [-20, 0], [20, 0]],
  ["a flange that gets smaller", flange, "diameter rim = 56", [-21, 0], [0, 21]],
  ["a larger bolt circle", boltCircle, "radius pitch = 25", [-17.678, -17.678], [17.678, 17.678]],
  ["a ring that gets narrower", ring, "diameter rim = 60", [-24.75, 0], [0, 24.75]],
  ["the rim of a star knob that gets larger", starKnob, "diameter rim = 50", [-28.75, 0], [28.75, 0]],
  ["a lever whose hub gets larger", lever, "diameter hub = 28", [30, 0], [45, 0]],
  ["the lug of a boss that gets larger", lug, "diameter boss = 74", [0, 0], [44.332, 0]],
])("holes stay where they are in %s", async (_what, drawn, size, left, right) => {
  const { sketch: solved } = await sketchSolver.solve({
    sketch: writtenSketch({ ...drawn, dimensions: { ...drawn.dimensions, size } }),
  });
  // Solved places are hardly ever exact, and rounding them to three digits allows the comparison
  // with toEqual.
  const at = (id: string) => pointOf(entityMap(solved), id)?.map((value) => roundTo(value, 3));
  expect([at("left"), at("right")]).toEqual([left, right]);
});

// Only p has a dimension to the centre, so the other holes have nothing but their likeness to it
// to go by. In the first case p stays at 30 while the rim grows, in the second it moves to 40
// within the same rim.
test.each([
  ["whose disc gets larger", 30, 60],
  ["of which one goes further out", 40, 50],
])("a ring of holes %s stays one", async (_what, distance, radius) => {
  const drawn: WrittenSketch = {
    points: { m: [0, 0], p: [30, 0], q: [15, 25], r: [-15, 25], s: [-30, 0], t: [-15, -25], u: [15, -25] },
    curves: {
      rim: circle("m", 50),
      ...Object.fromEntries(Array.from("pqrstu", (hole) => [`at${hole}`, circle(hole, 5)])),
    },
    constraints: ["coincident m origin"],
    dimensions: { out: `distance m p = ${distance}`, size: `radius rim = ${radius}` },
  };
  const { sketch: solved } = await sketchSolver.solve({ sketch: writtenSketch(drawn) });
  const reaches = Array.from("pqrstu", (hole) => Math.hypot(...(pointOf(entityMap(solved), hole) ?? [])));
  expect(Math.max(...reaches)).toBeCloseTo(distance);
  // The slanting holes are drawn at hypot(15, 25) = 29.15, which is 0.97 of the 30 of the others.
  // The limit of 0.95 leaves room for that, but not for a hole that stays behind.
  expect(Math.min(...reaches)).toBeGreaterThan(0.95 * distance);
});

// Equal coordinates mean that the hole is still on the diagonal. A height of 106 leaves 53 above
// the centre, enough for a hole that reaches 45 + 5 = 50. A width of 80 leaves only 40, so the
// ring closes up to 32.5, where the margin is 7.5 instead of 15.
test.each<[plate: string, size: string, hole: Vec2]>([
  ["wider", "distance ab = 180", [45, 45]],
  ["lower", "distance bc = 106", [45, 45]],
  ["so narrow that it must close up", "distance ab = 80", [32.5, 32.5]],
])("a ring of holes doesn't turn in a plate that gets %s", async (_plate, size, hole) => {
  const drawn = together(rectangle("abcd", [-60, -60], [60, 60]), {
    points: { m: [0, 0], first: [45, 45] },
    curves: { one: circle("first", 5) },
    constraints: ["coincident m origin"],
  });
  const { sketch = writtenSketch(drawn) } =
    circularSketchPattern(writtenSketch({ ...drawn, dimensions: { size } }), ["one"], 4, {
      pos: [0, 0],
      pointId: "m",
    }) ?? {};
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  expect(pointOf(entityMap(solved), "first")).toEqual(hole.map((value) => expect.closeTo(value, 2)));
});

test("a fan's screw holes don't turn around a smaller opening when their frame gets narrower", async () => {
  const drawn = together(rectangle("abcd", [-60, -60], [60, 60]), {
    points: { m: [0, 0], first: [-50, -50] },
    curves: { one: circle("first", 3), opening: circle("m", 56) },
    constraints: ["coincident m origin"],
    dimensions: { width: "distance ab = 92", height: "distance bc = 120", fan: "diameter opening = 84" },
  });
  const { sketch = EMPTY_SKETCH } =
    circularSketchPattern(writtenSketch(drawn), ["one"], 4, { pos: [0, 0], pointId: "m" }) ?? {};
  const [x = 0, y = 0] = pointOf(entityMap((await sketchSolver.solve({ sketch })).sketch), "first") ?? [];
  expect(y).toBeCloseTo(x, 1);
  // The frame's side comes in from -60 to -46 if it stays centred, and a hole of radius 3 at -43
  // would touch it. The hole must be further in than that, and still on the diagonal, although the
  // height hasn't changed.
  expect(x).toBeGreaterThan(-43);
});

test("a curved slot stays within its dial when that gets smaller", async () => {
  // The rim's new radius of 30 is less than the 33 to which the slot's outer arc reaches, so the
  // slot has to come inward. A missing point counts as infinitely far out and fails the test.
  const places = await resizedPlaces(dial, "diameter rim = 60");
  const reaches = ["a", "b", "c", "d"].map((id) => Math.hypot(...(places[id] ?? [Infinity, 0])));
  expect(Math.max(...reaches)).toBeLessThan(30);
});

// The pattern repeats either the whole line or just the point q. In the second case the copies
// have no circle of their own, yet they have to hold the ring in place just as well.
test.each([
  ["slots", "slot", { slot: line("p", "q") }],
  ["holes, of which only the middle was repeated,", "q", { hole: circle("q", 2) }],
])("the %s of a motor plate stay around its bore when that gets wider", async (_what, source, curves) => {
  const drawn = together(rectangle("abcd", [-30, -30], [30, 30]), {
    points: { m: [0, 0], p: [15, 15], q: [24, 24] },
    curves: { ...curves, bore: circle("m", 10) },
    constraints: ["coincident m origin"],
    dimensions: { width: "distance ab = 95", height: "distance bc = 60" },
  });
  const { sketch = EMPTY_SKETCH } =
    circularSketchPattern(writtenSketch(drawn), [source], 4, { pos: [0, 0], pointId: "m" }) ?? {};
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  // The plate gets wider but not higher. If q followed the side to keep its margin of 6, it would
  // leave the diagonal and the ring would no longer be one.
  expect(pointOf(entityMap(solved), "q")).toEqual([expect.closeTo(24, 2), expect.closeTo(24, 2)]);
});
