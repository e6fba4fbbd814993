import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { roundSketchCorner } from "#foundation/sketch-edit/corner/round-corner.ts";
import { offsetSketchCurves } from "#foundation/sketch-edit/offset/offset-curves.ts";
import { outline, rectangle, together } from "#test/support/sketch/outline.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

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

const withRoundings = (drawn: Sketch, corners: string, radius: number): Sketch =>
  Array.from(corners).reduce((sketch, corner) => {
    const edit = roundSketchCorner(sketch, corner, radius, "fillet");
    return "sketch" in edit ? edit.sketch : sketch;
  }, drawn);

test.each([
  ["triangle", writtenSketch(triangle), "abc", 5, 8],
  ["handle", writtenSketch(handle), "ab", 10, 25],
  ["spanner", writtenSketch(spanner), "bc", 4, 2],
  ["hook", withRoundings(writtenSketch(hook), "b", 10), "e", 5, 16],
])("another radius at one corner of a %s leaves all else where it is", async (_, drawn, corners, radius, value) => {
  const rounded = withRoundings(drawn, corners, radius);
  const [first, ...others] = rounded.dimensions;
  if (!first) throw new Error("The corners aren't rounded");
  const { sketch } = await sketchSolver.solve({
    sketch: { ...rounded, dimensions: [{ ...first, value }, ...others] },
  });
  const after = entityMap(sketch);
  const moved = rounded.entities.filter((entity) => {
    const place = pointOf(after, entity.id);
    return entity.kind === "point" && place && roundTo(Math.hypot(place[0] - entity.x, place[1] - entity.y), 4) > 0;
  });
  // The ends of its arc and the middle of that.
  expect(moved).toHaveLength(3);
});

test("a window stays in the middle of a plate when a hole goes along with its rounded corner", async () => {
  const plate = together(rectangle("abcd", [-50, -30], [50, 30]), rectangle("efgh", [-15, -5], [15, 5]));
  const rounded = withRoundings(writtenSketch(plate), "abcd", 10);
  const holes = rounded.entities.flatMap((each) =>
    each.kind === "arc" ? [{ id: `hole${each.id}`, kind: "circle", center: each.center, radius: 3 } as const] : [],
  );
  const [first, ...others] = rounded.dimensions;
  if (!first) throw new Error("The corners aren't rounded");
  const dimensions = [{ ...first, value: 4 }, ...others];
  const drilled = { ...rounded, entities: [...rounded.entities, ...holes], dimensions };
  const after = entityMap((await sketchSolver.solve({ sketch: drilled })).sketch);
  const places = ["a", "c", "e", "g"].map((id) => pointOf(after, id));
  expect(places).toEqual([
    [-50, -30],
    [50, 30],
    [-15, -5],
    [15, 5],
  ]);
});

test("all walls about a sharp opening get as thin as one, where the frame has rounded corners", async () => {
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
  const edit = offsetSketchCurves(rounded, [{ curveId: "ab", distance: 8, single: false }]);
  const [first, ...others] = rounded.dimensions;
  if (!first || !edit) throw new Error("The rim isn't there");
  const { sketch } = await sketchSolver.solve({
    sketch: { ...edit.sketch, dimensions: [{ ...first, value: 5 }, ...others] },
  });
  const after = entityMap(sketch);
  const slants = sketch.entities.flatMap((entity) => {
    const [a, b] = entity.kind === "line" ? [entity.a, entity.b].map((id) => pointOf(after, id)) : [];
    return a && b ? [Math.min(Math.abs(b[0] - a[0]), Math.abs(b[1] - a[1]))] : [];
  });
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
  const [c, d, g, h] = ["c", "d", "g", "h"].map((id) => pointOf(entityMap(sketch), id)?.[0] ?? Number.NaN);
  expect([(c ?? 0) - (d ?? 0), (g ?? 0) - (h ?? 0)]).toEqual([expect.closeTo(5), expect.closeTo(5)]);
});

test.each([
  ["a larger radius", 15, 5],
  ["a smaller width", 12, 3],
])("%s leaves room for both roundings of a step", async (_, width, radius) => {
  const corners = outline({ a: [0, 0], b: [15, 0], c: [15, 10], d: [8, 10], e: [8, 25], f: [0, 25] });
  const rounded = withRoundings(writtenSketch({ ...corners, dimensions: { width: "distance ab = 15" } }), "cd", 3);
  const values = new Map([
    ["width", width],
    ["d2", radius],
  ]);
  const dimensions = rounded.dimensions.map((each) => ({ ...each, value: values.get(each.name) ?? each.value }));
  const { sketch } = await sketchSolver.solve({ sketch: { ...rounded, dimensions } });
  const [c = 0, d = 0] = ["c", "d"].map((id) => pointOf(entityMap(sketch), id)?.[0]);
  expect(c - d).toBeGreaterThan(3 + radius);
});
