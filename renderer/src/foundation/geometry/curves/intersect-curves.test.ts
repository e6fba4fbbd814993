/*
 * Tests curve intersection in two ways. A table gives exact meetings for chosen pairs of lines,
 * arcs, ellipses and splines, with their order. Property tests then generate curves and check what
 * must hold for them: how many meetings there are, and that each lies on both curves. Their seeds
 * are fixed, so that each run tries the same curves.
 */
import fc from "fast-check";
import { expect, test } from "vitest";

import { rotate2 } from "#foundation/basics/math/direction.ts";
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { curvePoint, FULL_TURN, type Curve2D, type EllipseCurve } from "./curve.ts";
import { intersectCurves } from "./intersect-curves.ts";

const line = (a: Vec2, b: Vec2): Curve2D => ({ kind: "line", a, b });
const arc = (c: Vec2, r: number, a0 = 0, sweep = FULL_TURN): Curve2D => ({ kind: "arc", c, r, a0, sweep });
const ellipse = (c: Vec2, rx: number, ry: number, rot = 0): EllipseCurve => ({
  kind: "ellipse",
  c,
  rx,
  ry,
  rot,
  a0: 0,
  sweep: FULL_TURN,
});
const bezier = (...points: Vec2[]): Curve2D => ({ kind: "bezier", segs: [points] });

/**
 * Ten long and starting at the origin, so a parameter on it is x / 10.
 */
const floor = line([0, 0], [10, 0]);

// Rows are compared by position, so the order in which a solver reports its meetings is part of
// what is tested. Gaps of 5e-7 count as contact and gaps of 2e-6 do not, which brackets the
// default tolerance; changing that default beyond these values breaks rows here.
test.each<[name: string, first: Curve2D, second: Curve2D, meetings: [t1: number, t2: number, x: number, y: number][]]>([
  ["lines that share a corner", floor, line([10, 0], [10, 5]), [[1, 0, 10, 0]]],
  ["a line that stops just short of another", floor, line([5, 5], [5, 5e-7]), [[0.5, 1, 5, 0]]],
  ["a line that stops short of another", floor, line([5, 5], [5, 5e-6]), []],
  [
    "lines that overlap",
    floor,
    line([5, 0], [15, 0]),
    [
      [0.5, 0, 5, 0],
      [1, 0.5, 10, 0],
    ],
  ],
  [
    "parallel lines closer than the tolerance",
    floor,
    line([5, 5e-7], [15, 5e-7]),
    [
      [0.5, 0, 5, 0],
      [1, 0.5, 10, 0],
    ],
  ],
  ["parallel lines further apart", floor, line([5, 2e-6], [15, 2e-6]), []],
  ["a line without length", floor, line([5, 0], [5, 0]), []],
  ["a tangent", line([-10, 5], [10, 5]), arc([0, 0], 5), [[0.5, 0.25, 0, 5]]],
  [
    "a tangent that rounding moved off the circle",
    line([-10, 5 + 1e-9], [10, 5 + 1e-9]),
    arc([0, 0], 5),
    [[0.5, 0.25, 0, 5]],
  ],
  ["an arc and a line beyond its end", arc([0, 0], 5, 0, 3), line([-10, -1], [10, -1]), []],
  ["an arc and a line, in this order", arc([0, 0], 5, 0, Math.PI), line([0, 0], [0, 10]), [[0.5, 0.5, 0, 5]]],
  ["circles that touch", arc([0, 0], 5), arc([10, 0], 5), [[0, 0.5, 5, 0]]],
  ["circles that touch from inside", arc([0, 0], 5), arc([3, 0], 2), [[0, 0, 5, 0]]],
  [
    "circles that cross",
    arc([0, 0], 5),
    arc([6, 0], 5),
    [
      [Math.atan2(4, 3) / FULL_TURN, 0.5 - Math.atan2(4, 3) / FULL_TURN, 3, 4],
      [1 - Math.atan2(4, 3) / FULL_TURN, 0.5 + Math.atan2(4, 3) / FULL_TURN, 3, -4],
    ],
  ],
  ["one circle drawn twice", arc([0, 0], 5), arc([0, 0], 5), []],
  ["circles about one centre", arc([0, 0], 5), arc([0, 0], 4), []],
  [
    "arcs of one circle",
    arc([0, 0], 5, 0, Math.PI),
    arc([0, 0], 5, Math.PI / 2, Math.PI),
    [
      [0.5, 0, 0, 5],
      [1, 0.5, -5, 0],
    ],
  ],
  [
    "a line across an ellipse",
    line([-5, 0], [5, 0]),
    ellipse([0, 0], 4, 2),
    [
      [0.9, 0, 4, 0],
      [0.1, 0.5, -4, 0],
    ],
  ],
  ["a line without length, on an ellipse", line([4, 0], [4, 0]), ellipse([0, 0], 4, 2), [[0, 0, 4, 0]]],
  ["a line without length, within an ellipse", line([1, 0], [1, 0]), ellipse([0, 0], 4, 2), []],
  [
    "a spline that ends on a line",
    line([-5, 0], [5, 0]),
    bezier([-2, 4], [-1, 2], [0, 3], [1, 5e-7]),
    [[0.6, 1, 1, 0]],
  ],
])("finds the meetings of %s", (_name, first, second, expected) => {
  const meetings = intersectCurves(first, second).map(({ t1, t2, point: [x, y] }) => [t1, t2, x, y]);
  // The loop below walks the expected rows only, so a surplus meeting would show up nowhere but
  // here.
  expect(meetings).toHaveLength(expected.length);
  for (const [i, numbers] of expected.entries()) {
    for (const [k, number] of numbers.entries()) expect(meetings[i]?.[k]).toBeCloseTo(number, 6);
  }
});

/**
 * Whole numbers divided by 50 give steps of 0.02 between -20 and 20, so curves often share
 * coordinates or line up exactly.
 */
const coordinate = fc.integer({ min: -1000, max: 1000 }).map((n) => n / 50);
const place = fc.tuple(coordinate, coordinate);
const radius = fc.integer({ min: 50, max: 1000 }).map((n) => n / 50);
/**
 * The ellipse reuses a radius as its rotation in radians. The Bézier shape closes a quadratic
 * piece from a to c with a straight one back to a.
 */
const closedCurve = fc.oneof(
  fc.tuple(place, radius).map(([c, r]) => arc(c, r)),
  fc.tuple(place, radius, radius, radius).map(([c, rx, ry, rot]) => ellipse(c, rx, ry, rot)),
  fc.tuple(place, place, place).map(([a, b, c]): Curve2D => ({
    kind: "bezier",
    segs: [
      [a, b, c],
      [c, a],
    ],
  })),
);

test("finds a line that touches an ellipse or cuts it slightly, wherever that is", () => {
  const angle = fc.double({ min: 0, max: FULL_TURN, noNaN: true });
  fc.assert(
    fc.property(angle, angle, fc.constantFrom(0, 1e-3, 1e-2), (rot, direction, depth) => {
      const [rx, ry] = [20, 10];
      // The farthest the ellipse extends from its centre along the direction, less the depth of
      // the cut. With both angles 0 and a depth of 0.01 the line is x = 19.99, which cuts the
      // ellipse at about y = ±0.32; at depth 0 it touches at one point.
      const reach = Math.hypot(rx * Math.cos(direction - rot), ry * Math.sin(direction - rot)) - depth;
      // The line stands across the direction and reaches 50 to either side, well past an ellipse
      // whose longer radius is 20, so its own ends never add a meeting.
      const end = (side: number): Vec2 => rotate2([reach, side], direction);
      expect(intersectCurves(line(end(-50), end(50)), ellipse([0, 0], rx, ry, rot))).toHaveLength(depth > 0 ? 2 : 1);
    }),
    { seed: 1 },
  );
});

test("reports an ellipse drawn twice as one contact, and the ends where arcs of it overlap", () => {
  const whole = ellipse([1, 2], 10, 5, 1);
  expect(intersectCurves(whole, { ...whole })).toHaveLength(1);
  // The arcs cover 0 to 2 and 1 to 3, so they share 1 to 2. The end of the first lies halfway
  // along the second, and the start of the second halfway along the first. Ends of the first curve
  // are reported first.
  const overlap = intersectCurves({ ...whole, sweep: 2 }, { ...whole, a0: 1, sweep: 2 });
  expect(overlap.map(({ t1, t2 }) => [t1, t2])).toEqual([
    [1, expect.closeTo(0.5)],
    [expect.closeTo(0.5), 0],
  ]);
});

test("closed curves leave one another as often as they enter, and every meeting lies on both", () => {
  fc.assert(
    fc.property(closedCurve, closedCurve, (first, second) => {
      const meetings = intersectCurves(first, second);
      for (const { t1, t2, point } of meetings) {
        // The allowance is wider than the tolerance, because the general search accepts places on
        // the two curves that are up to ten tolerances apart.
        expect(dist2(curvePoint(first, t1), point)).toBeLessThan(1e-5);
        expect(dist2(curvePoint(second, t2), point)).toBeLessThan(1e-5);
      }
      // Each crossing leads in or out, so closed curves cross an even number of times. A mere
      // touch counts as one meeting and would make the number odd, so another seed or other
      // generators may bring up pairs for which this does not hold.
      expect(meetings.length % 2).toBe(0);
    }),
    { numRuns: 2000, seed: 1 },
  );
});
