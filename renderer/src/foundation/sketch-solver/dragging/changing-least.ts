import { dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch, type SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { drawnShapes } from "../problem/drawn-shapes.ts";
import { buildSolverPrimitives, type SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { arrange } from "../solving/arrangement.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";
import { countReversed, isCollapsed } from "../spoiled-curves.ts";

import { followHeld } from "./follow-held.ts";
import { holdingParallels } from "./holding-parallels.ts";
import { tiedPart } from "./tied-part.ts";

/** With more that hangs together it takes too long for a step of a drag: the pulled shape stays as the drag left it... */
const MOST_IN_MOTION = 80;
/** ...or all of it. */
const MOST_ENTITIES = 200;
/** How many times as far anything may go for that: held at a corner, a shape could swing far away. */
const MOST_DETOUR = 2;

/**
 * A dragged sketch in which as little else has changed as can be. The nearest way to where the points are dragged may bend
 * their shape, and stretch others that would only have to follow.
 */
export function changingLeast(
  before: Sketch,
  dragged: Sketch,
  pointIds: readonly string[],
  values: ReadonlyMap<string, number>,
): Sketch {
  const part = tiedPart(before, pointIds);
  if (part.entities.length > MOST_ENTITIES) return dragged;
  const problem = holdingParallels(buildSolverPrimitives(part, values), part);
  const after = entityMap(dragged);
  if (hasOnlyMovedAlong(problem, pointIds, after)) return dragged;

  const shapes = drawnShapes(part);
  const isLarge = part.entities.length > MOST_IN_MOTION;
  const pulled = new Set(isLarge ? pointIds.flatMap((id) => [...shapes.of(id)]) : pointIds);
  const shifts = new Map<ReadonlySet<string>, Vec2>();
  const isWhole = (entity: SketchEntity): boolean => {
    const next = after.get(entity.id);
    if (entity.kind === "circle" && next?.kind === "circle")
      return pulled.has(entity.center) || Math.abs(next.radius - entity.radius) < SAME_VALUE;
    if (entity.kind !== "point" || next?.kind !== "point" || pulled.has(entity.id)) return true;
    const shift = sub2([next.x, next.y], [entity.x, entity.y]);
    const known = shifts.get(shapes.of(entity.id)) ?? shift;
    shifts.set(shapes.of(entity.id), known);
    return dist2(shift, known) < SAME_VALUE;
  };
  if (part.entities.every(isWhole)) return dragged;

  const followed = followHeld(dragged, { part, problem, isHeld: (id) => pulled.has(id), pulled, values });
  if (!followed) return dragged;
  const isWorse =
    isCollapsed(followed) ||
    countReversed(before, followed) > countReversed(before, dragged) ||
    farthestWay(before, followed) > MOST_DETOUR * farthestWay(before, dragged);
  return isWorse ? dragged : followed;
}

/** Whether nothing has moved but what has to be level with the pulled points, such as two sides of a rectangle. */
function hasOnlyMovedAlong(
  problem: SolverProblem,
  pointIds: readonly string[],
  after: ReadonlyMap<string, SketchEntity>,
): boolean {
  const { geometry } = problem;
  const { valueOf } = geometry.unknowns;
  const ends = pointIds.flatMap((id) => geometry.point(id) ?? []).flatMap(({ x, y }) => [x, y]);
  const { equals } = arrange(problem, ends);
  const level = new Set(ends.map((unknown) => equals.representative(unknown)));
  const hasStayed = (unknown: Unknown, value: number): boolean =>
    Math.abs(valueOf(unknown) - value) < SAME_VALUE || level.has(equals.representative(unknown));
  return [...geometry.entities.values()].every((entity) => {
    const [point, place] = [geometry.point(entity.id), pointOf(after, entity.id)];
    if (!point || !place) return after.get(entity.id) === entity;
    return hasStayed(point.x, place[0]) && hasStayed(point.y, place[1]);
  });
}

/** How far the point went that went farthest. */
function farthestWay(before: Sketch, after: Sketch): number {
  const places = entityMap(after);
  const centres = new Set(before.entities.flatMap((entity) => (entity.kind === "arc" ? [entity.center] : [])));
  return before.entities.reduce((farthest, entity) => {
    const place = entity.kind === "point" && !centres.has(entity.id) && pointOf(places, entity.id);
    return place ? Math.max(farthest, dist2(place, [entity.x, entity.y])) : farthest;
  }, 0);
}
