import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { SolverProblem } from "./problem/solver-problem.ts";
import type { Unknown } from "./problem/unknowns.ts";
import { arrange, type Arrangement, type EquationGroup } from "./solving/arrangement.ts";
import { MovableGroup } from "./solving/movable-group.ts";

/** Beyond this many points the answer is not worth the wait. */
const MOST_POINTS = 120;
/**
 * How much of a wish to move an unknown comes true where it can't move. Rounding leaves a hundredth of this; one that
 * can move only if a thousand others go along still has a hundred times as much.
 */
const HELD = 1e-8;

/** The entities of a solved sketch that can't move, points before curves; null for a large sketch. */
export function determinedItems(
  problem: SolverProblem,
  { entities }: Sketch,
  freedom: number,
): readonly string[] | null {
  if (freedom === 0) return entities.map(({ id }) => id);
  const points = entities.filter(({ kind }) => kind === "point");
  if (points.length > MOST_POINTS) return null;

  const { geometry } = problem;
  const isHeld = heldUnknowns(problem);
  const heldPoints = new Set<string>();
  for (const { id } of points) {
    const point = geometry.point(id);
    if (point && isHeld(point.x) && isHeld(point.y)) heldPoints.add(id);
  }
  const curves = entities.filter((entity) => {
    if (entity.kind === "point" || !entityPointIds(entity).every((id) => heldPoints.has(id))) return false;
    const radius = entity.kind === "circle" ? geometry.circle(entity.id)?.radius : undefined;
    return radius === undefined || isHeld(radius);
  });
  return [...heldPoints, ...curves.map(({ id }) => id)];
}

function heldUnknowns(problem: SolverProblem): (unknown: Unknown) => boolean {
  const common = arrange(problem);
  const placed = new Set(common.toPlace.flatMap(({ placement }) => placement?.unknowns ?? []));
  const heldIn = new Map<EquationGroup, ReadonlySet<Unknown>>();

  return (unknown) => {
    // What follows from the rest is left out of the equations unless it is asked for.
    const arrangement = placed.has(unknown) ? arrange(problem, (each) => each === unknown) : common;
    const { equals, groups } = arrangement;
    if (equals.isFixed(unknown)) return true;
    const representative = equals.representative(unknown);
    const group = groups.find(({ unknowns }) => unknowns.has(representative));
    if (!group) return false;
    const held = heldIn.get(group) ?? heldOf(group, arrangement);
    heldIn.set(group, held);
    return held.has(representative);
  };
}

/** Wishes to move each of the group's unknowns in turn. */
function heldOf(group: EquationGroup, { equals }: Arrangement): ReadonlySet<Unknown> {
  const nearestStep = new MovableGroup(group, equals).steps(() => 1);
  const held = [...group.unknowns].filter((_, index) => {
    const wish = new Float64Array(group.unknowns.size);
    wish[index] = 1;
    return Math.abs(nearestStep(wish)[index] ?? 0) < HELD;
  });
  return new Set(held);
}
