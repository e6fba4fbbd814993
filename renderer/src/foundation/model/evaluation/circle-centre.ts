/*
 * Finds the circle behind an edge, preferring the centre stored with the edge to one fitted
 * through its polyline.
 */
import { vecAt, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { circleThroughPoints, type CircleThroughPoints } from "#foundation/geometry/circle-through-points.ts";

import type { ResultEdge } from "./result-body.ts";

type EdgeShape = Pick<ResultEdge, "curve" | "segments" | "center">;

/** The circle that an edge runs along; null for other curves, and when the polyline is too coarse to tell. */
export function edgeCircle({ curve, segments, center }: EdgeShape): CircleThroughPoints | null {
  // Three numbers make a point; fewer than six points are too few to fit.
  const count = segments.length / 3;
  if (curve !== "circle" || count < 6) return null;
  // Of 12 points it takes numbers 0, 4 and 8, which stay apart even where a closed edge ends on
  // its first point.
  const third = (number: number): Vec3 => vecAt(segments, Math.floor((number * count) / 3));
  const fitted = circleThroughPoints(third(0), third(1), third(2));
  return fitted && center ? { ...fitted, center } : fitted;
}

export const circleCentre = (edge: EdgeShape): Vec3 | null => edge.center ?? edgeCircle(edge)?.center ?? null;

export const isWholeCircleEdge = ({ radius, length }: Pick<ResultEdge, "radius" | "length">): boolean =>
  radius !== null && Math.abs(length - 2 * Math.PI * radius) < 1e-6 * length + 1e-6;
