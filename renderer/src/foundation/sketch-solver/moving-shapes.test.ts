/** A shape whose sizes are given moves as a whole, however far and by whatever means. */
import { expect, test } from "vitest";

import { dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { addConstraints, addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { addSlotShape } from "#foundation/sketch-edit/shapes/slot.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { writtenSketch } from "#test/support/sketch/written-sketch.ts";

/**
 * Keeps the order of the entities, so the tests below can pick a corner by its index.
 */
const pointsOf = ({ entities }: Sketch): readonly Vec2[] =>
  entities.flatMap((entity) => (entity.kind === "point" ? [[entity.x, entity.y] as const] : []));

/** Expects all points to have gone the same way. */
async function expectShift(before: Sketch, edited: Sketch, shift: Vec2): Promise<void> {
  const { message, sketch } = await sketchSolver.solve({ sketch: edited });
  expect(message).toBeNull();
  const from = pointsOf(before);
  // Compares each point's own way with the wanted one, so a turn or a stretch shows up as a miss.
  // A point with no earlier place counts as unmoved and misses by the whole shift.
  const misses = pointsOf(sketch).map((point, index) => dist2(sub2(point, from[index] ?? point), shift));
  expect(Math.max(...misses)).toBeLessThan(1e-6);
}

// Short of the other side, just onto it, and far beyond.
test.each([
  [15, 9],
  [23, 9],
  [7, 14],
  [90, 61],
])("a rectangle goes to %d, %d", async (x, y) => {
  // The rectangle is 16 wide and 5 high. Its left side going from 7 to 15 stops short of the right
  // one, and going to 23 lands on it; the lower side going from 9 to 14 lands on the upper one.
  const { sketch } = addRectangle(EMPTY_SKETCH, [7, 9], [23, 14], { position: true, size: true });
  // The first two dimensions have to be those of the position, as they get x and y. From the third
  // on there is no replacement, so the size keeps its value.
  const dimensions = sketch.dimensions.map((each, index) =>
    Object.assign({}, each, { value: [x, y][index] ?? each.value }),
  );
  await expectShift(sketch, { ...sketch, dimensions }, [x - 7, y - 9]);
});

test("a rectangle that was put on an axis leaves it to the positive side, whatever rounding left of the zero", async () => {
  // The corner lies below zero by mere rounding, so its sign must not choose the side. As it
  // starts practically at zero, the shift equals the new distances, 31 and 90.
  const { sketch } = addRectangle(EMPTY_SKETCH, [-3e-15, -2e-12], [12, 5], { position: true, size: true });
  const dimensions = sketch.dimensions.map((each, index) =>
    Object.assign({}, each, { value: [31, 90][index] ?? each.value }),
  );
  await expectShift(sketch, { ...sketch, dimensions }, [31, 90]);
});

// The centre starts at (-26, -17). Horizontal makes only the heights equal, which lifts it by 17;
// vertical makes only x equal, which takes it 26 to the right; coincident does both.
test.each([
  ["coincident", [26, 17]],
  ["horizontal", [0, 17]],
  ["vertical", [26, 0]],
] as const)("a slot follows its centre when that becomes %s with the origin", async (kind, shift) => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const ends = [composer.addPoint([-26, -17]), composer.addPoint([-12, -17])] as const;
  addSlotShape(composer, { pos: [-26, -17], pointId: ends[0] }, { pos: [-12, -17], pointId: ends[1] }, 2.5, {
    construction: false,
    width: 5,
    length: 14,
  });
  // Keeps both centres at one height, so the slot can't bring one of them into place by turning
  // about the other.
  composer.constrain("horizontal", ends);
  const { sketch } = composer.result();
  await expectShift(sketch, addConstraints(sketch, [{ kind, refs: [ends[0], "origin"] }]), shift);
});

test.each([
  ["an axis of an ellipse", { ellipse: { kind: "ellipse", center: "a", major: "b", minor: "c" } }],
  ["the last line of a chain", { first: { kind: "line", a: "c", b: "a" }, last: { kind: "line", a: "a", b: "b" } }],
] as const)("%s grows at its loose end, and nothing else moves", async (_what, curves) => {
  // From a to b is (30, 40), 50 long, so a distance of 100 doubles it to (60, 80) and b ends at
  // (70, 100). From a to c is 20 already, so d2 gives c no reason to move.
  const points = { a: [10, 20], b: [40, 60], c: [-6, 32] } as const;
  const dimensions = { d1: "distance a b = 100", d2: "distance a c = 20" };
  const sketch = writtenSketch({ points, curves, dimensions });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  expect(pointsOf(solved)).toEqual([points.a, [70, 100], points.c]);
});

test.each([
  [{ width: "distance a b = 100", height: "distance b c = 10" }, [60, 80], [52, 86]],
  [{ width: "distance a b = 50", height: "distance b c = 25" }, [30, 40], [10, 55]],
  [{ width: "distance a b = 5", height: "distance b c = 100" }, [3, 4], [-77, 64]],
] as const)("a slanting plate that is held by a corner keeps its angle with %o", async (dimensions, b, c) => {
  // Nothing gives the slope of ab, so the plate could turn about a. Keeping its angle means that
  // ab still points along (0.6, 0.8) and bc along (-0.8, 0.6): a width of 5 and a height of 100
  // put b at (3, 4) and c at (3 - 80, 4 + 60) = (-77, 64).
  const sketch = writtenSketch({
    points: { a: [0, 0], b: [30, 40], c: [22, 46], d: [-8, 6] },
    curves: {
      ab: { kind: "line", a: "a", b: "b" },
      bc: { kind: "line", a: "b", b: "c" },
      cd: { kind: "line", a: "c", b: "d" },
      da: { kind: "line", a: "d", b: "a" },
    },
    constraints: ["coincident a origin", "perpendicular ab bc", "parallel ab cd", "parallel bc da"],
    dimensions,
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const [, second = [0, 0], third = [0, 0]] = pointsOf(solved);
  expect([...sub2(second, b), ...sub2(third, c)].every((miss) => Math.abs(miss) < 1e-6)).toBe(true);
});

test.each([
  ["side", { side: "distance bc = 90" }, [50, 0], [60, 90]],
  ["distance from the origin", { place: "distance origin a = 150" }, [150, 0], [160, 30]],
  ["place beside the axis", { place: "verticalDistance origin a = 20" }, [50, 20], [60, 50]],
] as const)("a rectangle on an axis keeps its foot there, if it can, with another %s", async (_what, sizes, a, c) => {
  // No constraint ties the foot to the axis; it merely stands at y = 0. The sizes of the case come
  // last, so a new side replaces the 30, while a place is added to it. Only the vertical distance
  // of 20 forces the foot off the axis.
  const sketch = writtenSketch({
    points: { a: [50, 0], b: [60, 0], c: [60, 30], d: [50, 30] },
    curves: {
      ab: { kind: "line", a: "a", b: "b" },
      bc: { kind: "line", a: "b", b: "c" },
      cd: { kind: "line", a: "c", b: "d" },
      da: { kind: "line", a: "d", b: "a" },
    },
    constraints: ["horizontal ab", "vertical bc", "horizontal cd", "vertical da"],
    dimensions: { width: "distance ab = 10", side: "distance bc = 30", ...sizes },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const [first = [0, 0], , third = [0, 0]] = pointsOf(solved);
  expect(Math.max(dist2(first, a), dist2(third, c))).toBeLessThan(1e-6);
});

// The corners of a pentagon, where the nearest way leads metres away.
test.each([
  ["perpendicular cd ea", [26, -31]],
  ["parallel cd ea", [30, 27]],
  ["pointOnObject d ea", [36, -18]],
] as const)("a side keeps its length when it is to be %s", async (constraint, e) => {
  // With a and cd held, b and e are left to move. Each e starts nearly square to the direction its
  // side must take: in the parallel case (30, 27) and (24, -28) give 720 - 756 = -36. The nearest
  // place for e alone is then about a millimetre from a, where the side would all but vanish.
  const sketch = writtenSketch({
    points: { a: [0, 0], b: [-6, 44], c: [-37, -6], d: [-13, -34], e },
    curves: {
      ab: { kind: "line", a: "a", b: "b" },
      bc: { kind: "line", a: "b", b: "c" },
      cd: { kind: "line", a: "c", b: "d" },
      de: { kind: "line", a: "d", b: "e" },
      ea: { kind: "line", a: "e", b: "a" },
    },
    constraints: ["coincident a origin", "fixed cd", constraint],
  });
  const { message, sketch: solved } = await sketchSolver.solve({ sketch });
  expect(message).toBeNull();
  expect(Math.hypot(...(pointsOf(solved)[4] ?? []))).toBeCloseTo(Math.hypot(...e));
});

test("holes that are spaced anew stay on their side of the edge, though another then leaves the axis", async () => {
  // The spacing doubles from 20. If next stayed at height 0, first would sink to -40, which is
  // also 10 from the edge at -30, but below it. Instead first stays at -20, and the others rise to
  // 20 and 60.
  const sketch = writtenSketch({
    points: { a: [-50, -30], b: [50, -30], first: [-40, -20], next: [-40, 0], last: [-40, 20] },
    curves: {
      edge: { kind: "line", a: "a", b: "b" },
      step: { kind: "line", a: "first", b: "next" },
      hole: { kind: "circle", center: "last", radius: 3 },
    },
    constraints: ["fixed edge", "vertical step", "translate next last first next"],
    dimensions: { rim: "distance first edge = 10", spacing: "distance step = 40" },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const heights = pointsOf(solved).map(([, y]) => Math.round(y));
  expect(heights).toEqual([-30, -30, -20, 20, 60]);
});

test("a side whose growth both ways would flatten another grows one way, and turns none round", async () => {
  // The side bc grows from 20 to 120. Spread evenly, that would put b at 140 and c and d at 20,
  // right above or on e, and de would have no length left.
  const sketch = writtenSketch({
    points: { a: [90, 0], b: [90, 50], c: [70, 50], d: [70, 20], e: [20, 20] },
    curves: {
      ab: { kind: "line", a: "a", b: "b" },
      bc: { kind: "line", a: "b", b: "c" },
      cd: { kind: "line", a: "c", b: "d" },
      de: { kind: "line", a: "d", b: "e" },
    },
    constraints: ["vertical ab", "horizontal bc", "vertical cd", "horizontal de"],
    dimensions: { top: "distance bc = 120" },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  // Here b stays, while c and d go the whole 100 to the left and take e along, so de keeps its
  // length of 50 though no dimension gives it.
  expect(pointsOf(solved).map(([x]) => Math.round(x))).toEqual([90, 90, -30, -30, -80]);
});

test("a line within a free outline takes the next one along as it is when it grows", async () => {
  const sketch = writtenSketch({
    points: { a: [0, 0], b: [40, 0], c: [60, 20] },
    curves: { ab: { kind: "line", a: "a", b: "b" }, bc: { kind: "line", a: "b", b: "c" } },
    constraints: ["coincident a origin", "horizontal ab"],
    dimensions: { d1: "distance a b = 60" },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  expect(pointsOf(solved)[2]).toEqual([80, 20]);
});

test("a new angle turns the line with the loose end, and stretches none", async () => {
  // As ab has to stay horizontal, bc turns about b, from 45° to straight up, and c ends at its old
  // distance from b, about 14.14.
  const sketch = writtenSketch({
    points: { a: [0, 0], b: [40, 0], c: [50, 10] },
    curves: { ab: { kind: "line", a: "a", b: "b" }, bc: { kind: "line", a: "b", b: "c" } },
    constraints: ["coincident a origin", "horizontal ab"],
    dimensions: { d1: "angle ab bc = 90" },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const [a, b, c = [0, 0]] = pointsOf(solved);
  expect([a, b]).toEqual([
    [0, 0],
    [40, 0],
  ]);
  expect(dist2(c, [40, Math.hypot(10, 10)])).toBeLessThan(1e-6);
});

test("an angle of more than 180° leaves the line where it is when something else is solved", async () => {
  const sketch = writtenSketch({
    points: { a: [0, 0], b: [-40, 0], c: [40, 10] },
    curves: { ab: { kind: "line", a: "a", b: "b" }, ac: { kind: "line", a: "a", b: "c" } },
    constraints: ["coincident a origin", "horizontal ab"],
    dimensions: { d1: "angle ab ac = 200" },
  });
  // The second run starts from a solved sketch, so any difference would mean that a met angle is
  // still taken for a missing one.
  const once = await sketchSolver.solve({ sketch });
  const again = await sketchSolver.solve({ sketch: once.sketch });
  expect(again.sketch).toEqual(once.sketch);
  const [, , c = [0, 0]] = pointsOf(again.sketch);
  expect(dist2(c, [0, 0])).toBeCloseTo(Math.hypot(40, 10), 6);
});
