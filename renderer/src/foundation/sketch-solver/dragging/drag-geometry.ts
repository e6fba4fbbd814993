/*
 * Prepares a solved problem once for a whole drag, then answers each pointer position with new
 * values. Pulled coordinates that equations tie together are moved group by group through
 * dragGroup; free ones go straight to their targets. What follows from these is placed last. All
 * drags share the same unknowns, so each one first restarts them.
 */
import { addToList } from "#foundation/basics/values/lists-by-key.ts";

import type { ValueOf } from "../problem/equations.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";
import type { DragTarget } from "../solve-request.ts";
import { arrange } from "../solving/arrangement.ts";
import type { EqualUnknowns } from "../solving/equal-unknowns.ts";
import { MovableGroup } from "../solving/movable-group.ts";
import { placeRest } from "../solving/solve-problem.ts";

import { dragGroup } from "./drag-group.ts";

/**
 * Prepares to bring points of a solved problem as close to their targets as everything else allows. Each drag sets out from
 * there, and tells the new values.
 */
export function dragGeometry(
  problem: SolverProblem,
  pointIds: readonly string[],
): (drag: readonly DragTarget[]) => ValueOf {
  const { geometry } = problem;
  const coordinates = pointIds.flatMap((id) => {
    const point = geometry.point(id);
    return point ? [point.x, point.y] : [];
  });
  // Asking for the pulled coordinates keeps them in the equations, even where they would otherwise
  // be left out because they follow from the rest.
  const arrangement = arrange(problem, (unknown) => coordinates.includes(unknown));
  const { equals } = arrangement;
  // Fixed coordinates can't be pulled, and equal ones count once, through their representative.
  const pulled = new Set(
    coordinates.flatMap((unknown) => (equals.isFixed(unknown) ? [] : [equals.representative(unknown)])),
  );
  const kept = sharedRadii(problem, equals, new Set(pointIds));
  const groups = arrangement.groups.flatMap((group) => {
    const isOwn = (unknown: Unknown): boolean => group.unknowns.has(unknown);
    const own = [...pulled].filter(isOwn);
    return own.length > 0 ? [{ own, sizes: [...kept].filter(isOwn), group: new MovableGroup(group, equals) }] : [];
  });
  // What remains is in no group, so no equation holds it back.
  for (const unknown of groups.flatMap(({ own }) => own)) pulled.delete(unknown);

  return (drag) => {
    equals.restart();
    const wishes = new Map<Unknown, number[]>();
    for (const { pointId, target } of drag) {
      const point = geometry.point(pointId);
      if (!point) continue;
      addToList(wishes, equals.representative(point.x), target[0]);
      addToList(wishes, equals.representative(point.y), target[1]);
    }
    // Points that share a coordinate meet halfway: wishes of 10 and 12 give 11. A drag has to name
    // all the prepared points, since without a wish this is 0 / 0, NaN.
    const wishOf = (unknown: Unknown): number => {
      const all = wishes.get(unknown) ?? [];
      return all.reduce((a, b) => a + b, 0) / all.length;
    };
    for (const { own, sizes, group } of groups)
      dragGroup(group, new Map(own.map((unknown) => [unknown, wishOf(unknown)])), sizes);
    for (const unknown of pulled) equals.setValue(unknown, wishOf(unknown));
    // Has to come after both loops, since it derives the remaining unknowns from the values set
    // there.
    placeRest(arrangement);
    return equals.valueOf;
  };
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
    // A set of centres, so that two arcs around the same centre don't count as a shared radius.
    // The two ends of a slot do: two centres, and the radius is kept once either is pulled.
    centers.set(radius, (centers.get(radius) ?? new Set()).add(center));
  }
  const isMoved = (center: string): boolean => pointIds.has(center);
  return new Set([...centers].flatMap(([radius, all]) => (all.size > 1 && [...all].some(isMoved) ? [radius] : [])));
}
