/*
 * Measures how long the solver takes for sketches of several sizes and shapes, and reports the
 * medians against a yardstick or against each other. Each test builds a sketch and a function that
 * turns a run's number into a request. `timeOf` solves these requests until the engine is warm and
 * takes the median of the last round. `resized` varies the values and `dragged` the target, so
 * that a run doesn't merely confirm the last one.
 */
import { expect, test } from "vitest";

import { directionAt, rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { addCircle, addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { linearSketchPattern } from "#foundation/sketch-edit/copy/linear-pattern.ts";
import { report } from "#test/support/bench/report.ts";
import { NUMBERS, reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { writtenSketch } from "#test/support/sketch/written-sketch.ts";

import type { SolveRequest } from "./solve-request.ts";

/** Milliseconds until the engine has compiled what a solve needs; small sketches take hundreds of runs for that. */
const WARM_UP = 1000;

/** The median that the solver takes once it is warm, in milliseconds. */
async function timeOf(requestOf: (run: number) => SolveRequest, expected = "ok"): Promise<number> {
  // An odd number of runs, so that one of them is the median.
  const requests = Array.from({ length: 21 }, (_, run) => requestOf(run));
  const solveAll = () => Promise.all(requests.map((request) => sketchSolver.solve(request)));
  const warmUntil = performance.now() + WARM_UP;
  // Repeats the whole round until the time is up and then solves once more. The results of that
  // last round alone are counted.
  const whenWarm = async (): ReturnType<typeof solveAll> => {
    await solveAll();
    return performance.now() < warmUntil ? whenWarm() : solveAll();
  };
  const results = await whenWarm();
  // A refusal may be much quicker than a solve, so its time mustn't pass for one.
  for (const { status } of results) expect(status).toBe(expected);
  // Index 10 has ten of the 21 times on either side. The solver's own `ms` is used, which leaves
  // out the wait for the other requests of the round.
  return results.map(({ ms }) => ms).toSorted((a, b) => a - b)[10] ?? Infinity;
}

/** Every run with other values, so that everything has to move. */
const resized =
  (sketch: Sketch) =>
  (run: number): SolveRequest => {
    // Run 0 adds 0.1 % and run 20 adds 2.1 %, so a width of 80 becomes 80.08 to 81.68.
    const grow = (value: number): number => value * (1 + (run + 1) / 1000);
    const dimensions = sketch.dimensions.map((each) => Object.assign({}, each, { value: grow(each.value) }));
    return { sketch: { ...sketch, dimensions } };
  };

/**
 * The sketch object and the point stay the same while the target moves on by (0.1, 0.05) a run. A
 * solver that keeps what it settled for a drag, as `createSketchSolver` does, can therefore use it
 * again, and what is timed is a step and not the start.
 */
const dragged =
  (sketch: Sketch, pointId: string, target: Vec2) =>
  (run: number): SolveRequest => ({ sketch, drag: [{ pointId, target: add2(target, [run / 10, run / 20]) }] });

/**
 * Lays them out 20 to a row, 12 apart and 9 from row to row. At 7 by 5 each they don't touch:
 * number 21 starts at (13, 10).
 */
function rectangles(count: number): Sketch {
  let sketch = EMPTY_SKETCH;
  for (let i = 0; i < count; i++) {
    const corner: Vec2 = [(i % 20) * 12 + 1, Math.floor(i / 20) * 9 + 1];
    // Every second one isn't held in place, so the sketch keeps some freedom.
    ({ sketch } = addRectangle(sketch, corner, add2(corner, [7, 5]), { position: i % 2 === 0, size: true }));
  }
  return sketch;
}

/** A closed outline in which every line runs into an arc and every arc into a line, aslant. */
function roundedPolygon(sides: number): Sketch {
  // The centres lie on a circle whose radius is the number of sides, with an arc of radius 4
  // around each. An arc ends in the direction halfway to the next centre, where the next arc
  // starts. The line between them is therefore at right angles to both radii, and all tangents
  // hold before anything is solved.
  const points: Record<string, Vec2> = {};
  const curves: NonNullable<Parameters<typeof writtenSketch>[0]["curves"]> = {};
  const written: string[] = [];
  for (let i = 0; i < sides; i++) {
    const at = (corner: number): Vec2 => directionAt((2 * Math.PI * corner) / sides + 0.1);
    const center = scale2(at(i), sides);
    points[`c${i}`] = center;
    points[`s${i}`] = add2(center, scale2(at(i - 0.5), 4));
    points[`e${i}`] = add2(center, scale2(at(i + 0.5), 4));
    // The last side leads back to the first arc and closes the outline.
    const next = (i + 1) % sides;
    Object.assign(curves, {
      [`a${i}`]: { kind: "arc", center: `c${i}`, start: `s${i}`, end: `e${i}` },
      [`l${i}`]: { kind: "line", a: `e${i}`, b: `s${next}` },
    });
    written.push(`tangent a${i} l${i}`, `tangent l${i} a${next}`);
  }
  return writtenSketch({ points, curves, constraints: written, dimensions: { d1: "radius a0 = 4" } });
}

test("a plate with holes", async () => {
  // A plate of 80 by 50, with the centre of each hole 10 from the two nearest edges.
  let sketch = addRectangle(EMPTY_SKETCH, [3, 4], [83, 54], { position: true, size: true }).sketch;
  for (const center of [
    [13, 14],
    [73, 14],
    [73, 44],
    [13, 44],
  ] as const) {
    ({ sketch } = addCircle(sketch, center, 3, { position: true, size: true }));
  }
  reportAgainstYardstick("solving a plate with holes", await timeOf(resized(sketch)), 2, NUMBERS);
});

test("300 rectangles", async () =>
  reportAgainstYardstick("solving 300 rectangles", await timeOf(resized(rectangles(300))), 200, NUMBERS));

test("20 × 20 holes in a pattern", async () => {
  const { sketch, circleId } = addCircle(EMPTY_SKETCH, [5, 6], 2, { position: true, size: true });
  // The second direction, (-1, 3), is at right angles to this one: 3 · -1 + 1 · 3 = 0. With 20
  // along each, the first hole included, that makes 400.
  const along = { direction: [3, 1], spacing: 7, count: 20 } as const;
  const pattern = linearSketchPattern(sketch, [circleId], along, { ...along, direction: [-1, 3] });
  reportAgainstYardstick(
    "solving 400 holes in a pattern",
    await timeOf(resized(pattern?.sketch ?? EMPTY_SKETCH)),
    20,
    NUMBERS,
  );
});

// 125 rectangles have 500 lines, but the dragged point is tied to those of its own rectangle. The
// time shows whether the others are left out of a step.
test("a drag step among 500 curves that stand apart", async () => {
  reportAgainstYardstick(
    "a drag step among 500 curves",
    await timeOf(dragged(rectangles(125), "p6", [30, 10])),
    3,
    NUMBERS,
  );
});

// 250 arcs and 250 lines hang together through their tangents, so here a step can't be confined to
// a few curves.
test("a drag step in an outline of 500 curves", async () => {
  reportAgainstYardstick(
    "a drag step in an outline of 500 curves",
    await timeOf(dragged(roundedPolygon(250), "e3", [260, 30])),
    100,
    NUMBERS,
  );
});

/**
 * Goes right and up by turns: (0, 0), (5, 0), (5, 5), (10, 5), all turned by 0.3 so that no line
 * is level or upright.
 */
const stairCorner = (i: number): Vec2 => rotate2([5 * Math.ceil(i / 2), 5 * Math.floor(i / 2)], 0.3);

/** Stairs of equal lines, aslant, each at a right angle to the one before. */
function stairs(count: number, added: string): Sketch {
  const numbers = Array.from({ length: count }, (_, i) => i);
  return writtenSketch({
    points: Object.fromEntries([...numbers, count].map((i) => [`p${i}`, stairCorner(i)])),
    curves: Object.fromEntries(numbers.map((i) => [`l${i}`, { kind: "line", a: `p${i}`, b: `p${i + 1}` }] as const)),
    constraints: [
      ...numbers.slice(1).flatMap((i) => [`perpendicular l${i - 1} l${i}`, `equal l${i - 1} l${i}`]),
      added,
    ],
  });
}

// Lines an even number of steps apart are parallel through the right angles between them, so l10
// and l312 are so already and the constraint is refused. Fixing p0 at the origin takes the same
// stairs and adds something new.
test("an implied constraint among 400 connected lines", async () => {
  // The cheapest edit there is: it moves nothing.
  const [accepted, implied] = [stairs(400, "coincident p0 origin"), stairs(400, "parallel l10 l312")];
  const reference = await timeOf(() => ({ sketch: accepted }));
  const ours = await timeOf(() => ({ sketch: implied }), "overconstrained");
  report({ what: "Refusing a constraint among 400 lines", ours, reference, referenceIs: "accepting one", limit: 5 });
});

/** A comb with so many lines, whose teeth get narrower by twice the slant. */
function comb(lines: number, slant: number): Sketch {
  // Four corners belong to the base and four to each tooth: 100 lines make 24 teeth and a width of
  // 245.
  const teeth = lines / 4 - 1;
  // Runs around the outline, along the base and back over the teeth from right to left. With a
  // slant of 1 a tooth is 5 wide at its foot and 3 at its top.
  const corners: readonly Vec2[] = [
    [0, 0],
    [teeth * 10 + 5, 0],
    [teeth * 10 + 5, 10],
    ...Array.from({ length: teeth }, (_, i) => (teeth - i) * 10).flatMap((x): readonly Vec2[] => [
      [x, 10],
      [x - slant, 30],
      [x - 5 + slant, 30],
      [x - 5, 10],
    ]),
    [0, 10],
  ];
  // The corner after the last one is the first.
  const next = (i: number): Vec2 => corners[(i + 1) % corners.length] ?? [0, 0];
  return writtenSketch({
    points: Object.fromEntries(corners.map((corner, i) => [`p${i}`, corner])),
    curves: Object.fromEntries(
      corners.map((_, i) => [`l${i}`, { kind: "line", a: `p${i}`, b: `p${(i + 1) % corners.length}` }] as const),
    ),
    constraints: [
      "coincident p0 origin",
      ...corners.flatMap(([, y], i) => (y === next(i)[1] ? `horizontal l${i}` : [])),
      ...corners.flatMap(([x], i) => (x === next(i)[0] ? `vertical l${i}` : [])),
    ],
    dimensions: { width: `distance l0 = ${teeth * 10 + 5}` },
  });
}

// The width is the one dimension, so it alone grows. Slanting sides get neither `horizontal` nor
// `vertical` and leave the solver more to decide than upright ones.
test.each([
  [100, "slanting", 1, 13.5],
  [200, "slanting", 1, 36],
  [100, "upright", 0, 5],
  [200, "upright", 0, 23],
])("another width for an outline of %i lines, half of them %s", async (lines, sides, slant, aim) =>
  reportAgainstYardstick(
    `resizing an outline of ${lines} lines, half of them ${sides}`,
    await timeOf(resized(comb(lines, slant))),
    aim,
    NUMBERS,
  ),
);
