/*
 * Offsets the curve x of small sketches, mostly with all that is joined to it, and checks the
 * shape and freedom of the result. Loops of several kinds are run around on both sides, followed
 * by cases where corners, tips or roundings need care, and by requests that have to be refused.
 * Sides are chosen through offsetOutsideSign where they matter, since the sign of a distance
 * depends on the direction of x.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { curveLength, sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { sketchCurves, type SketchCurve } from "#foundation/model/sketch/entity-curves.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { aslantSketch, expectToHold } from "#test/support/sketch/edited-sketch.ts";
import { arc, fit, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { sketchCurveChain } from "../chain.ts";

import { offsetSketchCurves } from "./offset-curves.ts";
import { offsetOutsideSign } from "./outside-sign.ts";

const corners = { a: [0, 0], b: [20, 10], c: [30, 0], d: [20, -10] } as const;

/** Loops that hold the curve x, drawn in both directions. */
const loops = {
  rectangle: {
    points: { a: [0, 0], b: [40, 0], c: [40, 20], d: [0, 20] },
    curves: { x: line("a", "b"), m: line("c", "b"), n: line("c", "d"), o: line("d", "a") },
  },
  "half disc": { points: { a: [-10, 0], b: [10, 0], o: [0, 0] }, curves: { x: line("b", "a"), m: arc("o", "b", "a") } },
  lens: {
    points: { a: [0, -8], b: [0, 8], o: [6, 0], q: [-6, 0] },
    curves: { x: arc("o", "b", "a"), m: arc("q", "a", "b") },
  },
  disc: { points: { o: [0, 0] }, curves: { x: { kind: "circle", center: "o", radius: 5 } } },
  ellipse: {
    points: { o: [0, 0], s: [50, 0], e: [0, 20] },
    curves: { x: { kind: "ellipse", center: "o", major: "s", minor: "e" } },
  },
  "drop of one spline": { points: corners, curves: { x: fit("a", "d", "c", "b", "a") } },
  "leaf of two splines": { points: corners, curves: { x: fit("a", "d", "c"), m: fit("a", "b", "c") } },
  "sail of lines and a spline": {
    points: corners,
    curves: { x: line("c", "b"), m: fit("a", "d", "c"), n: line("a", "b") },
  },
} satisfies Readonly<Record<string, WrittenSketch>>;

/**
 * The tests name their starting curve x because the request asks for that id.
 */
const offset = (sketch: Sketch, distance: number, single = false) =>
  offsetSketchCurves(sketch, [{ curveId: "x", distance, single }]);

/** Nothing is constrained: what is joined shares its points. */
function freedomOf({ entities }: Sketch): number {
  // A point has two coordinates and a circle adds its radius. An arc takes one away, as both its
  // ends are equally far from the centre, and so does an ellipse, whose axes are perpendicular.
  // Four corners give 8, a circle 2 + 1 = 3, an ellipse 6 - 1 = 5.
  const count = (...kinds: readonly string[]) => entities.filter(({ kind }) => kinds.includes(kind)).length;
  return 2 * count("point") + count("circle") - count("arc", "ellipse");
}

const total = (curves: readonly SketchCurve[]): number =>
  curves.reduce((sum, { curve }) => sum + curveLength(curve), 0);

const bothSides = Object.entries(loops).flatMap(([name, written]) => [
  [name, "outside", 2, written] as const,
  [name, "inside", -2, written] as const,
]);

it.each(bothSides)("runs around a %s on the %s", async (_name, _side, outwards, written) => {
  const sketch = aslantSketch(written);
  const old = sketchCurves(sketch);
  const distanceTo = (point: Vec2) => Math.min(...old.map(({ curve }) => closestPointOnCurve(curve, point).distance));
  // If the offset is refused, the fallback has no selection, so the expected number of curves
  // below isn't reached and the test fails.
  const { sketch: edited, select = [] } = offset(sketch, outwards * offsetOutsideSign(sketch, "x")) ?? { sketch };
  const added = sketchCurves(edited).filter(({ id }) => select.includes(id));
  expect(added).toHaveLength(old.length);
  // Going outwards makes the loop longer and going inwards makes it shorter, which shows that the
  // right side was taken.
  expect(Math.sign(total(added) - total(old))).toBe(Math.sign(outwards));
  for (const { curve } of added) {
    expect(distanceTo(curvePoint(curve, 0.5))).toBeCloseTo(2, 3);
    // Corners may be further away, such as 2.83 at a square one outside, but nothing may come
    // closer than the distance. The bound leaves room for rounding.
    expect(Math.min(...sampleCurve(curve).map(distanceTo))).toBeGreaterThan(1.999);
  }
  // The new curves have to be joined to each other as the old ones were, not just lie in the right
  // places.
  expect(sketchCurveChain(edited, select[0] ?? "")).toHaveLength(old.length);
  expect(offsetOutsideSign(edited, select[0] ?? "")).not.toBe(0);
  await expectToHold(edited, freedomOf(edited));
});

it("closes the tips of a crescent, beyond which its curves never meet", async () => {
  // The radii are about 8.06 and 8.25, with centres 1 apart. Offset by 2, one grows and the other
  // shrinks, so one circle lies wholly within the other and they have no crossing.
  const sketch = aslantSketch({
    points: { a: [0, -8], b: [0, 8], o: [1, 0], q: [2, 0] },
    curves: { x: arc("o", "b", "a"), m: arc("q", "b", "a") },
  });
  const { sketch: edited, select = [] } = offset(sketch, 2 * offsetOutsideSign(sketch, "x")) ?? { sketch };
  const added = sketchCurves(edited).filter(({ id }) => select.includes(id));
  // A line closes the gap at each of the two tips.
  expect(added.map(({ entity }) => entity.kind)).toEqual(["arc", "line", "arc", "line"]);
  expect(offsetOutsideSign(edited, select[0] ?? "")).not.toBe(0);
  await expectToHold(edited, freedomOf(edited));
});

it("takes a line along with the arc that it runs into, or alone", () => {
  const sketch = aslantSketch({
    points: { a: [0, 0], b: [20, 0], o: [20, 7], c: [27, 7] },
    curves: { x: line("a", "b"), m: arc("o", "b", "c") },
  });
  for (const distance of [3, -3]) {
    const edit = offset(sketch, distance);
    // The four points and two curves that were there stay first and unchanged; what is new comes
    // after them.
    expect(edit?.sketch.entities.slice(0, 6)).toEqual(sketch.entities);
    expect(sketchCurveChain(edit?.sketch ?? sketch, edit?.select?.[0] ?? "").map(({ id }) => id)).toEqual(edit?.select);
    expect(edit?.select).toHaveLength(2);
    expect(offset(sketch, distance, true)?.select).toHaveLength(1);
  }
});

// The rounding has a radius of 1 and sits in the inner corner of an L, so an offset to the outside
// makes it smaller.
it("leaves a sharp corner for a rounding that is smaller than the distance", () => {
  const rounded = aslantSketch({
    points: { a: [0, 0], b: [30, 0], c: [30, 10], d: [11, 10], o: [11, 11], e: [10, 11], f: [10, 30], g: [0, 30] },
    curves: {
      x: line("a", "b"),
      m: line("b", "c"),
      n: line("c", "d"),
      p: arc("o", "e", "d"),
      q: line("e", "f"),
      r: line("f", "g"),
      s: line("g", "a"),
    },
  });
  const around = (distance: number): number => {
    const { sketch, select = [] } = offset(rounded, distance * offsetOutsideSign(rounded, "x")) ?? { sketch: rounded };
    return total(sketchCurves(sketch).filter(({ id }) => select.includes(id)));
  };
  // With sharp corners the outline measures 120, and each unit of distance adds 8, which gives 124
  // = 4 * 31 here. The rounding of radius 0.5 replaces two pieces of 0.5 with a quarter circle of
  // length pi / 4.
  expect(around(0.5)).toBeCloseTo(4 * 31 - 1 + Math.PI / 4);
  // The distance exceeds the radius, so no arc is left and the full 120 + 16 = 136 remains.
  expect(around(2)).toBeCloseTo(4 * 34);
});

it("runs around a projected slot, whose arcs have no exact centres", () => {
  // The centres are off by 0.00001, so the two ends of an arc are not equally far from its centre.
  // The lines and arcs still have to join on either side, near and far.
  const slot = aslantSketch({
    points: { a: [0, 0], b: [30, 0], c: [30, 10], d: [0, 10], o: [30, 4.99999], q: [0, 5.00001] },
    curves: { x: line("a", "b"), m: arc("o", "b", "c"), n: line("c", "d"), p: arc("q", "d", "a") },
  });
  for (const distance of [-2, 0.25, 2]) expect(offset(slot, distance)?.select).toHaveLength(4);
});

const { rectangle, disc, ellipse } = loops;
const hook: WrittenSketch = {
  points: { a: [20, 13], b: [31, 4], c: [29, 40], d: [10, 20], e: [30, 22] },
  curves: { x: line("a", "b"), m: line("b", "c"), n: line("c", "d"), o: line("d", "e"), p: line("e", "a") },
};
// The rectangle is 20 high, so 10 leaves it no width. The ellipse has half axes of 50 and 20, and
// its tightest radius is 20 * 20 / 50 = 8. These limits themselves are refused, not just what
// exceeds them.
it.each<[name: string, written: WrittenSketch, distance: number]>([
  ["no distance", rectangle, 0],
  ["half the width of a rectangle", rectangle, 10],
  ["more than that", rectangle, 12],
  ["so much that a narrow outline turns inside out", hook, 4.1],
  ["the radius of a circle", disc, 5],
  ["the smallest radius of curvature", ellipse, 8],
  [
    "a text",
    {
      points: { a: [0, 0] },
      curves: { x: { kind: "text", anchor: "a", text: "I", font: "", outline: "M0 0L1 0L1 1Z", height: 1, angle: 0 } },
    },
    1,
  ],
  ["a point", { points: { x: [0, 0] } }, 1],
])("refuses %s", (_, written, distance) => {
  expect(offset(aslantSketch(written), distance)).toBeUndefined();
});
