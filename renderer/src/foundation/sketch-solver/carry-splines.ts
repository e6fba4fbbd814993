/*
 * Moves the free points of splines after other points have moved. The start values are those from
 * before, the geometry has the present ones. A spline is split into stretches at its ends and at
 * inner points that aren't free; what lies between is carried from the old chord of its stretch to
 * the new one. Results are gathered first and taken in one go, so that the chords are all read
 * from the same values.
 */
import {
  add2,
  cross2,
  dist2,
  dot2,
  length2,
  normalize2,
  scale2,
  sub2,
  type Vec2,
} from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { leftNormal } from "#foundation/sketch-edit/left-normal.ts";

import type { ValueOf } from "./problem/equations.ts";
import type { SolverProblem } from "./problem/solver-problem.ts";
import type { SolverPoint, Unknown } from "./problem/unknowns.ts";
import { SAME_VALUE } from "./solving/equal-unknowns.ts";

/**
 * Takes handles and inner points of open splines along with the ends, or with the nearest points before and after them that a
 * constraint places. They would stay where they were, and bend the curve back to there.
 */
export function carrySplines({ geometry, definitions, items }: SolverProblem, sketch: Sketch, start: ValueOf): void {
  const { unknowns } = geometry;
  const splines = sketch.entities.filter((entity) => entity.kind === "spline");
  if (splines.length === 0) return;
  const equations = [...definitions, ...items.flatMap(({ asks }) => asks.equations ?? [])];
  const placed = new Set([
    ...equations.flatMap((equation) => equation.unknowns),
    ...items.flatMap(({ asks }) => asks.equal?.flat() ?? []),
  ]);
  const isFree = ({ x, y }: SolverPoint): boolean =>
    [x, y].every((each) => !placed.has(each) && !unknowns.isFixed(each));
  const before = ({ x, y }: SolverPoint): Vec2 => [start(x), start(y)];
  const carried = new Map<Unknown, number>();
  for (const { points, handles = [] } of splines) {
    // With five points of which the third is placed, the stops are 0, 2 and 4: point 1 and the
    // first handle go with the first stretch, point 3 and the last handle with the second.
    const stops = points.flatMap((id, i) => {
      const point = geometry.point(id);
      const isInside = i > 0 && i < points.length - 1;
      return point && !(isInside && isFree(point)) ? [{ i, point }] : [];
    });
    stops.slice(1).forEach((end, at) => {
      const begin = stops[at] ?? end;
      const [from, to] = [before(begin.point), before(end.point)];
      const [newFrom, newTo] = [geometry.position(begin.point), geometry.position(end.point)];
      // Stops that lay together have no chord to measure along, and its length is a divisor in
      // carriedAlong.
      const isClosed = dist2(from, to) < SAME_VALUE;
      if (isClosed || (dist2(from, newFrom) < SAME_VALUE && dist2(to, newTo) < SAME_VALUE)) return;
      // The curve has one at either end.
      const ownHandles = handles.filter((_, i) => (i === 0 ? begin.i === 0 : end.i === points.length - 1));
      for (const id of [...points.slice(begin.i + 1, end.i), ...ownHandles]) {
        const point = geometry.point(id ?? undefined);
        if (!point || !isFree(point)) continue;
        const [x, y] = carriedAlong(before(point), [from, to], [newFrom, newTo]);
        carried.set(point.x, x).set(point.y, y);
      }
    });
  }
  if (carried.size > 0) unknowns.take((unknown) => carried.get(unknown) ?? unknowns.valueOf(unknown));
}

/** As far along the new chord as before, and as far from it. */
function carriedAlong(point: Vec2, [a, b]: readonly [Vec2, Vec2], [newA, newB]: readonly [Vec2, Vec2]): Vec2 {
  // When a chord from [0, 0] to [10, 0] is stretched to [20, 0], a point at [5, 2] goes to [10,
  // 2]: the way along grows with the chord, the distance from it doesn't.
  const [chord, newChord, way] = [sub2(b, a), sub2(newB, newA), sub2(point, a)];
  const length = length2(chord);
  const along = scale2(newChord, dot2(chord, way) / length ** 2);
  return add2(add2(newA, along), scale2(leftNormal(normalize2(newChord)), cross2(chord, way) / length));
}
