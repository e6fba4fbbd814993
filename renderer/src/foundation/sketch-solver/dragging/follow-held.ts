/*
 * Turns the places of held points into further conditions on a solver problem and solves it for
 * the rest. A first pass over the part gathers what is held and which way points are pulled; then
 * changeLeast and solveArranged work on the extended problem, and the result is read from its
 * unknowns. The constants are added to the unknowns of the given problem itself, not to a copy.
 */
import { sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

import type { Drawing } from "../drawing/drawing.ts";
import { changeLeast } from "../least-change/change-least.ts";
import type { SolverItem, SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { solvedSketch } from "../solved-sketch.ts";
import { solveArranged } from "../solving/solve-problem.ts";

import { pulledShapes, type PulledShapes } from "./pulled-shapes.ts";
import type { PulledSide } from "./pulled-side.ts";
import { pulledSides } from "./pulled-sides.ts";

interface Following {
  /** What may follow, as it was drawn, with what it follows. */
  readonly part: Sketch;
  /**
   * Knows the entities of the part by their ids; a point that its geometry doesn't have is not
   * held.
   */
  readonly problem: SolverProblem;
  /** Tells the points that stay where they were dragged to. */
  readonly isHeld: (pointId: string) => boolean;
  /**
   * Only those that are also held count as pulled.
   */
  readonly pulled?: ReadonlySet<string>;
  /**
   * Where given, it replaces the exact places of the pulled points.
   */
  readonly side?: PulledSide | undefined;
  /** The pulled shapes stay where they are, but for what is pulled. */
  readonly stays?: boolean;
  readonly values: ReadonlyMap<string, number>;
}

/** A dragged sketch in which the rest follows what is held, by the least change; nothing where it can't. */
export function followHeld(
  dragged: Sketch,
  { part, problem, isHeld, pulled = new Set(), side, stays = false, values }: Following,
): Sketch | undefined {
  const { geometry, items } = problem;
  const { unknowns } = geometry;
  const places = entityMap(dragged);
  const pull = new Map<string, Vec2>();
  const held: (readonly [Unknown, Unknown])[] = [];
  const hold = (unknown: Unknown, value: number): void => void held.push([unknown, unknowns.addConstant(value)]);
  for (const entity of part.entities) {
    // A held centre alone would leave the radius free, so the dragged one is held too.
    if (entity.kind === "circle" && isHeld(entity.center)) {
      const [circle, next] = [geometry.circle(entity.id), places.get(entity.id)];
      if (circle && next?.kind === "circle") hold(circle.radius, next.radius);
    }
    const [point, place] = [geometry.point(entity.id), pointOf(places, entity.id)];
    if (entity.kind !== "point" || !point || !place || !isHeld(entity.id)) continue;
    // These points are bound by the equations of the side alone, so they can still slide as far as
    // those allow.
    if (side && pulled.has(entity.id)) {
      pull.set(entity.id, side.way);
      continue;
    }
    // Drawn at [10, 5] and dragged to [12, 5], a point is pulled by [2, 0].
    if (pulled.has(entity.id)) pull.set(entity.id, sub2(place, [entity.x, entity.y]));
    hold(point.x, place[0]);
    hold(point.y, place[1]);
  }
  const staying: SolverItem = { ownerId: "", asks: { equal: held, equations: side?.equations(geometry) ?? [] } };
  const pulledProblem = { ...problem, items: [...items, staying] };
  const pulledIn = (drawing: Drawing): PulledShapes | undefined =>
    pull.size > 0 ? pulledShapes(drawing, pull, pulledSides(pulledProblem, pull), stays) : undefined;
  // Nothing is solved where changeLeast already fails.
  const canFollow = changeLeast(pulledProblem, part, { pulledIn }) && solveArranged(null, pulledProblem).solved;
  return canFollow ? solvedSketch(dragged, geometry, unknowns.valueOf, values) : undefined;
}
