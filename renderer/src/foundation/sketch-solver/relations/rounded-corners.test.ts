/*
 * Solves small sketches after a change to one dimension and checks which points move. A drawn
 * outline first gets its corners rounded one by one; then one value in its list of dimensions is
 * replaced, the solver runs, and points are looked up by id and compared with where they were or
 * should be. Corner points stay in the sketch after rounding, so the tests can still ask for them
 * by their drawn letters. Tests run independently, as every step returns a new sketch.
 */
import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { roundSketchCorner } from "#foundation/sketch-edit/corner/round-corner.ts";
import { offsetSketchCurves } from "#foundation/sketch-edit/offset/offset-curves.ts";
import { outline, rectangle, together } from "#test/support/sketch/outline.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/**
 * Two of its sides slant, so its roundings don't begin one radius from the corner: at a, where the
 * sides meet at about 63 degrees, a radius of 8 begins about 12.9 along each side.
 */
const triangle = outline({ a: [-25, 20], b: [25, 20], c: [0, -30] });
/** As thick as its corners are round. */
const handle = outline({
  a: [0, 30],
  b: [160, 30],
  c: [160, 0],
  d: [145, 0],
  e: [145, 20],
  f: [15, 20],
  g: [15, 0],
  h: [0, 0],
});

/** Its two roundings have their middles close to each other. */
const spanner: WrittenSketch = {
  points: { m: [0, 0], a: [10.909, 5], b: [70, 5], c: [70, -4], d: [11.314, -4] },
  curves: { head: arc("m", "a", "d"), ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d") },
  constraints: ["coincident m origin", "horizontal ab", "vertical bc", "horizontal cd"],
};

/** The corner inside is less round than the one outside. */
const hook = outline({
  a: [0, 0],
  b: [40, 0],
  c: [40, 25],
  d: [35, 25],
  e: [35, 5],
  f: [5, 5],
  g: [5, 60],
  h: [0, 60],
});

/**
 * The dimensions don't fit the drawing: it is 110 by 70 but ab should be 150, and the left window
 * has sides of 45 and 60 but ef should be 70. A solve therefore moves much even before a radius
 * changes.
 */
const tray = together(
  rectangle("abcd", [0, 0], [110, 70]),
  rectangle("efgh", [5, 5], [50, 65]),
  rectangle("ijkl", [55, 5], [105, 30]),
  { dimensions: { width: "distance ab = 150", left: "distance ef = 70", right: "distance ij = 50" } },
);
/** An L with a slot near its inner corner. */
const bracket = together(
  outline({ a: [0, 0], b: [80, 0], c: [80, 20], d: [20, 20], e: [20, 60], f: [0, 60] }),
  rectangle("ghij", [30, 7], [60, 13]),
  { dimensions: { width: "distance ab = 120", side: "distance bc = 32", top: "distance ef = 28" } },
);
/** A half ring that stands on two feet. */
const clamp: WrittenSketch = {
  points: {
    m: [0, 0],
    a: [-45, 0],
    b: [-15, 0],
    c: [15, 0],
    d: [45, 0],
    e: [45, 5],
    f: [Math.sqrt(375), 5],
    g: [-Math.sqrt(375), 5],
    h: [-45, 5],
  },
  curves: {
    inner: arc("m", "c", "b"),
    outer: arc("m", "f", "g"),
    ab: line("a", "b"),
    cd: line("c", "d"),
    de: line("d", "e"),
    ef: line("e", "f"),
    gh: line("g", "h"),
    ha: line("h", "a"),
  },
  constraints: ["horizontal ab", "horizontal cd", "vertical de", "horizontal ef", "horizontal gh", "vertical ha"],
  dimensions: {
    foot: "distance de = 8",
    inside: "radius inner = 25",
    outside: "radius outer = 31",
    width: "distance ha de = 130",
  },
};

/**
 * Each letter of corners is the id of a point. The roundings build on each other, so their order
 * decides the order in which their dimensions are added.
 */
const withRoundings = (drawn: Sketch, corners: string, radius: number): Sketch =>
  Array.from(corners).reduce((sketch, corner) => {
    const edit = roundSketchCorner(sketch, corner, radius, "fillet");
    // A corner that can't be rounded leaves the sketch as it was, and the next one is tried.
    return "sketch" in edit ? edit.sketch : sketch;
  }, drawn);

/**
 * Gives the ids of points whose distance from their former place is still above zero at four
 * decimals, so solver noise under 0.00005 doesn't count. Points that are gone afterwards are left
 * out, and so are curves.
 */
function movedPoints(before: Sketch, { entities }: Sketch): readonly string[] {
  const after = entityMap({ entities });
  return before.entities.flatMap(({ id, ...entity }) => {
    const place = pointOf(after, id);
    const hasMoved =
      entity.kind === "point" && place && roundTo(Math.hypot(place[0] - entity.x, place[1] - entity.y), 4) > 0;
    return hasMoved ? [id] : [];
  });
}

// Each row has the sketch, the corners to round, their radius and the new value for the first
// dimension. The spanner is tight: bc is 9 long, so two roundings of 4 leave just 1 between them.
test.each([
  ["triangle", writtenSketch(triangle), "abc", 5, 8],
  ["handle", writtenSketch(handle), "ab", 10, 25],
  ["spanner", writtenSketch(spanner), "bc", 4, 2],
  ["hook", withRoundings(writtenSketch(hook), "b", 10), "e", 5, 16],
])("another radius at one corner of a %s leaves all else where it is", async (_, drawn, corners, radius, value) => {
  const rounded = withRoundings(drawn, corners, radius);
  const [first, ...others] = rounded.dimensions;
  if (!first) throw new Error("The corners aren't rounded");
  const dimensions = [{ ...first, value }, ...others];
  const { sketch } = await sketchSolver.solve({ sketch: { ...rounded, dimensions } });
  // The ends of its arc and the middle of that.
  expect(movedPoints(rounded, sketch)).toHaveLength(3);
});

test.each([
  ["tray", tray, "bcda", 8, 3],
  ["bracket", bracket, "d", 10, 5],
  ["clamp", clamp, "gf", 4, 9],
])(
  "what else changes in a %s doesn't depend on how round its corners are",
  async (_, drawn, corners, radius, value) => {
    const rounded = withRoundings(writtenSketch(drawn), corners, radius);
    const { sketch: before } = await sketchSolver.solve({ sketch: rounded });
    // These sketches bring dimensions of their own, such as the width, so the radius to change is
    // taken from the end of the list and not from its start.
    const last = rounded.dimensions.at(-1);
    if (!last) throw new Error("The corners aren't rounded");
    const dimensions = [...rounded.dimensions.slice(0, -1), { ...last, value }];
    // This starts from the rounded drawing again, not from the solved one. Both solves then differ
    // in a single value, and whatever the other dimensions move cancels out in the comparison.
    const { sketch: after } = await sketchSolver.solve({ sketch: { ...rounded, dimensions } });
    expect(movedPoints(before, after)).toHaveLength(3);
  },
);

test("a window stays in the middle of a plate when a hole goes along with its rounded corner", async () => {
  const plate = together(rectangle("abcd", [-50, -30], [50, 30]), rectangle("efgh", [-15, -5], [15, 5]));
  const rounded = withRoundings(writtenSketch(plate), "abcd", 10);
  // Each hole shares the middle of its arc and has no constraints, so a new radius carries it
  // along: from 10 to 4, that middle goes 6 nearer to both sides.
  const holes = rounded.entities.flatMap((each) =>
    each.kind === "arc" ? [{ id: `hole${each.id}`, kind: "circle", center: each.center, radius: 3 } as const] : [],
  );
  const [first, ...others] = rounded.dimensions;
  if (!first) throw new Error("The corners aren't rounded");
  const dimensions = [{ ...first, value: 4 }, ...others];
  const drilled = { ...rounded, entities: [...rounded.entities, ...holes], dimensions };
  const after = entityMap((await sketchSolver.solve({ sketch: drilled })).sketch);
  const places = ["a", "c", "e", "g"].map((id) => pointOf(after, id));
  // Nothing is rounded here, so these corners have to keep exactly the coordinates they were drawn
  // with.
  expect(places).toEqual([
    [-50, -30],
    [50, 30],
    [-15, -5],
    [15, 5],
  ]);
});

test("all walls about a sharp opening get as thin as one, where the frame has rounded corners", async () => {
  // The wall is 10 on all four sides, but only the one between cd and gh has a dimension. At 6,
  // the opening has to grow by 4 each way, so e goes from -40, -20 to -44, -24.
  const frame = together(rectangle("abcd", [-50, -30], [50, 30]), rectangle("efgh", [-40, -20], [40, 20]), {
    dimensions: { wall: "distance cd gh = 10" },
  });
  const rounded = withRoundings(writtenSketch(frame), "abcd", 5);
  const dimensions = rounded.dimensions.map((each) => (each.id === "wall" ? { ...each, value: 6 } : each));
  const after = entityMap((await sketchSolver.solve({ sketch: { ...rounded, dimensions } })).sketch);
  const places = ["e", "g"].map((id) => pointOf(after, id)?.map((each) => roundTo(each, 2)));
  expect(places).toEqual([
    [-44, -24],
    [44, 24],
  ]);
});

test("the inner sides of a gasket stay straight when a corner gets sharper than its rim is wide", async () => {
  const rounded = withRoundings(writtenSketch(rectangle("abcd", [-45, -30], [45, 30])), "abcd", 10);
  // With a rim of 8, an outer radius of 10 leaves 2 for the inner corner. At 5 nothing is left for
  // it, as 5 - 8 is below zero.
  const edit = offsetSketchCurves(rounded, [{ curveId: "ab", distance: 8, single: false }]);
  const [first, ...others] = rounded.dimensions;
  if (!first || !edit) throw new Error("The rim isn't there");
  const { sketch } = await sketchSolver.solve({
    sketch: { ...edit.sketch, dimensions: [{ ...first, value: 5 }, ...others] },
  });
  const after = entityMap(sketch);
  // The smaller of a line's two extents is zero when it runs along an axis; one that rises by 0.5
  // over its length gives 0.5. Other entities yield no ends and drop out.
  const slants = sketch.entities.flatMap((entity) => {
    const [a, b] = entity.kind === "line" ? [entity.a, entity.b].map((id) => pointOf(after, id)) : [];
    return a && b ? [Math.min(Math.abs(b[0] - a[0]), Math.abs(b[1] - a[1]))] : [];
  });
  // Four outer and four inner sides. Without this count, an empty list would pass the next check,
  // since its maximum is -Infinity.
  expect(slants).toHaveLength(8);
  expect(Math.max(...slants)).toBeLessThan(0.01);
});

test("the walls of a channel stay as thick above its rounded corners when it gets narrower inside", async () => {
  const corners = outline({
    a: [-30, -20],
    b: [30, -20],
    c: [30, 30],
    d: [25, 30],
    e: [25, -15],
    f: [-25, -15],
    g: [-25, 30],
    h: [-30, 30],
  });
  const channel = writtenSketch({ ...corners, dimensions: { width: "distance ef = 50" } });
  const rounded = withRoundings(channel, "ab", 8);
  const dimensions = rounded.dimensions.map((each) => (each.id === "width" ? { ...each, value: 30 } : each));
  const { sketch } = await sketchSolver.solve({ sketch: { ...rounded, dimensions } });
  // A missing point becomes NaN, which fails the comparison below.
  const [c, d, g, h] = ["c", "d", "g", "h"].map((id) => pointOf(entityMap(sketch), id)?.[0] ?? Number.NaN);
  expect([(c ?? 0) - (d ?? 0), (g ?? 0) - (h ?? 0)]).toEqual([expect.closeTo(5), expect.closeTo(5)]);
});

test.each([
  ["a larger radius", 15, 5],
  ["a smaller width", 12, 3],
])("%s leaves room for both roundings of a step", async (_, width, radius) => {
  // The step cd is 7 long and two roundings of 3 take 6 of it. A radius of 5 needs 8, and a width
  // of 12 would leave only 4 if d stayed, so d has to give way in both cases.
  const corners = outline({ a: [0, 0], b: [15, 0], c: [15, 10], d: [8, 10], e: [8, 25], f: [0, 25] });
  const rounded = withRoundings(writtenSketch({ ...corners, dimensions: { width: "distance ab = 15" } }), "cd", 3);
  // Each row changes just one of the two, as the other value equals the drawn one.
  const values = new Map([
    ["width", width],
    ["d2", radius],
  ]);
  const dimensions = rounded.dimensions.map((each) => ({ ...each, value: values.get(each.name) ?? each.value }));
  const { sketch } = await sketchSolver.solve({ sketch: { ...rounded, dimensions } });
  const [c = 0, d = 0] = ["c", "d"].map((id) => pointOf(entityMap(sketch), id)?.[0]);
  // At a right angle a rounding takes its radius from each side, so the step must be longer than
  // both together: over 8 in the first row, over 6 in the second.
  expect(c - d).toBeGreaterThan(3 + radius);
});
