import { add2, dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { mixPoints } from "./bezier.ts";
import type { BezierSegment } from "./bezier.ts";
import { spansBetween, type Span } from "./polyline.ts";

/** Where the curve leaves its first point and where it comes from at its last one; without, that end is free. */
export type SplineEndHandles = readonly [start: Vec2 | undefined, end: Vec2 | undefined];

/** One equation for the tangents at neighbouring points: before · D₋ + own · D + after · D₊ = right. */
interface TangentRow {
  readonly before: number;
  readonly own: number;
  readonly after: number;
  readonly right: Vec2;
}

const NOTHING: Vec2 = [0, 0];

const chordOf = ({ from, to }: Span): Vec2 => sub2(to, from);

/** The points without those that repeat the one before. */
export function withoutRepeats(points: readonly Vec2[]): readonly Vec2[] {
  const kept: Vec2[] = [];
  for (const point of points) {
    const last = kept.at(-1);
    if (!last || dist2(last, point) > 1e-9) kept.push(point);
  }
  return kept;
}

/**
 * The curve through the points whose second derivative is continuous, as one cubic piece for each span. The parameter
 * grows with the length of the chords, so that uneven spacing causes no loops.
 */
export function fitSplineBeziers(
  points: readonly Vec2[],
  [startHandle, endHandle]: SplineEndHandles = [undefined, undefined],
): readonly BezierSegment[] {
  const spans = spansBetween(withoutRepeats(points));
  const first = spans[0];
  const last = spans.at(-1);
  if (!first || !last) return [];
  if (first === last && !startHandle && !endHandle) return [[first.from, first.to]];

  const tangents = solveTangents([
    startHandle
      ? { before: 0, own: 1, after: 0, right: scale2(sub2(startHandle, first.from), 3 / first.length) }
      : { before: 0, own: 2, after: 1, right: scale2(chordOf(first), 3 / first.length) },
    ...innerRows(spans),
    endHandle
      ? { before: 0, own: 1, after: 0, right: scale2(sub2(last.to, endHandle), 3 / last.length) }
      : { before: 1, own: 2, after: 0, right: scale2(chordOf(last), 3 / last.length) },
  ]);
  if (!tangents) return [];

  return spans.map((span, i) => {
    const leaving = add2(span.from, scale2(tangents[i] ?? NOTHING, span.length / 3));
    const arriving = sub2(span.to, scale2(tangents[i + 1] ?? NOTHING, span.length / 3));
    return [
      span.from,
      span === first && startHandle ? startHandle : leaving,
      span === last && endHandle ? endHandle : arriving,
      span.to,
    ];
  });
}

/** Equal second derivatives on both sides of every inner point. */
function innerRows(spans: readonly Span[]): readonly TangentRow[] {
  const rows: TangentRow[] = [];
  let before: Span | undefined;
  for (const after of spans) {
    if (before) {
      const ratio = before.length / after.length;
      rows.push({
        before: after.length,
        own: 2 * (before.length + after.length),
        after: before.length,
        right: scale2(add2(scale2(chordOf(after), ratio), scale2(chordOf(before), 1 / ratio)), 3),
      });
    }
    before = after;
  }
  return rows;
}

/** Elimination along the diagonal; nothing when a pivot vanishes. */
function solveTangents(rows: readonly TangentRow[]): readonly Vec2[] | undefined {
  const eliminated: { readonly after: number; readonly right: Vec2 }[] = [];
  let previous = { after: 0, right: NOTHING };
  for (const { before, own, after, right } of rows) {
    const pivot = own - before * previous.after;
    if (Math.abs(pivot) < 1e-300) return undefined;
    previous = { after: after / pivot, right: scale2(sub2(right, scale2(previous.right, before)), 1 / pivot) };
    eliminated.push(previous);
  }
  const tangents: Vec2[] = [];
  let next = NOTHING;
  for (const { after, right } of eliminated.toReversed()) {
    next = sub2(right, scale2(next, after));
    tangents.push(next);
  }
  return tangents.toReversed();
}

/** Where a new fit spline gets its end handles: they leave its curve as it is. */
export function fitSplineHandles(points: readonly Vec2[]): readonly [start: Vec2, end: Vec2] | undefined {
  const pieces = fitSplineBeziers(points);
  const first = points[0];
  const last = points.at(-1);
  const leaving = pieces[0]?.[1];
  const arriving = pieces.at(-1)?.[2];
  if (!first || !last || !leaving) return undefined;
  // A straight piece has no inner control points.
  return arriving ? [leaving, arriving] : [mixPoints(first, last, 1 / 3), mixPoints(first, last, 2 / 3)];
}

/**
 * The handles with which a spline whose last point is its first runs through that point as smoothly as through the
 * others. Nothing for fewer than three different points, which enclose nothing.
 */
export function periodicSplineHandles(points: readonly Vec2[]): readonly [start: Vec2, end: Vec2] | undefined {
  const spans = spansBetween(withoutRepeats(points));
  const [first, last] = [spans[0], spans.at(-1)];
  const [seam] = first && last ? innerRows([last, first]) : [];
  if (!first || !last || !seam || spans.length < 3) return undefined;
  /** What the seam's equation lacks when both ends have this tangent. */
  const lackWith = (tangent: Vec2): Vec2 => {
    const end = { before: 0, own: 1, after: 0, right: tangent };
    const tangents = solveTangents([end, ...innerRows(spans), end]) ?? [];
    const beside = add2(scale2(tangents.at(-2) ?? NOTHING, seam.before), scale2(tangents[1] ?? NOTHING, seam.after));
    return sub2(seam.right, add2(beside, scale2(tangent, seam.own)));
  };
  // The lack falls evenly with the tangent, and alike along both axes.
  const lack = lackWith(NOTHING);
  const tangent = scale2(lack, 1 / (lack[0] - lackWith([1, 0])[0]));
  return [add2(first.from, scale2(tangent, first.length / 3)), sub2(last.to, scale2(tangent, last.length / 3))];
}
