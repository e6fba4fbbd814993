import { dist2, dot2, normalize2, sub2 } from "#foundation/basics/math/vec2.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import { pointOf, type EntityMap, type Sketch, type SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { movablePointIds } from "#foundation/sketch-edit/movable-points.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { drawnShapes } from "../problem/drawn-shapes.ts";
import { buildSolverPrimitives } from "../problem/solver-problem.ts";
import type { DragTarget } from "../solve-request.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";
import { countReversed, isCollapsed } from "../spoiled-curves.ts";

import { followHeld } from "./follow-held.ts";
import { holdingParallels } from "./holding-parallels.ts";
import { endsGone, outlinesOf, outlinesWith } from "./outlines.ts";
import { pulledSide, type PulledSide } from "./pulled-side.ts";

/** With more that hangs together it takes too long for a step of a drag: the pulled shape stays as the drag left it... */
const MOST_IN_MOTION = 80;
/** ...or all of it. */
const MOST_ENTITIES = 200;
/** How many times as far anything may go for that: held at a corner, a shape could swing far away. */
const MOST_DETOUR = 2;
/** The share of the way by which a shape goes along at both ends when it doesn't stay. */
const ALONG = 0.4;
/** The share of a shape's points that may go along when it stays: else what is far from the pull would stretch for it. */
const MOST_GOING = 0.6;
/** Radians beyond half a circle: a bow that is pulled farther out becomes a ball. */
const SWOLLEN = 0.3;

/**
 * What hangs together with dragged points, with as little else changed as can be. The nearest way to where they are dragged
 * may bend their shape, and stretch others that would only have to follow. A shape goes whole only where it can't stay.
 */
export function stretchOrMove(
  part: Sketch,
  dragged: Sketch,
  drag: readonly DragTarget[],
  values: ReadonlyMap<string, number>,
): Sketch {
  const pointIds = drag.map(({ pointId }) => pointId);
  if (part.entities.length > MOST_ENTITIES) return dragged;
  const shapes = drawnShapes(part);
  const outlines = outlinesWith(pointIds, outlinesOf(part, shapes));
  const isLarge = part.entities.length > MOST_IN_MOTION;
  const pulled = new Set(isLarge ? pointIds.flatMap((id) => [...shapes.of(id)]) : pointIds);
  const follow = (side?: PulledSide, stays = false): Sketch | undefined => {
    const problem = holdingParallels(buildSolverPrimitives(part, values), part);
    return followHeld(dragged, { part, problem, isHeld: (id) => pulled.has(id), pulled, side, stays, values });
  };
  const way = farthestWay(part, dragged, pointIds);
  const endsOf = (after: Sketch) => endsGone(outlines, after);
  const isSound = (after: Sketch, ends = pointIds): boolean =>
    !isCollapsed(after) &&
    countReversed(part, after) <= countReversed(part, dragged) &&
    farthestWay(part, after, ends) <= MOST_DETOUR * way;
  const side = isLarge ? undefined : pulledSide(part, drag);
  const isPulled = (entity: SketchEntity): boolean => movablePointIds(entity).every((id) => pulled.has(id));
  if (!side && part.entities.every(isPulled)) return dragged;
  // A bow rather goes as it is.
  const line = pointIds.length === 2 ? side : undefined;
  const slid = line && follow(line);
  const first = slid ?? follow() ?? dragged;
  const isTorn = side !== undefined && !line && areEndsLeft(first);
  const isOff = isTorn || isCarriedOff(first) || farthestWay(part, first, pointIds) < SAME_VALUE;
  const stayed = isOff && !isLarge ? follow(side, true) : undefined;
  if (stayed && hasStayed(stayed) && isSound(stayed, [])) return stayed;
  // Drawn out by its middle alone, it would become a ball.
  if (isTorn) return part;
  // One that can't stretch goes where the pointer does.
  const whole = isOff && slid ? follow() : undefined;
  const followed = whole && endsOf(whole).every(({ low, high }) => Math.abs(high - low) < SAME_VALUE) ? whole : first;
  return isSound(followed) ? followed : dragged;

  /** Not all that is pulled could go along. */
  function areEndsLeft(after: Sketch): boolean {
    const [from, to] = [sketchIndex(part).entities, sketchIndex(after).entities];
    const ways = pointIds.map((id) => sub2(pointOf(to, id) ?? [0, 0], pointOf(from, id) ?? [0, 0]));
    return ways.some((each) => dist2(each, ways[0] ?? each) > ALONG * way);
  }

  function isCarriedOff(after: Sketch): boolean {
    return endsOf(after).some(({ low, high }) => low * high > (ALONG * way) ** 2);
  }

  /** And changed only along the way of its side. */
  function hasStayed(after: Sketch): boolean {
    const goesAside = endsOf(after).some(
      ({ axis, low, high }) => line && Math.max(Math.abs(low), Math.abs(high)) > Math.abs(line.way[axis]) + ALONG * way,
    );
    const [from, to] = [sketchIndex(part).entities, sketchIndex(after).entities];
    const isBall = part.entities.some(({ id }) => sweepOf(to, id) > Math.max(sweepOf(from, id), Math.PI) + SWOLLEN);
    return (
      farthestWay(part, after, pointIds) > SAME_VALUE &&
      !isCarriedOff(after) &&
      !goesAside &&
      !isBall &&
      !hasGone(after)
    );
  }

  function hasGone(after: Sketch): boolean {
    const [from, to] = [sketchIndex(part).entities, sketchIndex(after).entities];
    return drag.some(({ pointId, target }) => {
      const ahead = normalize2(sub2(target, pointOf(from, pointId) ?? target));
      const shape = [...shapes.of(pointId)];
      const going = shape.filter(
        (id) => dot2(ahead, sub2(pointOf(to, id) ?? [0, 0], pointOf(from, id) ?? [0, 0])) > ALONG * way,
      );
      return going.length > MOST_GOING * shape.length;
    });
  }
}

function sweepOf(entities: EntityMap, id: string): number {
  const entity = entities.get(id);
  const curve = entity?.kind === "arc" ? entityCurve(entities, entity) : undefined;
  return curve?.kind === "arc" ? curve.sweep : 0;
}

/** How far the point went that went farthest; the centres of flat arcs go far for little, unless they are pulled. */
export function farthestWay(before: Sketch, after: Sketch, pulled: readonly string[]): number {
  const places = sketchIndex(after).entities;
  const centres = new Set(before.entities.flatMap((entity) => (entity.kind === "arc" ? [entity.center] : [])));
  for (const id of pulled) centres.delete(id);
  return before.entities.reduce((farthest, entity) => {
    const place = entity.kind === "point" && !centres.has(entity.id) && pointOf(places, entity.id);
    return place ? Math.max(farthest, dist2(place, [entity.x, entity.y])) : farthest;
  }, 0);
}
