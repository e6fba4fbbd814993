/*
 * Finds equally long straight lines that follow each other across a square riser, and keeps their
 * lengths equal. Each axis is handled by itself: its pairs are collected first, then those without
 * a neighbouring pair are dropped, and the rest become one trait each. Ends are matched by place,
 * so lines needn't share a point.
 */
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { SolverPoint } from "../../problem/unknowns.ts";
import { AXES, type Drawing, type DrawnLine } from "../drawing.ts";
import { placeTrait, type Trait } from "../trait.ts";

const ALIKE = 2;
/** Two may be as long as each other by chance. */
const FEWEST = 3;
/** Millimetres. */
const SAME = 0.02;

interface Step {
  readonly tread: DrawnLine;
  readonly next: DrawnLine;
}

/** Steps and teeth that follow each other in one outline, three or more of one size, go on having one. */
export function stepTraits({ at, lines, placeOf }: Drawing): readonly Trait[] {
  const drawn = lines.filter(({ isHelper, isStraight }) => !isHelper && isStraight);
  const ends = groupBy(
    drawn.flatMap((line) => [line.a, line.b].map((end) => ({ line, place: placeOf(end) }))),
    ({ place }) => place,
  );
  const nextTo = (line: DrawnLine, end: SolverPoint): DrawnLine | undefined =>
    ends.get(placeOf(end))?.find((each) => each.line !== line)?.line;
  const otherEnd = (line: DrawnLine, end: SolverPoint): SolverPoint =>
    placeOf(line.a) === placeOf(end) ? line.b : line.a;

  return AXES.flatMap((axis) => {
    const reach = (line: DrawnLine, from: SolverPoint): number => at(otherEnd(line, from)[axis]) - at(from[axis]);
    const steps = drawn.flatMap((tread) =>
      [tread.a, tread.b].flatMap((end): readonly Step[] => {
        const riser = nextTo(tread, end);
        // The riser must run square to the axis and the tread must not, or there is no length to
        // compare.
        if (!riser || Math.abs(reach(riser, end)) > SAME || Math.abs(reach(tread, end)) < SAME) return [];
        const top = otherEnd(riser, end);
        const next = nextTo(riser, top);
        const isAlike = next !== undefined && Math.abs(reach(next, top) + reach(tread, end)) < SAME;
        // The same pair also turns up when starting from `next`, but with a negative reach, and is
        // dropped there.
        return isAlike && reach(next, top) > 0 ? [{ tread, next }] : [];
      }),
    );
    // The count includes the pair itself, so more than one means that another pair shares a line
    // with it, which makes three lines. Whether risers go up or down doesn't matter, so the tops
    // and gaps of teeth count too.
    const isRow = ({ tread, next }: Step): boolean =>
      steps.filter((each) => [each.tread, each.next].some((line) => line === tread || line === next)).length >
      FEWEST - 2;
    return steps.filter(isRow).map(({ tread, next }) => {
      // The two lines may be drawn in opposite directions. With the tread from 0 to 10 and the
      // next from 20 to 10 the sign is -1, and the terms give -10 + 10 = 0, as they should for
      // equal lengths.
      const sign = Math.sign((at(tread.b[axis]) - at(tread.a[axis])) * (at(next.b[axis]) - at(next.a[axis])));
      const terms = [
        [next.b[axis], 1],
        [next.a[axis], -1],
        [tread.b[axis], -sign],
        [tread.a[axis], sign],
      ] as const;
      return placeTrait("twins", ALIKE, terms, Math.abs(at(tread.b[axis]) - at(tread.a[axis])), at);
    });
  });
}
