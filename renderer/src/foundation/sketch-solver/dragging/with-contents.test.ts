/*
 * Drags one point of a small sketch through the solver and checks where other points end up,
 * mostly ones that no constraint or dimension ties to it. Each test writes its own sketch, so
 * nothing is shared between them and their order doesn't matter. The helper turns an offset into a
 * drag target, solves once and hands back places in the order they were asked for. Whole-number
 * results are compared exactly after rounding; where slopes or circles give uneven numbers, a
 * distance or coordinate is compared to three places instead.
 */
import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { add2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { offsetOutline, outline, rectangle, together } from "#test/support/sketch/outline.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { steppedOutline } from "#test/support/sketch/stepped-outline.ts";
import { arc, circle, line, writtenSketch } from "#test/support/sketch/written-sketch.ts";

/**
 * The offset counts from where the point lies in the given sketch, while the solver takes an
 * absolute target. Places are read from the solved sketch and rounded to six digits, so that what
 * is left over from solving doesn't fail an exact comparison. An id that isn't there gives
 * undefined in its slot, which keeps the others in order.
 */
async function afterDrag(sketch: Sketch, pointId: string, by: Vec2, ids: readonly string[]) {
  const drag = [{ pointId, target: add2(pointOf(entityMap(sketch), pointId) ?? [0, 0], by) }] as const;
  const after = entityMap((await sketchSolver.solve({ sketch, drag })).sketch);
  return ids.map((id) => pointOf(after, id)?.map((value) => roundTo(value, 6)));
}

/** A plate with a hole in the middle of its height, one that is held in its place, and one outside. */
const plate = (dimensions: Readonly<Record<string, string>>) =>
  writtenSketch({
    points: { a: [0, 0], b: [60, 0], c: [60, 40], d: [0, 40], free: [20, 20], held: [40, 25], outside: [90, 20] },
    curves: {
      ab: line("a", "b"),
      bc: line("b", "c"),
      cd: line("c", "d"),
      da: line("d", "a"),
      hole: circle("free", 4),
      fixed: circle("held", 4),
      other: circle("outside", 4),
    },
    constraints: ["horizontal ab", "vertical bc", "horizontal cd", "vertical da", "fixed held"],
    dimensions,
  });

// The corner c goes by [10, 5] in each case. With both sizes given the plate can only move, so the
// hole goes from [20, 20] to [30, 25]. With the width alone it moves by 10 but grows from 40 to 45
// in height, and half of that is 22.5. With no size it also grows in width, and the hole keeps its
// 20 from the left side.
test.each<[string, Readonly<Record<string, string>>, Vec2]>([
  ["goes along with a plate of a given size", { wide: "distance ab = 60", high: "distance bc = 40" }, [30, 25]],
  ["goes along the way that the plate doesn't stretch", { wide: "distance ab = 60" }, [30, 22.5]],
  ["stays at its side, and in the middle, when the plate is made larger", {}, [20, 22.5]],
])("a hole %s", async (_what, dimensions, place) => {
  // The fixed hole and the one outside must not move in any of the cases, although the plate moves
  // or grows around the one and towards the other.
  expect(await afterDrag(plate(dimensions), "c", [10, 5], ["c", "free", "held", "outside"])).toEqual([
    [70, 45],
    place,
    [40, 25],
    [90, 20],
  ]);
});

// The width of 100 makes the plate shift by -8 as a whole, and the ring follows by its dimension
// to b. Nothing ties the screw hole to the ring: it only lies inside its rim, 10 from the centre,
// and has to keep that.
test("screw holes go along with a ring that only follows, but not those on a circle about the origin", async () => {
  const sketch = writtenSketch({
    points: {
      a: [-40, -30],
      b: [60, -30],
      c: [60, 30],
      d: [-40, 30],
      middle: [0, 0],
      onCircle: [0, 20],
      ring: [110, 0],
      inRing: [120, 0],
    },
    curves: {
      ab: line("a", "b"),
      bc: line("b", "c"),
      cd: line("c", "d"),
      da: line("d", "a"),
      about: circle("middle", 20),
      hole: circle("onCircle", 3),
      rim: circle("ring", 20),
      screw: circle("inRing", 3),
    },
    constraints: [
      "horizontal ab",
      "vertical bc",
      "horizontal cd",
      "vertical da",
      "coincident middle origin",
      "pointOnObject onCircle about",
    ],
    dimensions: { wide: "distance ab = 100", apart: "horizontalDistance b ring = 50" },
  });
  expect(await afterDrag(sketch, "d", [-8, 0], ["middle", "onCircle", "ring", "inRing"])).toEqual([
    [0, 0],
    [0, 20],
    [102, 0],
    [112, 0],
  ]);
});

// The height is given, so the plate rises by 12 and its lower side lies at 12. The hole could then
// be at 22 or at 2: both are 10 from that side and, as the pin is at 12, equally far from the pin.
// Only the sign of the distance tells them apart.
test("a hole at a distance from a side stays on its side of that", async () => {
  const sketch = writtenSketch({
    points: { a: [0, 0], b: [60, 0], c: [60, 30], d: [0, 30], pin: [10, 12], hole: [40, 10] },
    curves: { ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d"), da: line("d", "a"), rim: circle("hole", 4) },
    constraints: ["horizontal ab", "vertical bc", "horizontal cd", "vertical da", "fixed pin"],
    dimensions: { high: "distance bc = 30", up: "distance hole ab = 10", apart: "distance pin hole = 30.06659" },
  });
  const [hole] = await afterDrag(sketch, "c", [0, 12], ["hole"]);
  expect(hole?.[1]).toBeCloseTo(22, 3);
});

test("a window stays where it is when only the ridge of its house is dragged", async () => {
  const house = writtenSketch(
    together(
      outline({ a: [0, 0], b: [80, 0], c: [80, 50], d: [40, 80], e: [0, 50] }),
      rectangle("pqrs", [25, 25], [55, 40]),
      { dimensions: { wide: "distance ab = 80", high: "distance bc = 50" } },
    ),
  );
  expect(await afterDrag(house, "d", [10, 10], ["d", "p", "r"])).toEqual([
    [50, 90],
    [25, 25],
    [55, 40],
  ]);
});

// The roof starts at 45 degrees, where a rim 3 away lies 3 * √2 above the ridge. Pulled up by 8,
// the roof rises 28 over a run of 20, so the same distance of 3 needs about 5.16 above the ridge.
// A rim that was merely shifted would still have 4.24 there.
test("the rim goes along that runs round a dragged outline at an even distance", async () => {
  const [roof, eaves] = [3 * Math.SQRT2, 3 * (Math.SQRT2 - 1)];
  const sketch = writtenSketch({
    points: {
      a: [-20, 0],
      b: [20, 0],
      c: [20, 30],
      d: [0, 50],
      e: [-20, 30],
      oa: [-23, -3],
      ob: [23, -3],
      oc: [23, 30 + eaves],
      od: [0, 50 + roof],
      oe: [-23, 30 + eaves],
    },
    curves: {
      ab: line("a", "b"),
      bc: line("b", "c"),
      cd: line("c", "d"),
      de: line("d", "e"),
      ea: line("e", "a"),
      oab: line("oa", "ob"),
      obc: line("ob", "oc"),
      ocd: line("oc", "od"),
      ode: line("od", "oe"),
      oea: line("oe", "oa"),
    },
    constraints: ["horizontal ab", "vertical bc", "vertical ea"],
    dimensions: { wide: "distance ab = 40", high: "distance bc = 30" },
  });
  const [ridge, rim, foot, under] = await afterDrag(sketch, "d", [0, 8], ["d", "od", "a", "oa"]);
  expect((rim?.[1] ?? 0) - (ridge?.[1] ?? 0)).toBeCloseTo(3 * Math.hypot(1, 28 / 20), 3);
  expect((foot?.[1] ?? 0) - (under?.[1] ?? 0)).toBeCloseTo(3, 3);
});

// The inner corner starts at [90, 60], 10 from the outer one both ways. Pulled back to [85, 56] it
// leaves the outer corner alone. Pulled to [105, 72] it would lie beyond [100, 70], so the outer
// corner goes by the same [15, 12].
test.each<[string, Vec2, Vec2]>([
  ["gets thicker by its inner corner", [-5, -4], [100, 70]],
  ["goes along with its inner corner where nothing would be left of it", [15, 12], [115, 82]],
])("a frame %s", async (_what, by, corner) => {
  const inside = offsetOutline({ e: [10, 10], f: [90, 10], g: [90, 60], h: [10, 60] });
  const frame = writtenSketch(
    together(rectangle("abcd", [0, 0], [100, 70]), inside, { constraints: ["coincident a origin"] }),
  );
  expect(await afterDrag(frame, "g", by, ["c"])).toEqual([corner]);
});

// Neither line is closed, so the inner one doesn't lie inside an outline, and it has no
// constraints of its own. It has to move by the same [10, 5] at all four points, which keeps the
// gap of 4.
test("the other line of an open wall goes along with the dragged one", async () => {
  const sketch = writtenSketch({
    points: { a: [0, 40], b: [0, 0], c: [50, 0], d: [50, 40], e: [4, 40], f: [4, 4], g: [46, 4], h: [46, 40] },
    curves: {
      ab: line("a", "b"),
      bc: line("b", "c"),
      cd: line("c", "d"),
      ef: line("e", "f"),
      fg: line("f", "g"),
      gh: line("g", "h"),
    },
    constraints: ["vertical ab", "horizontal bc", "vertical cd"],
    dimensions: { left: "distance ab = 40", wide: "distance bc = 50", right: "distance cd = 40" },
  });
  expect(await afterDrag(sketch, "b", [10, 5], ["b", "e", "f", "g", "h"])).toEqual([
    [10, 5],
    [14, 45],
    [14, 9],
    [56, 9],
    [56, 45],
  ]);
});

// The arc has a radius of 45 about [30, -20], below the plate, while its ends and its top at 25
// are within it. What counts is where the curve lies, not its centre.
test("a flat bow goes along with its plate, though its centre lies elsewhere", async () => {
  const sketch = writtenSketch({
    points: { a: [0, 0], b: [60, 0], c: [60, 40], d: [0, 40], m: [30, -20], e: [57, 16], f: [3, 16] },
    curves: {
      ab: line("a", "b"),
      bc: line("b", "c"),
      cd: line("c", "d"),
      da: line("d", "a"),
      bow: arc("m", "e", "f"),
      string: line("f", "e"),
    },
    constraints: ["horizontal ab", "vertical bc", "horizontal cd", "vertical da"],
    dimensions: { wide: "distance ab = 60", high: "distance bc = 40" },
  });
  expect(await afterDrag(sketch, "c", [10, 5], ["a", "e", "f"])).toEqual([
    [10, 5],
    [67, 21],
    [13, 21],
  ]);
});

// The plate slides by 10 about the middle hole, which the origin holds. The outer two are tied to
// nothing, yet stay in line with it instead of following the plate.
test("holes stay with the one on the origin when their plate is moved about it", async () => {
  const sketch = writtenSketch({
    points: { a: [-60, -20], b: [70, -20], c: [70, 20], d: [-60, 20], left: [-30, 0], middle: [0, 0], right: [30, 0] },
    curves: {
      ab: line("a", "b"),
      bc: line("b", "c"),
      cd: line("c", "d"),
      da: line("d", "a"),
      one: circle("left", 10),
      two: circle("middle", 10),
      three: circle("right", 10),
    },
    constraints: ["horizontal ab", "vertical bc", "horizontal cd", "vertical da", "coincident middle origin"],
    dimensions: { wide: "distance ab = 130", high: "distance bc = 40" },
  });
  expect(await afterDrag(sketch, "b", [10, 0], ["a", "left", "right"])).toEqual([
    [-50, -20],
    [-30, 0],
    [30, 0],
  ]);
});

test("a wall by offset goes along with a roof that is interrupted by its chimney", async () => {
  const house = outline({
    a: [0, 0],
    b: [60, 0],
    c: [60, 20],
    d: [45, 35],
    e: [45, 50],
    f: [38, 50],
    g: [38, 42],
    h: [30, 50],
    i: [0, 20],
  });
  // For a wall 2 away from a roof at 45 degrees: how far it lies above the roof, measured upright,
  // and how much higher its corner is where it turns from an upright side into the slope.
  const [aslant, around] = [2 * Math.SQRT2, 2 * Math.tan(Math.PI / 8)];
  const wall = offsetOutline({
    j: [-2, -2],
    k: [62, -2],
    l: [62, 20 + around],
    m: [47, 33 + aslant],
    n: [47, 52],
    o: [36, 52],
    p: [36, 44 + aslant],
    q: [30, 50 + aslant],
    r: [-2, 20 + around],
  });
  const sketch = writtenSketch(together(house, wall, { constraints: ["perpendicular gh hi"] }));
  const [g = [], h = [], p = [], q = []] = await afterDrag(sketch, "h", [0, 8], ["g", "h", "p", "q"]);
  const [x = 0, y = 0] = h.map((value, axis) => value - (g[axis] ?? 0));
  // The cross product with the direction from g to h, divided by its length, is the distance from
  // that line with a sign. It starts as 2 for both points, and would be -2 if the wall had flipped
  // to the inner side.
  const thickness = [p, q].map(
    ([atX = 0, atY = 0]) => (y * (atX - (g[0] ?? 0)) - x * (atY - (g[1] ?? 0))) / Math.hypot(x, y),
  );
  expect(thickness).toEqual([expect.closeTo(2, 3), expect.closeTo(2, 3)]);
});

// The lug shares the line x = 60 with the plate's right side but no point or constraint, and its
// hole lies in the lug alone. Both have to go the whole [10, 5], the hole by way of the lug.
test("a lug goes along with the plate whose edge it is on, and its hole with it", async () => {
  const plateOfSize = rectangle("abcd", [0, 0], [60, 40]);
  const hole = { points: { m: [67, 20] }, curves: { hole: circle("m", 3) } } as const;
  const sketch = writtenSketch({
    ...together(plateOfSize, rectangle("efgh", [60, 12], [74, 28]), hole),
    dimensions: { wide: "distance ab = 60", high: "distance bc = 40" },
  });
  expect(await afterDrag(sketch, "c", [10, 5], ["c", "e", "g", "m"])).toEqual([
    [70, 45],
    [70, 17],
    [84, 33],
    [77, 25],
  ]);
});

test("a comb stays where it is when a hole in it is dragged", async () => {
  // The outline runs along the bottom and up the right side, so the slots in its top edge come
  // from right to left; in the other order it would cross itself. They end at -10, which leaves a
  // strip 20 high where the hole can pass beneath them.
  const slots = [60, 30, 0].flatMap((x): Vec2[] => [
    [x + 5, 30],
    [x + 5, -10],
    [x - 5, -10],
    [x - 5, 30],
  ]);
  const comb = steppedOutline([[-30, -30], [90, -30], [90, 30], ...slots, [-30, 30]], {});
  const hole = writtenSketch({ points: { hole: [15, -20] }, curves: { rim: circle("hole", 3) } });
  const sketch = { ...comb, entities: [...comb.entities, ...hole.entities] };
  expect(await afterDrag(sketch, "hole", [20, 0], ["p0", "p1", "hole"])).toEqual([
    [-30, -30],
    [90, -30],
    [35, -20],
  ]);
});
