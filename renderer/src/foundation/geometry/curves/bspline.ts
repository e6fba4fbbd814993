import { add2, dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { bezierPoint, splitBezier } from "./bezier.ts";
import type { BezierSegment } from "./bezier.ts";

export interface BSpline {
  readonly poles: readonly Vec2[];
  readonly knots: readonly number[];
  readonly degree: number;
}

/** How far cubics may stray from a piece of higher degree, in millimetres: less than any printer shows. */
const CUBIC_TOLERANCE = 1e-4;
const MAX_HALVINGS = 8;

/**
 * The piece with four control points: the same curve for up to four, else the cubic that leaves and arrives as the
 * piece does.
 */
export function bezierToCubic(points: BezierSegment): BezierSegment {
  const start = points[0];
  const leaving = points[1];
  const arriving = points.at(-2);
  const end = points.at(-1);
  if (points.length === 4 || !start || !leaving || !arriving || !end) return points;
  const reach = (points.length - 1) / 3;
  return [start, add2(start, scale2(sub2(leaving, start), reach)), add2(end, scale2(sub2(arriving, end), reach)), end];
}

/** The chain in pieces of four control points; pieces of higher degree are halved until cubics follow them. */
const bezierChainToCubics = (chain: readonly BezierSegment[]): readonly BezierSegment[] =>
  chain.flatMap((points) => cubicsAlong(points, MAX_HALVINGS));

function cubicsAlong(points: BezierSegment, halvings: number): readonly BezierSegment[] {
  const cubic = bezierToCubic(points);
  const strays = [0.25, 0.5, 0.75].some((s) => dist2(bezierPoint(points, s), bezierPoint(cubic, s)) > CUBIC_TOLERANCE);
  if (points.length <= 4 || halvings === 0 || !strays) return [cubic];
  return splitBezier(points, 0.5).flatMap((half) => cubicsAlong(half, halvings - 1));
}

/** One cubic B-spline that runs exactly along the chain and keeps its corners. */
export function beziersToBSpline(chain: readonly BezierSegment[]): BSpline {
  const cubics = bezierChainToCubics(chain);
  const joints = cubics.slice(1).flatMap((_, i) => Array<number>(3).fill((i + 1) / cubics.length));
  return {
    poles: cubics.flatMap((cubic, i) => (i === 0 ? cubic : cubic.slice(1))),
    knots: [0, 0, 0, 0, ...joints, 1, 1, 1, 1],
    degree: 3,
  };
}
