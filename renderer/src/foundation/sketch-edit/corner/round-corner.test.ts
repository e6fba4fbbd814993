/*
 * Tests rounding and bevelling of sketch corners, from single corners to whole shapes and
 * refusals. The first two suites run over one table of corners and check the geometry of the
 * solved sketch: smooth joints for fillets, equal distances for chamfers. A third cuts all the
 * corners of a rectangle and of hexagons in turn and compares the area that is left with a
 * formula. The last one expects the exact reason for each corner or size that is turned down.
 */
import { expect, it } from "vitest";

import { cross2, dist2 } from "#foundation/basics/math/vec2.ts";
import { curveTangent } from "#foundation/geometry/curves/curve.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { sketchCurves } from "#foundation/model/sketch/entity-curves.ts";
import { EMPTY_SKETCH, entityMap, pointOf, type EntityMap, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { aslantSketch, expectToHold } from "#test/support/sketch/edited-sketch.ts";
import { arc, fit, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { addComposerDimension, SketchComposer } from "../composer.ts";
import { addPolygonShape } from "../shapes/polygon.ts";
import { addRectangleShape } from "../shapes/rectangle.ts";
import type { PlacedPoint } from "../sketch-edit.ts";

import { roundSketchCorner, type CornerMode } from "./round-corner.ts";

interface Corner {
  /** With its corner at v. */
  readonly of: WrittenSketch;
  /** Degrees of freedom with a fillet and with a chamfer. */
  readonly freedom: readonly [number, number];
}

/**
 * Where no spline takes part, the cut leaves as much freedom as there was before, since its own
 * dimension fixes the size. The two lines have three points with six coordinates, less one for the
 * distance, which gives 5. The line and the arc also have three points, less one because both arc
 * ends are equally far from the centre.
 */
const corners: Readonly<Record<string, Corner>> = {
  "two lines": {
    of: {
      points: { a: [12, 0], v: [0, 0], b: [8, 9] },
      curves: { x: line("a", "v"), y: line("v", "b") },
      dimensions: { d1: "distance x = 12" },
    },
    freedom: [5, 5],
  },
  "a line and an arc": {
    of: { points: { a: [-10, 0], v: [10, 0], o: [0, 0] }, curves: { x: line("a", "v"), y: arc("o", "v", "a") } },
    freedom: [5, 5],
  },
  "two arcs": {
    of: {
      points: { v: [0, -8], b: [0, 8], o: [6, 0], q: [-6, 0] },
      curves: { x: arc("o", "b", "v"), y: arc("q", "v", "b") },
    },
    freedom: [6, 6],
  },
  "a line and an arc that leave in one direction": {
    of: {
      points: { a: [20, 0], v: [0, 0], o: [0, 10], b: [10, 10] },
      curves: { x: arc("o", "v", "b"), y: line("a", "v") },
    },
    freedom: [7, 7],
  },
  "a line and an elliptic arc": {
    of: {
      points: { o: [0, 0], s: [20, 0], e: [0, 10], v: [12, 8], w: [-12, 8], a: [5, -20] },
      curves: {
        x: line("a", "v"),
        y: { kind: "ellipticArc", center: "o", major: "s", minor: "e", start: "v", end: "w" },
      },
    },
    freedom: [9, 9],
  },
  "a line and a spline": {
    of: {
      points: { a: [20, 0], v: [0, 0], b: [5, 10], c: [20, 12] },
      curves: { x: line("a", "v"), y: fit("v", "b", "c") },
    },
    freedom: [17, 17],
  },
  "two splines": {
    of: {
      points: { a: [20, -5], b: [10, 3], v: [0, 0], c: [5, 10], d: [20, 12] },
      curves: { x: fit("a", "b", "v"), y: fit("d", "c", "v") },
    },
    freedom: [26, 28],
  },
};

/**
 * A refusal becomes an exception, so that a test which expects an edit fails with the reason in
 * its message.
 */
function round(sketch: Sketch, pointId: string, size: number, mode: CornerMode): Sketch {
  const edit = roundSketchCorner(sketch, pointId, size, mode);
  if ("reason" in edit) throw new Error(edit.reason);
  return edit.sketch;
}

/** The largest sine of an angle between a curve and those that it is joined to. */
function kinkAt(sketch: Sketch, curveId: string): number {
  // The index of an end serves as the curve parameter: 0 for the first end, 1 for the second.
  // Entities without ends add nothing.
  const ends = sketchCurves(sketch).flatMap(({ id, entity, curve }) =>
    (entityEndpoints(entity) ?? []).map((point, t) => ({ id, point, tangent: curveTangent(curve, t) })),
  );
  // An end is also compared with itself, which gives a sine of 0 and doesn't change the maximum.
  // The sign is dropped because joined curves may run towards or away from the shared point.
  const kinks = ends
    .filter(({ id }) => id === curveId)
    .flatMap(({ point, tangent }) =>
      ends.filter((end) => end.point === point).map((end) => Math.abs(cross2(tangent, end.tangent))),
    );
  return Math.max(...kinks);
}

it.each(Object.entries(corners))("rounds the corner of %s", async (_, { of, freedom }) => {
  const sketch = round(aslantSketch(of), "v", 2, "fillet");
  // The radius dimension is the last thing a fillet adds, and its only reference is the new arc.
  const fillet = sketch.dimensions.at(-1)?.refs[0] ?? "";
  await expectToHold(sketch, freedom[0], (solved) => expect(kinkAt(solved, fillet)).toBeLessThan(1e-6));
});

it.each(Object.entries(corners))("bevels the corner of %s", async (_, { of, freedom }) => {
  const sketch = round(aslantSketch(of), "v", 2, "chamfer");
  await expectToHold(sketch, freedom[1], (solved) => {
    const entities = entityMap(solved);
    // The bevel is added before the two construction lines to the corner, so it gets the first
    // free line id. Both its ends must stand equally far from v, which is still in the sketch
    // after the cut.
    const distances = entityEndpoints(entities.get("l1"))?.map((end) => distanceBetween(entities, "v", end));
    // Read back from the solved sketch, so that the distances are compared with the value that the
    // dimension has there.
    const size = solved.dimensions.at(-1)?.value ?? 0;
    expect(distances).toEqual([expect.closeTo(size, 6), expect.closeTo(size, 6)]);
  });
});

const distanceBetween = (entities: EntityMap, a: string, b: string): number =>
  dist2(pointOf(entities, a) ?? [0, 0], pointOf(entities, b) ?? [0, 0]);

const drawn = (add: (composer: SketchComposer) => unknown): Sketch => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  add(composer);
  return composer.result().sketch;
};

const at = (x: number, y: number): PlacedPoint => ({ pos: [x, y] });
/**
 * Counts closed regions only, so the shape has to stay closed through all its cuts for the sum to
 * come out right.
 */
const areaOf = (sketch: Sketch): number => sketchProfiles(sketch).reduce((sum, { area }) => sum + area, 0);

/** What rounding and bevelling take away from a corner of that angle, for a size of 1. */
const lossAt = (angle: number): Readonly<Record<CornerMode, number>> => ({
  fillet: 1 / Math.tan(angle / 2) - (Math.PI - angle) / 2,
  chamfer: Math.sin(angle) / 2,
});

/**
 * Spans 40 by 20 about (23, 14), which makes an area of 800 before any corner is cut.
 */
const rectangle = drawn((composer) =>
  addRectangleShape(composer, [at(3, 4), at(43, 4), at(43, 24), at(3, 24)], {
    upright: true,
    center: at(23, 14),
    width: 40,
    height: 20,
  }),
);
const hexagon = (inscribed: boolean): Sketch =>
  drawn((composer) => {
    const { circleId } = addPolygonShape(composer, at(5, 7), at(21, 13), { sides: 6, inscribed });
    // Puts the radius first among the dimensions, where the area function expects it. From (5, 7)
    // to (21, 13) it is the root of 16² + 6², about 17.09.
    addComposerDimension(composer, "radius", [circleId], Math.hypot(16, 6));
  });
/**
 * The area grows with the square of the circle's radius. The factor is about 2.598 for a hexagon
 * inside the circle and 3.464 for one around it.
 */
const hexagonArea =
  (factor: number) =>
  (radius = 0) =>
    factor * radius ** 2;

/**
 * Corners 0 and 3 are bevelled, 1, 2, 4 and 5 rounded, so each shape has sides with a different
 * cut at either end.
 */
const modeOf = (corner: number): CornerMode => (corner % 3 === 0 ? "chamfer" : "fillet");

// The area function receives all dimension values in order and reads just the leading ones that
// belong to the shape: width and height, or the radius. The sizes of the cuts follow them and are
// ignored there.
it.each<[name: string, shape: Sketch, freedom: number, angle: number, area: (...sizes: readonly number[]) => number]>([
  ["rectangle about its centre", rectangle, 2, Math.PI / 2, (width = 0, height = 0) => width * height],
  ["hexagon in a circle", hexagon(true), 3, (2 * Math.PI) / 3, hexagonArea(1.5 * Math.sqrt(3))],
  ["hexagon around a circle", hexagon(false), 3, (2 * Math.PI) / 3, hexagonArea(2 * Math.sqrt(3))],
])("keeps the shape of a %s while all its corners are cut", async (_, shape, freedom, angle, area) => {
  // Construction lines are left out so that only corners of the outline are cut. The set keeps
  // each corner once, though two lines end there.
  const drawnLines = shape.entities.filter(({ construction }) => !construction);
  const vertices = [...new Set(drawnLines.flatMap((entity) => entityEndpoints(entity) ?? []))];
  // Each cut works on the result of the one before, with sizes 2, 2.25, 2.5 and so on. The
  // original vertex ids can still be used because a cut changes the ends of its two sides only at
  // its own corner.
  const cut = vertices.reduce((sketch, vertex, i) => round(sketch, vertex, 2 + i / 4, modeOf(i)), shape);
  const loss = lossAt(angle);
  await expectToHold(cut, freedom, (solved) => {
    const sizes = solved.dimensions.map(({ value }) => value);
    // Each cut appends one dimension, so those after the shape's own stand in the order of the
    // corners and the index gives the mode again. At a right angle a chamfer of 2 takes away 0.5 ×
    // 4 = 2, and a fillet of 2.25 about 0.2146 × 5.0625 = 1.086.
    const losses = sizes.slice(shape.dimensions.length).map((size, i) => loss[modeOf(i)] * size ** 2);
    expect(areaOf(solved)).toBeCloseTo(area(...sizes) - losses.reduce((sum, lost) => sum + lost, 0), 5);
  });
});

/**
 * At a right angle a fillet cuts off as much of each side as its radius, so sides of 10 set the
 * limit for both modes.
 */
const square = {
  points: { a: [10, 0], v: [0, 0], b: [0, 10] },
  curves: { x: line("a", "v"), y: line("v", "b") },
} as const;
const { points, curves } = square;
const unsuited = (what: string): string =>
  `Fillet and chamfer work between lines, arcs, elliptical arcs and splines (not at ${what}).`;

// A radius of 9.9999 would leave 0.0001 of each side, less than the least rest of 0.001. The
// largest that fits is therefore near 9.999, which the message rounds to 10.
it.each<[corner: string, of: WrittenSketch, size: number, mode: CornerMode, reason: string]>([
  ["without a size", square, 0, "fillet", "Enter a size above 0."],
  ["with a side too short for the arc", square, 10, "fillet", "Too large for this corner (at most 10 mm)."],
  [
    "of whose side next to nothing would be left",
    square,
    9.9999,
    "fillet",
    "Too large for this corner (at most 10 mm).",
  ],
  ["with a side too short for the bevel", square, 12, "chamfer", "Too large for this corner (at most 10 mm)."],
  ["that isn't there", { points: { a: [0, 0] } }, 1, "fillet", "Click a corner point."],
  ["of one line", { points, curves: { x: curves.x } }, 1, "fillet", "Click a corner where exactly two curves meet."],
  [
    "of three lines",
    { points: { ...points, c: [-5, -5] }, curves: { ...curves, z: line("c", "v") } },
    1,
    "fillet",
    "Click a corner where exactly two curves meet.",
  ],
  [
    "at a circle's centre",
    { points, curves: { x: curves.x, c: { kind: "circle", center: "v", radius: 1 } } },
    1,
    "fillet",
    unsuited("a circle"),
  ],
  [
    "at an ellipse",
    { points, curves: { x: curves.x, c: { kind: "ellipse", center: "a", major: "v", minor: "b" } } },
    1,
    "fillet",
    unsuited("a full ellipse"),
  ],
  [
    "at an arc's centre",
    { points, curves: { x: curves.x, c: arc("v", "a", "b") } },
    1,
    "fillet",
    "Click a corner where two curves end (not a centre or a control point).",
  ],
  [
    "that is none",
    { points: { ...points, b: [-10, 0] }, curves },
    1,
    "fillet",
    "The curves are already tangent here: there is no corner to round.",
  ],
  [
    "of lines upon each other",
    { points: { ...points, b: [5, 0] }, curves },
    1,
    "fillet",
    "The curves overlap here: there is no corner to round.",
  ],
])("refuses a corner %s", (_, of, size, mode, reason) => {
  expect(roundSketchCorner(aslantSketch(of), "v", size, mode)).toEqual({ reason });
});
