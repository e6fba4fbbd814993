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
import { entityEndpoints, entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { leftNormal } from "#foundation/sketch-edit/left-normal.ts";

import type { ValueOf } from "./problem/equations.ts";
import type { SolverProblem } from "./problem/solver-problem.ts";
import type { SolverPoint, Unknown } from "./problem/unknowns.ts";
import { SAME_VALUE } from "./solving/equal-unknowns.ts";

/**
 * Takes handles and inner points of open splines along with the ends, but for those that a constraint places. They would
 * stay where they were, and bend the curve back to there.
 */
export function carrySplines({ geometry, definitions, items }: SolverProblem, sketch: Sketch, start: ValueOf): void {
  const { unknowns } = geometry;
  const sizeOf = (id: string, valueOf: ValueOf): number => {
    const [circle, line] = [geometry.circle(id), geometry.line(id)];
    if (circle) return valueOf(circle.radius);
    return line ? Math.hypot(valueOf(line.b.x) - valueOf(line.a.x), valueOf(line.b.y) - valueOf(line.a.y)) : 0;
  };
  const sliding = slidingSplines(
    sketch,
    (id) => Math.abs(sizeOf(id, unknowns.valueOf) - sizeOf(id, start)) > SAME_VALUE,
  );
  const splines = sketch.entities.flatMap((entity) =>
    entity.kind === "spline" && !sliding.has(entity.id) ? [entity] : [],
  );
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
    const ends = geometry.lineBetween(points[0], points.at(-1));
    if (!ends) continue;
    const [from, to] = [before(ends.a), before(ends.b)];
    const [newFrom, newTo] = [geometry.position(ends.a), geometry.position(ends.b)];
    const isClosed = dist2(from, to) < SAME_VALUE;
    if (isClosed || (dist2(from, newFrom) < SAME_VALUE && dist2(to, newTo) < SAME_VALUE)) continue;
    for (const id of [...points.slice(1, -1), ...handles]) {
      const point = geometry.point(id ?? undefined);
      if (!point || !isFree(point)) continue;
      const [x, y] = carriedAlong(before(point), [from, to], [newFrom, newTo]);
      carried.set(point.x, x).set(point.y, y);
    }
  }
  if (carried.size > 0) unknowns.take((unknown) => carried.get(unknown) ?? unknowns.valueOf(unknown));
}

/** As far along the new chord as before, and as far from it. */
function carriedAlong(point: Vec2, [a, b]: readonly [Vec2, Vec2], [newA, newB]: readonly [Vec2, Vec2]): Vec2 {
  const [chord, newChord, way] = [sub2(b, a), sub2(newB, newA), sub2(point, a)];
  const length = length2(chord);
  const along = scale2(newChord, dot2(chord, way) / length ** 2);
  return add2(add2(newA, along), scale2(leftNormal(normalize2(newChord)), cross2(chord, way) / length));
}

/**
 * The splines at whose ends a rounded or bevelled corner gets another size. Their ends slide to the new place; held as
 * sides of an outline, the curves would bend for it.
 */
function slidingSplines({ entities }: Sketch, isResized: (id: string) => boolean): ReadonlySet<string> {
  const helpers = entities.flatMap((entity) => (entity.kind === "line" && entity.construction ? [entity] : []));
  const arcs = entities.filter(({ kind }) => kind === "arc");
  const sized = new Set([...arcs, ...helpers].filter(({ id }) => isResized(id)).flatMap(entityPointIds));
  // Helping lines run from the corner to both ends of a bevel, and only one of them has the size.
  const cut = new Set([...sized, ...helpers.flatMap(({ a, b }) => (sized.has(a) || sized.has(b) ? [a, b] : []))]);
  return new Set(
    entities.flatMap((entity) =>
      entity.kind === "spline" && entityEndpoints(entity)?.some((end) => cut.has(end)) ? [entity.id] : [],
    ),
  );
}
