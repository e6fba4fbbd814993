import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { AXES, type Drawing, type DrawnLine } from "../drawing.ts";
import type { Trait } from "../trait.ts";

import { alikeTrait, areAlike, levelsOf } from "./alike.ts";

const ALIKE = 2;
/** At both ends of an outline, where notches are often put off the middle. */
const NEARLY_ALIKE = 0.5;

// Of the longer one, the shares by which lengths may differ.
const BY_HAND = 0.06;
const NEARLY = 0.25;

/**
 * Of a side that notches, teeth or fins interrupt, each piece changes as the next one does, so that these stay even; but
 * what lies beyond them at the two ends of the outline only as the other end does.
 */
export function interruptedSideTraits({ at, lines, near }: Drawing): readonly Trait[] {
  const drawn = lines.filter(({ isHelper, isStraight }) => !isHelper && isStraight);
  return AXES.flatMap((axis) => {
    const across = axis === "x" ? "y" : "x";
    const lengthOf = ({ a, b }: DrawnLine): number => Math.abs(at(b[axis]) - at(a[axis]));
    const shapes = groupBy(
      drawn.filter((line) => lengthOf(line) > near),
      ({ shape }) => shape,
    );
    return [...shapes.values()].flatMap((level) => {
      const places = level.flatMap(({ a, b }) => [at(a[axis]), at(b[axis])]);
      const [low, high] = [Math.min(...places), Math.max(...places)];
      const isOuter = ({ a, b }: DrawnLine): boolean =>
        [a, b].some((end) => at(end[axis]) < low + near || at(end[axis]) > high - near);
      return levelsOf(level, ({ a }) => at(a[across]), near).flatMap((side) => {
        const inOrder = side.toSorted((one, other) => at(one.a[axis]) - at(other.a[axis]));
        const inner = inOrder.filter((piece) => !isOuter(piece));
        return keepEven(inner, ALIKE).concat(keepEven(inOrder.filter(isOuter), NEARLY_ALIKE));
      });
    });

    function keepEven(row: readonly DrawnLine[], nearly: number): readonly Trait[] {
      return row.slice(1).flatMap((piece, i) => {
        const former = row[i] ?? piece;
        const longer = Math.max(lengthOf(former), lengthOf(piece));
        if (!areAlike(former, piece, axis, NEARLY * longer, at)) return [];
        const weight = areAlike(former, piece, axis, BY_HAND * longer, at) ? ALIKE : nearly;
        return [alikeTrait(weight, piece, former, axis, at)];
      });
    }
  });
}
