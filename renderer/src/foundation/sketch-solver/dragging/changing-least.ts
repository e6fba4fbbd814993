import { dist2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { drawnShapes } from "../problem/drawn-shapes.ts";
import { buildSolverPrimitives } from "../problem/solver-problem.ts";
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
  const shapes = drawnShapes(part);
  const isLarge = part.entities.length > MOST_IN_MOTION;
  const pulled = new Set(isLarge ? pointIds.flatMap((id) => [...shapes.of(id)]) : pointIds);
  const followed = followHeld(dragged, { part, problem, isHeld: (id) => pulled.has(id), pulled, values });
  if (!followed) return dragged;
  const isWorse =
    isCollapsed(followed) ||
    countReversed(before, followed) > countReversed(before, dragged) ||
    farthestWay(before, followed) > MOST_DETOUR * farthestWay(before, dragged);
  return isWorse ? dragged : followed;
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
