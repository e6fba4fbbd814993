import { cross2, dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { controlPointBox, mixPoints } from "#foundation/geometry/curves/bezier.ts";
import { circleThrough3 } from "#foundation/geometry/curves/circle-through-3.ts";
import { fitSplineHandles } from "#foundation/geometry/curves/fit-spline.ts";
import { polylineLength, spansBetween } from "#foundation/geometry/curves/polyline.ts";
import { planeCoordinates, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { entityPointIds, isRoundEntity } from "#foundation/model/sketch/entities.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { EdgePolyline } from "./edge-polyline.ts";

/** An edge of a body as it appears in the plane of a sketch; arcs run counter-clockwise. */
export type FittedCurve =
  | { readonly kind: "line"; readonly a: Vec2; readonly b: Vec2 }
  | { readonly kind: "circle"; readonly c: Vec2; readonly r: number }
  | { readonly kind: "arc"; readonly c: Vec2; readonly start: Vec2; readonly end: Vec2 }
  /** The last point of a closed spline repeats its first. */
  | { readonly kind: "spline"; readonly points: readonly Vec2[]; readonly closed: boolean };

/** Two points closer than this are one, in millimetres. */
const SAME_POINT = 1e-6;
/** A radius so many times the size of an arc comes from rounding alone. */
const STRAIGHT = 1e6;
const FIT_POINTS_OPEN = 12;
const FIT_POINTS_CLOSED = 16;

/**
 * The curve that an edge casts into the plane, along its normal; nothing for an edge seen end-on. The window draws it
 * and the kernel fits it anew whenever the body changes, so both must find the same points.
 */
export function fitProjectedCurve({ curve, points }: EdgePolyline, frame: PlaneFrame): FittedCurve | undefined {
  const flat = points.map((point): Vec2 => {
    const { u, v } = planeCoordinates(frame, point);
    return [u, v];
  });
  const first = flat[0];
  const last = flat.at(-1);
  const [minU, minV, maxU, maxV] = controlPointBox([flat]);
  const extent = Math.max(maxU - minU, maxV - minV);
  if (!first || !last || extent < SAME_POINT) return undefined;
  if (curve === "line") return dist2(first, last) > SAME_POINT ? { kind: "line", a: first, b: last } : undefined;

  const tolerance = Math.max(SAME_POINT, extent / 1000);
  const closed = dist2(first, last) <= tolerance;
  const round = curve === "circle" ? fitRound(flat, extent, closed, tolerance) : undefined;
  if (round) return round;
  return closed
    ? { kind: "spline", points: resamplePolyline([...flat.slice(0, -1), first], FIT_POINTS_CLOSED), closed }
    : { kind: "spline", points: resamplePolyline(flat, FIT_POINTS_OPEN), closed };
}

/** Nothing when the points lie on no circle, as those of a circle seen obliquely. */
function fitRound(
  points: readonly Vec2[],
  extent: number,
  closed: boolean,
  tolerance: number,
): FittedCurve | undefined {
  const start = points[0];
  const second = points[Math.floor(points.length / 3)];
  const middle = points[Math.floor(points.length / 2)];
  const third = points[Math.floor((2 * points.length) / 3)];
  const end = points.at(-1);
  if (!start || !second || !middle || !third || !end) return undefined;
  const circle = circleThrough3(start, second, third);
  if (!circle || points.some((point) => Math.abs(dist2(point, circle.c) - circle.r) > tolerance)) return undefined;
  // Seen nearly edge-on a circle runs back on itself, along a much larger one. A true arc of that size never does.
  if (circle.r > extent && dist2(start, end) < extent - tolerance) return undefined;
  if (circle.r > STRAIGHT * extent) return undefined;
  if (closed) return { kind: "circle", ...circle };
  const counterClockwise = cross2(sub2(start, circle.c), sub2(middle, circle.c)) > 0;
  return { kind: "arc", c: circle.c, start: counterClockwise ? start : end, end: counterClockwise ? end : start };
}

/** So many points at even distances along the polyline, its ends included; one for a polyline of no length. */
export function resamplePolyline(points: readonly Vec2[], count: number): readonly Vec2[] {
  const first = points[0] ?? [0, 0];
  const last = points.at(-1);
  const total = polylineLength(points);
  if (!last || total === 0) return [first];

  const samples = [first];
  let travelled = 0;
  for (const { from, to, length } of spansBetween(points)) {
    while (samples.length < count - 1) {
      const target = (total * samples.length) / (count - 1);
      if (travelled + length < target) break;
      samples.push(mixPoints(from, to, (target - travelled) / length));
    }
    travelled += length;
  }
  return [...samples, last];
}

/** The points that place a curve, in the order of `fittedCurvePoints`: by both a projection follows its source. */
export function projectedCurvePointIds(entity: SketchEntity): readonly string[] {
  if (entity.kind === "spline") {
    const closed = entity.points.length > 1 && entity.points[0] === entity.points.at(-1);
    return entityPointIds(closed ? { ...entity, points: entity.points.slice(0, -1) } : entity);
  }
  // A projection makes no other kinds.
  return entity.kind === "line" || isRoundEntity(entity) ? entityPointIds(entity) : [];
}

export function fittedCurvePoints(curve: FittedCurve): readonly Vec2[] {
  if (curve.kind === "line") return [curve.a, curve.b];
  if (curve.kind === "circle") return [curve.c];
  if (curve.kind === "arc") return [curve.c, curve.start, curve.end];
  const { points, closed } = curve;
  const handles = fitSplineHandles(points) ?? [points[0], points.at(-1)].filter((end) => end !== undefined);
  return [...(closed ? points.slice(0, -1) : points), ...handles];
}

/** Where an open curve begins and ends. */
export function fittedCurveEnds(curve: FittedCurve): readonly Vec2[] {
  if (curve.kind === "line") return [curve.a, curve.b];
  if (curve.kind === "arc") return [curve.start, curve.end];
  return curve.kind === "circle" || curve.closed ? [] : [...curve.points.slice(0, 1), ...curve.points.slice(-1)];
}
