/*
 * Looks for pairs of equally long straight lines joined by a riser square to them, and ties the
 * length of each pair's second line to that of the first. Lines are neighbours where their ends
 * share a place, even if they have different points there. The pairs of both axes are gathered
 * before any is chosen, because the treads of one axis are the risers of the other.
 */
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { SolverPoint } from "../../../problem/unknowns.ts";
import { AXES, type Drawing, type DrawnLine } from "../../drawing.ts";
import type { Trait } from "../../trait.ts";
import { PLACES } from "../../weights.ts";

import { alikeTrait } from "./alike.ts";

interface Step {
  readonly tread: DrawnLine;
  readonly riser: DrawnLine;
  readonly next: DrawnLine;
  readonly axis: (typeof AXES)[number];
  /**
   * Seen while going towards higher values along `axis`, whichever way the lines were drawn.
   */
  readonly goesUp: boolean;
}

/** Steps that follow each other up or down an outline, three or more of one size, go on having one. */
export function stepTraits({ at, lines, near, placeOf }: Drawing): readonly Trait[] {
  const drawn = lines.filter(({ isHelper, isStraight }) => !isHelper && isStraight);
  const ends = groupBy(
    drawn.flatMap((line) => [line.a, line.b].map((end) => ({ line, place: placeOf(end) }))),
    ({ place }) => place,
  );
  // Where more than two lines meet, the first other one in drawing order counts.
  const nextTo = (line: DrawnLine, end: SolverPoint): DrawnLine | undefined =>
    ends.get(placeOf(end))?.find((each) => each.line !== line)?.line;
  const otherEnd = (line: DrawnLine, end: SolverPoint): SolverPoint =>
    placeOf(line.a) === placeOf(end) ? line.b : line.a;

  const all = AXES.flatMap((axis) => {
    const across = axis === "x" ? "y" : "x";
    const reach = (line: DrawnLine, from: SolverPoint): number => at(otherEnd(line, from)[axis]) - at(from[axis]);
    return drawn.flatMap((tread) =>
      [tread.a, tread.b].flatMap((end): readonly Step[] => {
        const riser = Math.abs(reach(tread, end)) < near ? undefined : nextTo(tread, end);
        if (!riser || Math.abs(reach(riser, end)) > near) return [];
        const top = otherEnd(riser, end);
        const next = nextTo(riser, top);
        // Both reaches lead away from the riser, so in a stair they cancel out: a tread from 0 to
        // 10 gives -10, the next from 10 to 20 gives +10. In a U both would have the same sign.
        const isAlike = next !== undefined && Math.abs(reach(next, top) + reach(tread, end)) < near;
        // Each pair is found from both of its lines; asking for a positive reach keeps it once.
        return isAlike && reach(next, top) > 0
          ? [{ tread, riser, next, axis, goesUp: at(top[across]) > at(end[across]) }]
          : [];
      }),
    );
  });
  // Two may be as long as each other by chance, unless they are as high as each other, too.
  const isInRow = (step: Step): boolean =>
    all.some((each) =>
      each.axis === step.axis
        ? each !== step && each.goesUp === step.goesUp && haveCommonLine(each, step)
        : each.tread === step.riser || each.next === step.riser,
    );
  // A pair stays if another one that goes the same way shares a line with it, or if its riser is
  // itself paired with an equal riser. Each tread is tied only to its neighbour, so four in a row
  // need three traits.
  return all.filter(isInRow).map(({ tread, next, axis }) => alikeTrait(PLACES.evenPieces, next, tread, axis, at));
}

const haveCommonLine = (one: Step, other: Step): boolean =>
  one.tread === other.tread || one.tread === other.next || one.next === other.tread || one.next === other.next;
