import { angleOf } from "#foundation/basics/math/direction.ts";
import { dist2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import {
  curveDerivative,
  curvePoint,
  curveSecondDerivative,
  ellipseAngleOf,
  FULL_TURN,
  isClosedCurve,
  normalizeAngle,
  type ArcCurve,
  type Curve2D,
  type EllipseCurve,
} from "./curve.ts";
import { clamp01, wrapClosed } from "./parameter-range.ts";
import { sampledCurve } from "./sampled-curve.ts";

export interface ClosestPoint {
  readonly t: number;
  readonly point: Vec2;
  readonly distance: number;
}

/** An angle outside the sweep belongs to the nearer extension: above 1 past the end, negative before the start. */
export function angleToParameter(curve: ArcCurve | EllipseCurve, angle: number): number {
  const turn = normalizeAngle(curve.sweep < 0 ? curve.a0 - angle : angle - curve.a0);
  const size = Math.abs(curve.sweep);
  const t = turn / size;
  if (isClosedCurve(curve)) return t >= 1 - 1e-12 ? 0 : t;
  const before = (FULL_TURN - turn) / size;
  return t > 1 && before < t - 1 ? -before : t;
}

/** The parameter of a point on the curve; lines, arcs and ellipses answer beyond their ends too. */
export function curveParameterOf(curve: Curve2D, point: Vec2): number {
  if (curve.kind === "arc") {
    return angleToParameter(curve, angleOf(sub2(point, curve.c)));
  }
  if (curve.kind === "ellipse") return angleToParameter(curve, ellipseAngleOf(curve, point));
  if (curve.kind === "bezier") return closestParameterNumeric(curve, point);
  const along = sub2(curve.b, curve.a);
  const square = dot2(along, along);
  return square === 0 ? 0 : dot2(sub2(point, curve.a), along) / square;
}

/** Starts from the nearest sample and never answers a place further away than that. */
export function closestParameterNumeric(curve: Curve2D, point: Vec2): number {
  const { closed, parameters, points } = sampledCurve(curve);
  let best = 0;
  let bestDistance = Infinity;
  for (const [i, sample] of points.entries()) {
    const distance = dist2(sample, point);
    if (distance < bestDistance) [best, bestDistance] = [parameters[i] ?? 0, distance];
  }
  const reach = 1 / Math.max(1, parameters.length - 1);
  const refined = refineClosest(curve, point, best, reach);
  // The seam of a closed curve is its first sample and its last: the nearest place may lie on either side.
  const candidates = closed && best === 0 ? [refined, refineClosest(curve, point, 1, reach)] : [refined];
  for (const t of candidates) {
    const distance = dist2(curvePoint(curve, t), point);
    if (distance <= bestDistance) [best, bestDistance] = [t, distance];
  }
  return closed ? wrapClosed(best) : best;
}

/** Newton's method on the slope of the distance, no further than `reach` from the start. */
function refineClosest(curve: Curve2D, point: Vec2, start: number, reach: number): number {
  let t = start;
  for (let step = 0; step < 30; step++) {
    const offset = sub2(curvePoint(curve, t), point);
    const velocity = curveDerivative(curve, t);
    const slope = dot2(velocity, velocity) + dot2(offset, curveSecondDerivative(curve, t));
    if (Math.abs(slope) < 1e-18) return t;
    const target = t - dot2(offset, velocity) / slope;
    const next = clamp01(Math.min(Math.max(target, start - reach), start + reach));
    const settled = Math.abs(next - t) < 1e-14;
    t = next;
    if (settled) return t;
  }
  return t;
}

export function closestPointOnCurve(curve: Curve2D, to: Vec2): ClosestPoint {
  const t = closestParameter(curve, to);
  const point = curvePoint(curve, t);
  return { t, point, distance: dist2(point, to) };
}

function closestParameter(curve: Curve2D, point: Vec2): number {
  if (curve.kind === "line") return clamp01(curveParameterOf(curve, point));
  if (curve.kind !== "arc") return closestParameterNumeric(curve, point);
  const t = curveParameterOf(curve, point);
  if (isClosedCurve(curve) || (t >= 0 && t <= 1)) return t;
  return dist2(curvePoint(curve, 0), point) < dist2(curvePoint(curve, 1), point) ? 0 : 1;
}
