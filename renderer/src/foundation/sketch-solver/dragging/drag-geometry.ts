import type { ValueOf } from "../problem/equations.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";
import type { DragTarget } from "../solve-request.ts";
import { arrange } from "../solving/arrangement.ts";
import type { EqualUnknowns } from "../solving/equal-unknowns.ts";
import { MovableGroup } from "../solving/movable-group.ts";
import { placeRest } from "../solving/solve-problem.ts";

import { dragGroup } from "./drag-group.ts";

/** Brings points of a solved problem as close to their targets as everything else allows, and tells the new values. */
export function dragGeometry(problem: SolverProblem, drag: readonly DragTarget[]): ValueOf {
  const targets = drag.flatMap(({ pointId, target: [x, y] }) => {
    const point = problem.geometry.point(pointId);
    return point ? [[point.x, x] as const, [point.y, y] as const] : [];
  });
  const arrangement = arrange(problem, new Set(targets.map(([unknown]) => unknown)));
  const { equals, groups } = arrangement;
  const wishes = new Map<Unknown, number[]>();
  for (const [unknown, target] of targets) {
    if (equals.isFixed(unknown)) continue;
    const representative = equals.representative(unknown);
    wishes.set(representative, [...(wishes.get(representative) ?? []), target]);
  }
  const means = new Map([...wishes].map(([unknown, all]) => [unknown, all.reduce((a, b) => a + b, 0) / all.length]));

  const kept = sharedRadii(problem, equals, new Set(drag.map(({ pointId }) => pointId)));
  for (const group of groups) {
    const own = [...means].filter(([unknown]) => group.unknowns.has(unknown));
    const sizes = [...kept].filter((radius) => group.unknowns.has(radius));
    if (own.length > 0) dragGroup(new MovableGroup(group, equals), new Map(own), sizes);
    for (const [unknown] of own) means.delete(unknown);
  }
  for (const [unknown, target] of means) equals.setValue(unknown, target);
  placeRest(arrangement);
  return equals.valueOf;
}

/**
 * The radii of arcs that are moved by their centres and as large as others elsewhere. Who swings a slot by one of its
 * ends doesn't mean its width.
 */
function sharedRadii(
  { geometry }: SolverProblem,
  equals: EqualUnknowns,
  pointIds: ReadonlySet<string>,
): ReadonlySet<Unknown> {
  const arcs = [...geometry.entities.values()].filter((entity) => entity.kind === "arc");
  if (!arcs.some(({ center }) => pointIds.has(center))) return new Set();
  const centers = new Map<Unknown, Set<string>>();
  for (const { id, center } of arcs) {
    const circle = geometry.circle(id);
    if (!circle) continue;
    const radius = equals.representative(circle.radius);
    centers.set(radius, (centers.get(radius) ?? new Set()).add(center));
  }
  const isMoved = (center: string): boolean => pointIds.has(center);
  return new Set([...centers].flatMap(([radius, all]) => (all.size > 1 && [...all].some(isMoved) ? [radius] : [])));
}
