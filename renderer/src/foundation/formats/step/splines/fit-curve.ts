import {
  anyPerpendicular,
  vecAcross,
  vecAdd,
  vecDistance,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { circleThroughPoints, type CircleThroughPoints } from "#foundation/geometry/circle-through-points.ts";

import { heightAbove, type PlainSurface } from "./fit-surface.ts";

interface Round {
  readonly point: Vec3;
  /** Seen against it, the curve runs counter-clockwise. */
  readonly axis: Vec3;
  /** Of length 1, from the centre to where angles start. */
  readonly start: Vec3;
  readonly radius: number;
}

export type PlainCurve =
  | { readonly type: "line"; readonly point: Vec3; readonly axis: Vec3 }
  | (Round & { readonly type: "circle" })
  /** The radius is the larger one, and lies along the start. */
  | (Round & { readonly type: "ellipse"; readonly smallRadius: number });

/** The cosine of an angle at which nobody sees a slant. */
const SQUARE = 1 - 1e-9;

/** The line, circle or slanted cut through one of the surfaces on which all points lie, but for the tolerance. */
export function fitCurve(
  points: readonly Vec3[],
  surfaces: readonly PlainSurface[],
  tolerance: number,
): PlainCurve | null {
  const [first, second, third] = [0, 1, 2].map((part) => points[Math.floor((part * (points.length - 1)) / 3)]);
  const last = points.at(-1);
  if (!first || !second || !third || !last) return null;

  const axis = vecNormalize(vecSub(last, first));
  const isOnLine = (point: Vec3) => vecLength(vecAcross(vecSub(point, first), axis)) <= tolerance;
  if (vecDistance(first, last) > tolerance && points.every(isOnLine)) return { type: "line", point: first, axis };

  const circle = circleThroughPoints(first, second, third);
  if (!circle || !points.every((point) => Math.abs(vecDot(vecSub(point, first), circle.axis)) <= tolerance))
    return null;
  const cut = cutThroughCylinder(points, circle, surfaces, tolerance);
  const isOnCircle = (point: Vec3) => Math.abs(vecDistance(point, circle.center) - circle.radius) <= tolerance;
  if (cut || !points.every(isOnCircle)) return cut;
  const start = vecNormalize(vecSub(first, circle.center));
  return { type: "circle", point: circle.center, axis: circle.axis, start, radius: circle.radius };
}

function cutThroughCylinder(
  points: readonly Vec3[],
  { center, axis }: CircleThroughPoints,
  surfaces: readonly PlainSurface[],
  tolerance: number,
): PlainCurve | null {
  for (const surface of surfaces) {
    const cosine = vecDot(surface.axis, axis);
    if (surface.type !== "cylinder" || Math.abs(cosine) < 1e-3) continue;
    if (points.some((point) => Math.abs(heightAbove(surface, point)) > tolerance)) continue;
    const along = vecDot(vecSub(center, surface.point), axis) / cosine;
    const point = vecAdd(surface.point, vecScale(surface.axis, along));
    if (Math.abs(cosine) > SQUARE) {
      // As wide as the hole, though the points may stray a little.
      const square = vecScale(surface.axis, Math.sign(cosine));
      return { type: "circle", point, axis: square, start: anyPerpendicular(square), radius: surface.radius };
    }
    const start = vecNormalize(vecAcross(surface.axis, axis));
    const radius = surface.radius / Math.abs(cosine);
    return { type: "ellipse", point, axis, start, radius, smallRadius: surface.radius };
  }
  return null;
}
