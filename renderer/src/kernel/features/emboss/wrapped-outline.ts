import { add2, dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { bezierDerivative, bezierPoint, type BezierSegment } from "#foundation/geometry/curves/bezier.ts";
import { curveDerivative, curvePoint, isClosedCurve } from "#foundation/geometry/curves/curve.ts";
import type { ProfilePiece } from "#foundation/model/profiles/sketch-profile.ts";

/** One edge: a chain of pieces without a corner. */
export type Run = readonly BezierSegment[];

/** In radians; a cubic follows such an arc to a few millionths of its radius. */
const ARC_STEP = Math.PI / 16;
const SAME_POINT = 1e-7;
/** In millimetres, where a mapping bends straight lines. */
const LONGEST_BENT_PART = 2;
const MOST_BENT_PARTS = 100;
const TANGENT_STEP = 1e-4;

/** The piece as edges of cubics and lines that begin and end exactly at its vertices. */
export function pieceRuns({ curve, start = curvePoint(curve, 0), end = start }: ProfilePiece): readonly Run[] {
  if (curve.kind === "line") return dist2(start, end) > SAME_POINT ? [[[start, end]]] : [];
  const count = curve.kind === "bezier" ? 0 : Math.max(2, Math.ceil(Math.abs(curve.sweep) / ARC_STEP));
  const segments =
    curve.kind === "bezier"
      ? curve.segs
      : cubicsAlong(
          count,
          (t) => curvePoint(curve, t),
          (t) => curveDerivative(curve, t),
        );
  const pinned = segments
    .map((segment, index) => (index === 0 ? segment.with(0, start) : segment))
    .map((segment, index) => (index === segments.length - 1 ? segment.slice(0, -1).concat([end]) : segment))
    .filter(([first = start, ...others]) => others.some((point) => dist2(point, first) > SAME_POINT));
  // The walls that the library raises on a long spline are too rough for a boolean, and on a closed edge it raises none.
  if (curve.kind === "bezier") return pinned.map((segment) => [segment]);
  if (!isClosedCurve(curve)) return pinned.length > 0 ? [pinned] : [];
  return [pinned.slice(0, pinned.length >> 1), pinned.slice(pinned.length >> 1)].filter((half) => half.length > 0);
}

/** The image of a run under a mapping that keeps straight lines straight. */
export const mappedRun = (run: Run, map: (point: Vec2) => Vec2): Run => run.map((segment) => segment.map(map));

/** Likewise under any smooth mapping, to a few thousandths of a millimetre. */
export const bentRun = (run: Run, map: (point: Vec2) => Vec2): Run =>
  run.flatMap((segment) => {
    const length = segment.reduce((sum, point, index) => sum + dist2(point, segment[index - 1] ?? point), 0);
    const speedAt = (t: number): Vec2 => {
      const [point, step] = [bezierPoint(segment, t), scale2(bezierDerivative(segment, t), TANGENT_STEP)];
      return scale2(sub2(map(add2(point, step)), map(sub2(point, step))), 1 / (2 * TANGENT_STEP));
    };
    return cubicsAlong(
      Math.min(MOST_BENT_PARTS, Math.ceil(length / LONGEST_BENT_PART)),
      (t) => map(bezierPoint(segment, t)),
      speedAt,
    );
  });

/** Cubics that share the curve's points and speeds at even steps of its parameter. */
const cubicsAlong = (count: number, pointAt: (t: number) => Vec2, speedAt: (t: number) => Vec2): Run =>
  Array.from({ length: count }, (_, index) => {
    const [from, to] = [index / count, (index + 1) / count];
    const handle = (t: number, side: number): Vec2 => add2(pointAt(t), scale2(speedAt(t), side / (3 * count)));
    return [pointAt(from), handle(from, 1), handle(to, -1), pointAt(to)];
  });
