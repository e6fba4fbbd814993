import { dist2 } from "#foundation/basics/math/vec2.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { AXES } from "../drawing/places.ts";
import { difference } from "../problem/equations.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";
import type { DragTarget } from "../solve-request.ts";
import { solvedSketch } from "../solved-sketch.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import { breaksLevels } from "./breaks-levels.ts";
import { dragGeometry } from "./drag-geometry.ts";
import { dragStart } from "./drag-start.ts";
import { leavesItsHold } from "./left-behind.ts";
import { stretchOrMove, farthestWay } from "./stretch-or-move.ts";
import { tiedPart } from "./tied-part.ts";
import { withContents } from "./with-contents.ts";

/** The share of the way below which nothing else is tried: for a long hook that can take ten times as long. */
const ARRIVED = 0.01;
/** The share of its way that a whole shape may miss: pulled across the only way that it can go, it would slip aside. */
const MOST_MISSED = 0.95;
/** The share of that miss below which its points rather go by themselves: the end of a slot swings about the other one. */
const NEARER = 0.9;

interface Draggable {
  /** Solved. */
  readonly sketch: Sketch;
  readonly problem: SolverProblem;
  /** Of the driving dimensions, by id. */
  readonly values: ReadonlyMap<string, number>;
}

/**
 * Takes points as near to where they are dragged as all else lets them, and has the rest follow. An outline doesn't leave what
 * holds it: a plate stays about its hole. Nor do its levels break for what lies between them. What doesn't depend on the
 * targets is found here, once for all steps of a drag.
 */
export function followDrag(
  pointIds: readonly string[],
  { sketch, problem, values }: Draggable,
): (drag: readonly DragTarget[]) => Sketch {
  const part = tiedPart(sketch, pointIds);
  const start = dragStart(sketch, pointIds, values);
  const pullFreely = dragGeometry(problem, pointIds);
  let pullAsOne: typeof pullFreely | undefined;

  return (drag) => {
    const pulled = stretchOrMove(part, pull(drag), drag, values);
    const followed = withContents(start, inWhole(pulled));
    const isSpoiled = [leavesItsHold, breaksLevels].some((spoils) => spoils(start, followed));
    return isSpoiled ? sketch : followed;
  };

  /** What is pulled by all its points, such as a round end, goes as it is where that brings it as near. */
  function pull(drag: readonly DragTarget[]): Sketch {
    const missed = (after: Sketch): number => {
      const places = entityMap(after);
      return Math.max(...drag.map(({ pointId, target }) => dist2(pointOf(places, pointId) ?? target, target)));
    };
    const free = solvedSketch(part, problem.geometry, pullFreely(drag), values);
    if (pointIds.length === 1 || missed(free) <= ARRIVED * missed(part)) return free;
    pullAsOne ??= dragGeometry(movingAsOne(problem, pointIds), pointIds);
    const whole = solvedSketch(part, problem.geometry, pullAsOne(drag), values);
    const isStuck = farthestWay(part, whole, pointIds) < SAME_VALUE;
    if (missed(free) < NEARER * missed(whole) || isStuck) return free;
    return missed(whole) < MOST_MISSED * missed(part) ? whole : part;
  }

  function inWhole(after: Sketch): Sketch {
    const moved = entityMap(after);
    const entities = mapChanged(sketch.entities, (entity) => moved.get(entity.id) ?? entity);
    return entities === sketch.entities ? sketch : { ...sketch, entities };
  }
}

/** A solved problem in which these points stay as far from each other as they are. */
function movingAsOne(problem: SolverProblem, pointIds: readonly string[]): SolverProblem {
  const { geometry, items } = problem;
  const { valueOf } = geometry.unknowns;
  const points = pointIds.flatMap((id) => geometry.point(id) ?? []);
  const equations = points.slice(1).flatMap((point, i) => {
    const last = points[i] ?? point;
    return AXES.map((axis) => difference(last[axis], point[axis], valueOf(point[axis]) - valueOf(last[axis])));
  });
  return { ...problem, items: [...items, { ownerId: "", asks: { equations } }] };
}
