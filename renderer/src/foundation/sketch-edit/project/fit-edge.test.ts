/*
 * Runs edges of a body through the fit into a sketch plane and checks which kind of curve comes
 * out, and with which points. Straight and round edges are written out by hand or sampled from a
 * circle, then seen straight on, obliquely or edge-on. The remaining tests cover what the fit
 * relies on: the matching order of defining points and the even resampling.
 */
import { describe, expect, it } from "vitest";

import { directionAt } from "#foundation/basics/math/direction.ts";
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { frameFromNormal, principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { edgePolyline, type EdgePolyline } from "./edge-polyline.ts";
import {
  fitProjectedCurve,
  fittedCurvePoints,
  projectedCurvePointIds,
  resamplePolyline,
  type FittedCurve,
} from "./fit-edge.ts";

const TOP = principalPlaneFrame("XY", 3);

/** Part of a circle of radius 5 about (10, 20) at a height, as the kernel draws it. */
const roundEdge = (from: number, sweep: number): EdgePolyline => ({
  curve: "circle",
  points: Array.from({ length: 65 }, (_, i): Vec3 => {
    // 64 steps give 65 points with both ends included, so a full turn ends where it began and
    // counts as closed.
    const [cos, sin] = directionAt(from + (sweep * i) / 64);
    return [10 + 5 * cos, 20 + 5 * sin, 7];
  }),
});

/**
 * Sines and cosines leave rounding errors, so coordinates are compared to nine decimals.
 */
const near = ([x, y]: Vec2) => [expect.closeTo(x, 9), expect.closeTo(y, 9)];

describe("an edge projected into a sketch", () => {
  it("is a line for a straight edge, and nothing when that is seen end-on", () => {
    const edge = edgePolyline({
      key: "a|b",
      curve: "line",
      segments: new Float32Array([1, 2, 3, 4, 5, 6, 4, 5, 6, 7, 8, 9]),
    });
    expect(edge.points).toEqual([
      [1, 2, 3],
      [4, 5, 6],
      [7, 8, 9],
    ]);
    // The heights 3 to 9 drop out, and of the three points only the two ends are kept.
    expect(fitProjectedCurve(edge, TOP)).toEqual({ kind: "line", a: [1, 2], b: [7, 8] });
    const upright: EdgePolyline = {
      curve: "line",
      points: [
        [1, 2, 3],
        [1, 2, 30],
      ],
    };
    // Both points fall on (1, 2), so the extent is 0 and there is no curve to give.
    expect(fitProjectedCurve(upright, TOP)).toBeUndefined();
    expect(fitProjectedCurve({ curve: "other", points: [] }, TOP)).toBeUndefined();
  });

  it.each<{ name: string; edge: EdgePolyline; fitted: FittedCurve }>([
    { name: "a circle", edge: roundEdge(1, 2 * Math.PI), fitted: { kind: "circle", c: [10, 20], r: 5 } },
    {
      name: "an arc",
      edge: roundEdge(0, Math.PI / 2),
      fitted: { kind: "arc", c: [10, 20], start: [15, 20], end: [10, 25] },
    },
    {
      name: "a long arc drawn clockwise",
      edge: roundEdge(0, (-3 * Math.PI) / 2),
      fitted: { kind: "arc", c: [10, 20], start: [10, 25], end: [15, 20] },
    },
  ])("stays $name when it is seen straight on", ({ edge, fitted }) => {
    // The clockwise arc runs from (15, 20) through -270° to (10, 25). Its middle lies at -135°, to
    // the right of the start, so the fit swaps the ends to make it counter-clockwise.
    const found = fitProjectedCurve(edge, TOP);
    expect(found?.kind).toBe(fitted.kind);
    expect(found && fittedCurvePoints(found)).toEqual(fittedCurvePoints(fitted).map(near));
  });

  it.each<{ name: string; sweep: number; normal: Vec3; count: number }>([
    { name: "closed", sweep: 2 * Math.PI, normal: [0, 1, 1], count: 16 },
    { name: "open", sweep: 2, normal: [0, 1, 1], count: 12 },
    { name: "closed and edge-on", sweep: 2 * Math.PI, normal: [1, 0.3, 0], count: 16 },
    { name: "closed and nearly edge-on", sweep: 2 * Math.PI, normal: [1, 0.3, 1e-4], count: 16 },
    { name: "open and nearly edge-on", sweep: 4, normal: [1, 0.3, 1e-4], count: 12 },
  ])("becomes a spline when a round edge is seen obliquely: $name", ({ sweep, normal, count }) => {
    // Nearly edge-on, the flattened points can lie within tolerance of a very large circle. They
    // run back on themselves, so their ends are closer together than their extent, and that rules
    // out an arc.
    const curve = fitProjectedCurve(roundEdge(0, sweep), frameFromNormal(normal, [0, 0, 0]));
    expect(curve).toMatchObject({ kind: "spline", closed: count === 16 });
    const points = curve?.kind === "spline" ? curve.points : [];
    expect(points).toHaveLength(count);
    // This compares references, not coordinates: the fit puts the first point itself in place of
    // the last, and resampling returns both ends untouched.
    expect(points[0] === points.at(-1)).toBe(count === 16);
  });

  it("has as many defining points as the entity that is made of it", () => {
    const points: readonly Vec2[] = [
      [0, 0],
      [4, 0],
      [4, 4],
      [0, 0],
    ];
    const ids = ["p1", "p2", "p3", "p1"];
    const spline: SketchEntity = { id: "s1", kind: "spline", mode: "fit", points: ids, handles: ["h1", "h2"] };
    expect(projectedCurvePointIds(spline)).toEqual(["p1", "p2", "p3", "h1", "h2"]);
    // The repeated point counts once: three points and two handles make five, as many as the ids
    // above. The open spline of three points below gives five as well.
    expect(fittedCurvePoints({ kind: "spline", points, closed: true })).toHaveLength(5);
    const open: SketchEntity = { ...spline, points: ids.slice(0, 3) };
    expect(projectedCurvePointIds(open)).toEqual(["p1", "p2", "p3", "h1", "h2"]);
    expect(fittedCurvePoints({ kind: "spline", points: points.slice(0, 3), closed: false })).toHaveLength(5);
    expect(projectedCurvePointIds({ id: "e1", kind: "ellipse", center: "p1", major: "p2", minor: "p3" })).toEqual([]);
  });
});

it("spaces points evenly along a polyline, whatever its own points are", () => {
  const corner: readonly Vec2[] = [
    [0, 0],
    [0, 0],
    [1, 0],
    [3, 0],
    [3, 0],
    [3, 5],
  ];
  // The length is 1 + 2 + 5 = 8, so five samples stand at 0, 2, 4, 6 and 8 along it. The one at 4
  // lies 1 past the corner, at (3, 1); the doubled points add no length.
  const samples = resamplePolyline(corner, 5);
  expect(samples).toEqual([
    [0, 0],
    [2, 0],
    [3, 1],
    [3, 3],
    [3, 5],
  ]);
  // Without any length there is nothing to divide, so a single point comes back instead of five.
  expect(
    resamplePolyline(
      [
        [2, 2],
        [2, 2],
      ],
      5,
    ),
  ).toEqual([[2, 2]]);
  // Seventeen samples are 0.5 apart, so index 8 stands at 4 again.
  expect(dist2(resamplePolyline(corner, 17)[8] ?? [0, 0], [3, 1])).toBeLessThan(1e-12);
});
