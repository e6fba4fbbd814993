import { entityPointIds } from "../sketch/entities.ts";
import type { Sketch } from "../sketch/sketch.ts";

import { arrange } from "./arrangement.ts";
import { groupFreedom } from "./gcs-system.ts";
import type { Planegcs } from "./load-planegcs.ts";
import type { SolverProblem } from "./solver-problem.ts";
import type { Unknown } from "./unknowns.ts";

/** Beyond this many points the answer is not worth the wait. */
const MOST_POINTS = 120;

/** The entities of a solved sketch that can't move: points first, then curves; null for a large sketch. */
export function determinedItems(
  library: Planegcs,
  problem: SolverProblem,
  { entities }: Sketch,
  freedom: number,
): readonly string[] | null {
  if (freedom === 0) return entities.map(({ id }) => id);
  const points = entities.filter(({ kind }) => kind === "point");
  if (points.length > MOST_POINTS) return null;

  const { geometry } = problem;
  const isHeld = heldUnknowns(library, problem);
  const heldPoints = new Set(
    points
      .filter(({ id }) => {
        const point = geometry.point(id);
        return point && isHeld(point.x) && isHeld(point.y);
      })
      .map(({ id }) => id),
  );
  const curves = entities.filter((entity) => {
    if (entity.kind === "point" || !entityPointIds(entity).every((id) => heldPoints.has(id))) return false;
    const radius = entity.kind === "circle" ? geometry.circle(entity.id)?.radius : undefined;
    return radius === undefined || isHeld(radius);
  });
  return [...heldPoints, ...curves.map(({ id }) => id)];
}

/** An unknown is held when fixing it takes no freedom from the rest. */
function heldUnknowns(library: Planegcs, problem: SolverProblem): (unknown: Unknown) => boolean {
  const arrangement = arrange(problem, problem.items);
  const known = new Map<Unknown, boolean>();

  function isHeld(unknown: Unknown): boolean {
    const placed = arrangement.toPlace.some(({ placement }) => placement?.unknowns.includes(unknown));
    const { equals, groups } = placed ? arrange(problem, problem.items, [unknown]) : arrangement;
    if (equals.isFixed(unknown)) return true;
    const representative = equals.representative(unknown);
    const group = groups.find(({ unknowns }) => unknowns.has(representative));
    if (!group) return false;
    const freedom = groupFreedom(library, group, equals);
    return freedom === 0 || groupFreedom(library, group, equals, representative) === freedom;
  }
  return (unknown) => {
    const representative = arrangement.equals.representative(unknown);
    const held = known.get(representative) ?? isHeld(unknown);
    known.set(representative, held);
    return held;
  };
}
