/*
 * Splits each target into an x and a y wish, merges the wishes of coordinates that share a value,
 * then moves the groups that hold them one by one; coordinates in no group just take their wish.
 */
import type { ValueOf } from "../problem/equations.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";
import type { DragTarget } from "../solve-request.ts";

import { arrange } from "./arrangement.ts";
import { dragGroup } from "./drag-group.ts";
import { MovableGroup } from "./movable-group.ts";
import { placeRest } from "./solve-problem.ts";

/** Brings points of a solved problem as close to their targets as everything else allows, and tells the new values. */
export function dragGeometry(problem: SolverProblem, drag: readonly DragTarget[]): ValueOf {
  const targets = drag.flatMap(({ pointId, target: [x, y] }) => {
    const point = problem.geometry.point(pointId);
    return point ? [[point.x, x] as const, [point.y, y] as const] : [];
  });
  const dragged = targets.map(([unknown]) => unknown);
  const arrangement = arrange(problem, dragged);
  const { equals, groups } = arrangement;
  const wishes = new Map<Unknown, number[]>();
  for (const [unknown, target] of targets) {
    // Setting a constant's value would move everything that is equal to it.
    if (equals.isFixed(unknown)) continue;
    const representative = equals.representative(unknown);
    wishes.set(representative, [...(wishes.get(representative) ?? []), target]);
  }
  // Equal coordinates can only go to one place: the ends of a level line, dragged to heights 2 and
  // 4, both aim for 3.
  const means = new Map([...wishes].map(([unknown, all]) => [unknown, all.reduce((a, b) => a + b, 0) / all.length]));

  for (const group of groups) {
    const own = [...means].filter(([unknown]) => group.unknowns.has(unknown));
    if (own.length > 0) dragGroup(new MovableGroup(group, equals), new Map(own));
    // What a group has placed must not be overwritten below with the bare target, which its
    // equations may not allow.
    for (const [unknown] of own) means.delete(unknown);
  }
  for (const [unknown, target] of means) equals.setValue(unknown, target);
  placeRest(arrangement);
  return equals.valueOf;
}
