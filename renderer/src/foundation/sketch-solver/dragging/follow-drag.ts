import { dist2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { buildSolverPrimitives, type SolverProblem } from "../problem/solver-problem.ts";
import type { DragTarget } from "../solve-request.ts";
import { solvedSketch } from "../solved-sketch.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";
import { countReversed } from "../spoiled-curves.ts";

import { changingLeast, farthestWay, MOST_DETOUR } from "./changing-least.ts";
import { dragGeometry } from "./drag-geometry.ts";
import { holdingParallels } from "./holding-parallels.ts";
import { holding, leftBehind, type Held } from "./left-behind.ts";
import { withContents } from "./with-contents.ts";

/** Held across, an outline may slide upwards. */
const MOST_TRIES = 2;

interface Draggable {
  /** Solved. */
  readonly sketch: Sketch;
  readonly dragged: SolverProblem;
  /** Of the driving dimensions, by id. */
  readonly values: ReadonlyMap<string, number>;
}

/**
 * Takes points as near to where they are dragged as all else lets them, and has the rest follow. An outline changes its
 * shape rather than slide past what stays in it, and doesn't leave what holds it at all: a plate stays about its bore.
 */
export function followDrag(drag: readonly DragTarget[], { sketch, dragged, values }: Draggable): Sketch {
  const pointIds = drag.map(({ pointId }) => pointId);
  const first = follow(dragged, []);
  const held: Held[] = [];
  let last = first;
  let isHeld = false;
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    const { ends, isHolding } = leftBehind(sketch, last, pointIds);
    if (ends.length === 0) break;
    held.push(...ends);
    isHeld ||= isHolding;
    last = follow(holding(holdingParallels(buildSolverPrimitives(sketch, values), sketch), held), held);
  }
  if (last === first) return first;
  const isAsNear = missed(last) < missed(first) + SAME_VALUE;
  if ((isHeld || isAsNear) && !isTurned(last)) return last;
  return isHeld ? sketch : first;

  function follow(problem: SolverProblem, staying: readonly Held[]): Sketch {
    const nearest = solvedSketch(sketch, problem.geometry, dragGeometry(problem, drag), values);
    return withContents(sketch, changingLeast(sketch, nearest, drag, values, staying), pointIds, values);
  }

  function missed(after: Sketch): number {
    const places = entityMap(after);
    return Math.max(...drag.map(({ pointId, target }) => dist2(pointOf(places, pointId) ?? target, target)));
  }

  /** Held by its ends, an outline may turn round or inside out. */
  function isTurned(after: Sketch): boolean {
    return countReversed(sketch, after) > 0 || farthestWay(sketch, after, pointIds) > MOST_DETOUR * missed(sketch);
  }
}
