/*
 * Checks what constraints and dimensions do to a solved sketch. Every row of the two tables names
 * a written sketch, something to add to it, the degrees of freedom that this takes and the
 * measures that must then be zero. The test solves the sketch without and with the addition,
 * compares the freedom left and measures the second result by its points and circle radii. Rows
 * share their sketches, so moving one written point changes the start of many rows.
 */
import { expect, test } from "vitest";

import { cross2, dist2, dot2, length2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { curveTangent, ellipseAngleOf, ellipsePointAtAngle } from "#foundation/geometry/curves/curve.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { ellipseFromPoints, entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** Measures a solved sketch by the ids of its points, without the solver's own formulas. */
function measuresOf(sketch: Sketch) {
  const entities = entityMap(sketch);
  // A missing point gives NaN, which spreads through the measures and fails toBeCloseTo, so a
  // mistyped id can't pass as zero.
  const at = (id: string): Vec2 => pointOf(entities, id) ?? [Number.NaN, Number.NaN];
  const way = (from: string, to: string): Vec2 => sub2(at(to), at(from));
  const length = (from: string, to: string): number => length2(way(from, to));
  return {
    at,
    way,
    length,
    radius(id: string): number {
      const entity = entities.get(id);
      return entity?.kind === "circle" ? entity.radius : Number.NaN;
    },
    /** The angle from one way to another, in degrees counter-clockwise. */
    turn(a: string, b: string, c: string, d: string): number {
      const first = way(a, b);
      const second = way(c, d);
      // Both products together keep the sign: from [1, 0] to [0, 1] they are 1 and 0, which gives
      // 90, and the other way round -90.
      return (Math.atan2(cross2(first, second), dot2(first, second)) * 180) / Math.PI;
    },
    // The cross product is the area of a parallelogram on ab; divided by the base it leaves the
    // height. The side is lost, and a line without length gives NaN.
    fromLine: (point: string, a: string, b: string): number =>
      Math.abs(cross2(way(a, b), way(a, point))) / length(a, b),
    // Compares the point with the one on the ellipse at its own angle. That need not be the
    // nearest one, but the rows only ask for zero.
    fromEllipse(point: string, center: string, major: string, minor: string): number {
      const ellipse = ellipseFromPoints(at(center), at(major), at(minor));
      return dist2(at(point), ellipsePointAtAngle(ellipse, ellipseAngleOf(ellipse, at(point))));
    },
    /** How far a line misses touching an ellipse. */
    touchEllipse(a: string, b: string, center: string, major: string, minor: string): number {
      // Crossed with the line and divided by its length, a half axis tells how far it reaches
      // towards the line; the hypotenuse of both is the reach of the ellipse. For half axes [2, 0]
      // and [0, 1] and a level line these are 0 and 1, so it touches at a distance of 1 from the
      // centre.
      const [along, across] = [way(center, major), way(center, minor)].map((axis) => cross2(axis, way(a, b)));
      return (
        Math.abs(cross2(way(a, center), way(a, b))) / length(a, b) - Math.hypot(along ?? 0, across ?? 0) / length(a, b)
      );
    },
    /** How much two curves bend apart at a common end. */
    kink(first: string, second: string, joint: string): number {
      const [a, b] = [first, second].map((id): Vec2 => {
        const entity = entities.get(id);
        const curve = entity && entityCurve(entities, entity);
        // A curve that doesn't start at the joint is taken to end there.
        return curve ? curveTangent(curve, entityEndpoints(entity)?.[0] === joint ? 0 : 1) : [Number.NaN, Number.NaN];
      });
      // Zero also for opposite tangents, as where round and fit both start at their joint.
      return a && b ? cross2(a, b) : Number.NaN;
    },
  };
}

type Measures = ReturnType<typeof measuresOf>;

/**
 * Without the const assertion the kind would widen to string and the sketches below would no
 * longer satisfy WrittenSketch.
 */
const ellipticArc = (center: string, major: string, minor: string, start: string, end: string) =>
  ({ kind: "ellipticArc", center, major, minor, start, end }) as const;

/**
 * As drawn, ab goes [8, 3] and cd [9, 2.5]: neither level, nor parallel, nor equally long, so such
 * rows pass only if the solver moves something.
 */
const lines = {
  points: { a: [1, 2], b: [9, 5], c: [3, -4], d: [12, -1.5] },
  curves: { ab: line("a", "b"), cd: line("c", "d") },
} satisfies WrittenSketch;
/**
 * A circle adds its radius to the two coordinates of its centre, which is why fixing big takes 3.
 */
const circles = {
  points: { a: [1, 2], b: [9, 5], c: [3, -4], d: [12, -1.5] },
  curves: { ab: line("a", "b"), big: circle("c", 5), small: circle("d", 3) },
} satisfies WrittenSketch;
/**
 * A chain: the line ends at a, first runs on to m, second to q and third to r, around the line's
 * other end. As written, a is 6.02 from o but m only 5.51, so points have to move even without the
 * addition.
 */
const arcs = {
  points: { a: [1, 2], b: [9, 5], o: [1.5, 8], m: [7, 8.3], p: [12, 9], q: [12.5, 3.5], r: [16, 1] },
  curves: { ba: line("b", "a"), first: arc("o", "a", "m"), second: arc("p", "m", "q"), third: arc("b", "q", "r") },
} satisfies WrittenSketch;
/**
 * main ends at e, where bent starts, and sf leaves from s, so these pairs are measured by their
 * kink. round lies on the same axes as main; hf shares no point with it and has to touch the
 * ellipse itself.
 */
const ellipses = {
  points: {
    o: [3, 1],
    m: [9, 4],
    n: [1.6, 4.1],
    s: [8, 6],
    e: [-1, 3],
    f: [12, 12],
    g: [-6, 4],
    h: [-4, 9],
    i: [-5, 1],
    j: [-9, 2],
  },
  curves: {
    main: ellipticArc("o", "m", "n", "s", "e"),
    bent: ellipticArc("g", "h", "i", "e", "j"),
    round: { kind: "ellipse", center: "o", major: "m", minor: "n" },
    sf: line("s", "f"),
    hf: line("h", "f"),
  },
} satisfies WrittenSketch;
/**
 * ea, round and fit meet at a, fit and control at c; the kinks are measured there.
 */
const splines = {
  points: {
    a: [0, 0],
    b: [4, 3],
    c: [9, 2],
    d: [12, 5],
    e: [-3, 4],
    f: [-2, -5],
    g: [3, -3],
    h: [1.5, 2],
    i: [8, 3.5],
    j: [20, 8],
    k: [14, 5],
  },
  curves: {
    fit: { kind: "spline", mode: "fit", points: ["a", "b", "c"], handles: ["h", "i"] },
    control: { kind: "spline", mode: "control", points: ["c", "d", "k", "j"] },
    ea: line("e", "a"),
    round: arc("f", "a", "g"),
  },
} satisfies WrittenSketch;

/**
 * These constraints are there in both solves, so what they take isn't counted in the row. They
 * replace any that the sketch had.
 */
const holding = (written: WrittenSketch, ...constraints: readonly string[]): WrittenSketch => ({
  ...written,
  constraints,
});

/** What is asked, the degrees of freedom that it takes, and what is zero where it holds. */
type Case = readonly [ask: string, sketch: WrittenSketch, takes: number, rest: (m: Measures) => readonly number[]];

/**
 * A relation takes one degree of freedom for each independent equation: coincidence one per
 * coordinate, symmetry about a line one for the right angle and one for the equal distances.
 */
const constraints: readonly Case[] = [
  ["coincident a c", lines, 2, (m) => m.way("a", "c")],
  ["horizontal ab", lines, 1, (m) => [m.way("a", "b")[1]]],
  ["horizontal b c", lines, 1, (m) => [m.way("b", "c")[1]]],
  ["vertical ab", lines, 1, (m) => [m.way("a", "b")[0]]],
  ["vertical origin d", lines, 1, (m) => [m.at("d")[0]]],
  ["parallel ab cd", lines, 1, (m) => [m.turn("a", "b", "c", "d")]],
  ["perpendicular ab cd", lines, 1, (m) => [Math.abs(m.turn("a", "b", "c", "d")) - 90]],
  ["equal ab cd", lines, 1, (m) => [m.length("a", "b") - m.length("c", "d")]],
  ["fixed ab", lines, 4, (m) => [...sub2(m.at("a"), [1, 2]), ...sub2(m.at("b"), [9, 5])]],
  ["midpoint c ab", lines, 2, (m) => sub2(m.way("a", "c"), m.way("c", "b"))],
  ["symmetric a b c", lines, 2, (m) => sub2(m.way("a", "c"), m.way("c", "b"))],
  [
    "symmetric a b cd",
    lines,
    2,
    (m) => [Math.abs(m.turn("a", "b", "c", "d")) - 90, m.fromLine("a", "c", "d") - m.fromLine("b", "c", "d")],
  ],
  // The image of an end of the axis is that end itself.
  ["symmetric a d cd", lines, 2, (m) => m.way("a", "d")],
  ["translate a b c d", lines, 2, (m) => sub2(m.way("a", "b"), m.way("c", "d"))],
  ["translate a b c a", lines, 2, (m) => sub2(m.way("a", "b"), m.way("c", "a"))],
  ["rotate a b c 50", lines, 2, (m) => [m.turn("c", "a", "c", "b") - 50, m.length("c", "a") - m.length("c", "b")]],
  ["pointOnObject c ab", lines, 1, (m) => [m.fromLine("c", "a", "b")]],
  ["pointOnObject a big", circles, 1, (m) => [m.length("a", "c") - m.radius("big")]],
  ["equal big small", circles, 1, (m) => [m.radius("big") - m.radius("small")]],
  ["fixed big", circles, 3, (m) => [m.radius("big") - 5, ...sub2(m.at("c"), [3, -4])]],
  ["concentric big small", circles, 2, (m) => m.way("c", "d")],
  ["tangent ab big", circles, 1, (m) => [m.fromLine("c", "a", "b") - m.radius("big")]],
  // Where a point is held on both, they touch there.
  ["tangent ab big", holding(circles, "pointOnObject a big"), 1, (m) => [m.fromLine("c", "a", "b") - m.radius("big")]],
  [
    "tangent ab big",
    holding(circles, "pointOnObject d big", "midpoint d ab"),
    1,
    (m) => [m.fromLine("c", "a", "b") - m.radius("big")],
  ],
  ["tangent ba second", holding(arcs, "coincident a q"), 1, (m) => [m.fromLine("p", "a", "b") - m.length("p", "m")]],
  ["tangent hf round", holding(ellipses, "pointOnObject f round"), 1, (m) => [m.touchEllipse("h", "f", "o", "m", "n")]],
  ["tangent small big", circles, 1, (m) => [m.length("c", "d") - m.radius("small") - m.radius("big")]],
  ["tangent ba first", arcs, 1, (m) => [m.kink("ba", "first", "a")]],
  ["tangent first second", arcs, 1, (m) => [m.kink("first", "second", "m")]],
  ["tangent second ba", arcs, 1, (m) => [m.fromLine("p", "a", "b") - m.length("p", "m")]],
  ["tangent first third", arcs, 1, (m) => [m.length("o", "b") - m.length("o", "a") - m.length("b", "q")]],
  ["equal first second", arcs, 1, (m) => [m.length("o", "a") - m.length("p", "m")]],
  ["pointOnObject r first", arcs, 1, (m) => [m.length("o", "r") - m.length("o", "a")]],
  ["tangent main sf", ellipses, 1, (m) => [m.kink("main", "sf", "s")]],
  ["tangent bent main", ellipses, 1, (m) => [m.kink("main", "bent", "e")]],
  ["tangent round hf", ellipses, 1, (m) => [m.touchEllipse("h", "f", "o", "m", "n")]],
  ["pointOnObject f main", ellipses, 1, (m) => [m.fromEllipse("f", "o", "m", "n")]],
  ["tangent ea fit", splines, 1, (m) => [m.kink("ea", "fit", "a")]],
  ["tangent round fit", splines, 1, (m) => [m.kink("round", "fit", "a")]],
  ["tangent fit control", splines, 1, (m) => [m.kink("fit", "control", "c")]],
];

/**
 * ab rises at 20.6 degrees and cd at 15.5, so the turn from cd to ab becomes 40 and that from ab
 * to cd -40. Likewise c lies left of b, at 3 against 9, so a horizontal distance of 3 leaves a way
 * of -3.
 */
const dimensions: readonly Case[] = [
  ["distance ab = 20", lines, 1, (m) => [m.length("a", "b") - 20]],
  ["distance a d = 20", lines, 1, (m) => [m.length("a", "d") - 20]],
  ["distance a cd = 9", lines, 1, (m) => [m.fromLine("a", "c", "d") - 9]],
  ["distance cd a = 9", lines, 1, (m) => [m.fromLine("a", "c", "d") - 9]],
  ["distance ab cd = 9", lines, 1, (m) => [m.fromLine("a", "c", "d") - 9]],
  // Each keeps the side on which the second point lies, and the angle its sense.
  ["horizontalDistance ab = 3", lines, 1, (m) => [m.way("a", "b")[0] - 3]],
  ["horizontalDistance b c = 3", lines, 1, (m) => [m.way("b", "c")[0] + 3]],
  ["verticalDistance origin c = 7", lines, 1, (m) => [m.at("c")[1] + 7]],
  ["verticalDistance a b = 0", lines, 1, (m) => [m.way("a", "b")[1]]],
  ["angle cd ab = 40", lines, 1, (m) => [m.turn("c", "d", "a", "b") - 40]],
  ["angle ab cd = 40", lines, 1, (m) => [m.turn("a", "b", "c", "d") + 40]],
  ["radius big = 2", circles, 1, (m) => [m.radius("big") - 2]],
  ["diameter small = 9", circles, 1, (m) => [m.radius("small") - 4.5]],
  ["radius first = 8", arcs, 1, (m) => [m.length("o", "a") - 8, m.length("o", "m") - 8]],
  ["diameter second = 8", arcs, 1, (m) => [m.length("p", "q") - 4]],
  ["distance o n = 9", ellipses, 1, (m) => [m.length("o", "n") - 9, m.fromEllipse("s", "o", "m", "n")]],
];

test.each([...constraints, ...dimensions])("%s", async (ask, written, takes, rest) => {
  const before = await sketchSolver.solve({ sketch: writtenSketch(written) });
  // An equals sign marks a dimension. The spread below replaces the whole list of constraints, so
  // those already held are named again.
  const asked = ask.includes("=")
    ? { dimensions: { d1: ask } }
    : { constraints: [...(written.constraints ?? []), ask] };
  const result = await sketchSolver.solve({ sketch: writtenSketch({ ...written, ...asked }) });
  expect(result).toMatchObject({ status: "ok", dof: before.dof - takes });
  // Six digits let an error be less than 0.0000005.
  for (const error of rest(measuresOf(result.sketch))) expect(error).toBeCloseTo(0, 6);
});
