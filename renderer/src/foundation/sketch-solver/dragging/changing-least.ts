import { dist2, dot2, normalize2, scale2, sub2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { drawnShapes } from "../problem/drawn-shapes.ts";
import { buildSolverPrimitives } from "../problem/solver-problem.ts";
import type { DragTarget } from "../solve-request.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";
import { countReversed, isCollapsed } from "../spoiled-curves.ts";

import { followHeld, type PulledSide } from "./follow-held.ts";
import { holdingParallels } from "./holding-parallels.ts";
import { holding, type Held } from "./left-behind.ts";
import { tiedPart } from "./tied-part.ts";

/** With more that hangs together it takes too long for a step of a drag: the pulled shape stays as the drag left it... */
const MOST_IN_MOTION = 80;
/** ...or all of it. */
const MOST_ENTITIES = 200;
/** How many times as far anything may go for that: held at a corner, a shape could swing far away. */
export const MOST_DETOUR = 2;

/**
 * A dragged sketch in which as little else has changed as can be. The nearest way to where the points are dragged may bend
 * their shape, and stretch others that would only have to follow.
 */
export function changingLeast(
  before: Sketch,
  dragged: Sketch,
  drag: readonly DragTarget[],
  values: ReadonlyMap<string, number>,
  held: readonly Held[] = [],
): Sketch {
  const pointIds = drag.map(({ pointId }) => pointId);
  const part = tiedPart(before, pointIds);
  if (part.entities.length > MOST_ENTITIES) return dragged;
  const problemOf = () => holding(holdingParallels(buildSolverPrimitives(part, values), part), held);
  const shapes = drawnShapes(part);
  const isLarge = part.entities.length > MOST_IN_MOTION;
  const pulled = new Set(isLarge ? pointIds.flatMap((id) => [...shapes.of(id)]) : pointIds);
  const side = isLarge ? undefined : pulledSide(part, drag);
  const follow = (by?: PulledSide) =>
    followHeld(dragged, { part, problem: problemOf(), isHeld: (id) => pulled.has(id), pulled, side: by, values });
  const stretched = side && follow(side);
  const isWhole = (after: Sketch): boolean => !side || isMovedWhole(shapes.of(side.line.a), before, after);
  const moved = !stretched || isWhole(stretched) ? follow() : undefined;
  const followed = moved && isWhole(moved) ? moved : (stretched ?? moved);
  if (!followed) return dragged;
  const isWorse =
    isCollapsed(followed) ||
    countReversed(before, followed) > countReversed(before, dragged) ||
    farthestWay(before, followed, pointIds) > MOST_DETOUR * farthestWay(before, dragged, pointIds);
  return isWorse ? dragged : followed;
}

/** How far the point went that went farthest; the centres of flat arcs go far for little, unless they are pulled. */
export function farthestWay(before: Sketch, after: Sketch, pulled: readonly string[]): number {
  const places = entityMap(after);
  const centres = new Set(before.entities.flatMap((entity) => (entity.kind === "arc" ? [entity.center] : [])));
  for (const id of pulled) centres.delete(id);
  return before.entities.reduce((farthest, entity) => {
    const place = entity.kind === "point" && !centres.has(entity.id) && pointOf(places, entity.id);
    return place ? Math.max(farthest, dist2(place, [entity.x, entity.y])) : farthest;
  }, 0);
}

/** One that can't stretch goes where the pointer does. */
function isMovedWhole(shape: ReadonlySet<string>, before: Sketch, after: Sketch): boolean {
  const [from, to] = [entityMap(before), entityMap(after)];
  const ways = [...shape].map((id) => sub2(pointOf(to, id) ?? [0, 0], pointOf(from, id) ?? [0, 0]));
  return ways.every((way) => dist2(way, ways[0] ?? way) < SAME_VALUE);
}

/** The side of an outline whose ends are pulled the same way. */
function pulledSide(sketch: Sketch, drag: readonly DragTarget[]): PulledSide | undefined {
  const targets = new Map(drag.map(({ pointId, target }) => [pointId, target]));
  const joined = new Set<string>();
  for (const entity of sketch.entities)
    if (entity.kind !== "line" || !targets.has(entity.a) || !targets.has(entity.b))
      for (const id of entityPointIds(entity)) joined.add(id);
  const places = entityMap(sketch);
  for (const line of sketch.entities) {
    if (line.kind !== "line" || targets.size !== 2 || !joined.has(line.a) || !joined.has(line.b)) continue;
    const [a, b, toA, toB] = [
      pointOf(places, line.a),
      pointOf(places, line.b),
      targets.get(line.a),
      targets.get(line.b),
    ];
    if (!a || !b || !toA || !toB) continue;
    const [way, along] = [sub2(toA, a), normalize2(sub2(b, a))];
    if (dist2(way, sub2(toB, b)) < SAME_VALUE) return { line, way: sub2(way, scale2(along, dot2(way, along))) };
  }
  return undefined;
}
