import { dist2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { buildSolverPrimitives, type SolverItem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { disturbLeast } from "../resizing/disturb-least.ts";
import { wholeShapes, type WholeShape } from "../resizing/whole-shapes.ts";
import { solvedSketch } from "../solved-sketch.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";
import { solveArranged } from "../solving/solve-problem.ts";
import { withoutTears } from "../solving/without-tears.ts";
import { countReversed, isCollapsed } from "../spoiled-curves.ts";

import { tiedPart } from "./tied-part.ts";

/** With more that hangs together it takes too long for a step of a drag. */
const MOST_ENTITIES = 200;
/** How many times as far anything may go for shapes to stay whole: held at a corner, one could swing far away. */
const MOST_DETOUR = 2;

/**
 * A dragged sketch in which the shapes that only follow have moved whole, where they can: a pocket that keeps its
 * distance from the side of a plate would otherwise stretch when someone pulls at that.
 */
export function othersKeptWhole(
  before: Sketch,
  dragged: Sketch,
  pointIds: readonly string[],
  values: ReadonlyMap<string, number>,
): Sketch {
  const part = tiedPart(before, pointIds);
  if (part.entities.length > MOST_ENTITIES) return dragged;
  const problem = buildSolverPrimitives(part, values);
  const { geometry, items } = problem;
  const { unknowns } = geometry;
  const shapes = wholeShapes(part, geometry, []);
  const pulled = new Set(pointIds.flatMap((id) => geometry.point(id) ?? []));
  const isPulled = ({ points }: WholeShape): boolean => points.some((point) => pulled.has(point));

  const places = new Map<Unknown, number>();
  const after = entityMap(dragged);
  for (const entity of dragged.entities) {
    const [point, place] = [geometry.point(entity.id), pointOf(after, entity.id)];
    if (point && place) places.set(point.x, place[0]).set(point.y, place[1]);
    const circle = entity.kind === "circle" ? geometry.circle(entity.id) : undefined;
    if (circle && entity.kind === "circle") places.set(circle.radius, entity.radius);
  }
  const valueOf = (unknown: Unknown): number => places.get(unknown) ?? unknowns.valueOf(unknown);
  const isWhole = ({ equations }: WholeShape): boolean =>
    equations.every(({ errors }) => errors(valueOf).every((error) => Math.abs(error) < SAME_VALUE));
  if (shapes.every((shape) => isPulled(shape) || isWhole(shape))) return dragged;

  const held = shapes
    .filter(isPulled)
    .flatMap(({ points, radii }) => points.flatMap(({ x, y }) => [x, y]).concat(radii));
  const pull: SolverItem = {
    ownerId: "",
    asks: { equal: held.map((unknown) => [unknown, unknowns.addConstant(valueOf(unknown))]) },
  };
  const asPulled = (shape: WholeShape): WholeShape => ({ ...shape, isResized: isPulled(shape) });
  const canFollow = disturbLeast(geometry, part, shapes.map(asPulled), [], (asks) => {
    const wish: SolverItem = { ownerId: "", asks };
    const { solved, freedom } = solveArranged(null, withoutTears({ ...problem, items: [...items, pull, wish] }));
    return solved ? freedom : undefined;
  });
  if (!canFollow) return dragged;
  const followed = solvedSketch(before, geometry, unknowns.valueOf, values);
  const isWorse =
    isCollapsed(followed) ||
    countReversed(before, followed) > countReversed(before, dragged) ||
    farthestWay(before, followed) > MOST_DETOUR * farthestWay(before, dragged);
  return isWorse ? dragged : followed;
}

/** How far the point went that went farthest. */
function farthestWay(before: Sketch, after: Sketch): number {
  const places = entityMap(after);
  return before.entities.reduce((farthest, entity) => {
    const place = entity.kind === "point" && pointOf(places, entity.id);
    return place ? Math.max(farthest, dist2(place, [entity.x, entity.y])) : farthest;
  }, 0);
}
