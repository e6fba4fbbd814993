import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { SolverPoint } from "../../../problem/unknowns.ts";
import { AXES, type Drawing, type DrawnLine } from "../../drawing.ts";
import type { Trait } from "../../trait.ts";
import { PLACES } from "../../weights.ts";

import { alikeTrait, areAlike, levelsOf } from "./alike.ts";

// Of the longer one, the shares by which lengths may differ.
const BY_HAND = 0.06;
const NEARLY = 0.25;

/**
 * Of a side that notches, teeth or fins interrupt, each piece changes as the next one does, so that these stay even; but
 * what lies beyond them at the two ends of the outline only as the other end does.
 */
export function interruptedSideTraits({ at, lines, resized, near }: Drawing): readonly Trait[] {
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
        return keepEven(inner, PLACES.evenPieces).concat(
          keepEven(inOrder.filter(isOuter), PLACES.unlikePieces),
          followResized(side),
        );
      });
    });

    /** Whether it reaches from one end of a distance that gets another value to the other. */
    function isResized({ a, b }: DrawnLine): boolean {
      const isAt = (place: number) => (end: SolverPoint) => Math.abs(at(end[axis]) - place) < near;
      const [from, to] = [isAt(at(a[axis])), isAt(at(b[axis]))];
      return resized.some(({ ends }) => ends.some(from) && ends.some(to) && ends.every((end) => from(end) || to(end)));
    }

    /** Where one piece gets another size, so do all that are as long, also those at the ends. */
    function followResized(side: readonly DrawnLine[]): readonly Trait[] {
      const first = side.find(isResized);
      return side.flatMap((piece) =>
        first && piece !== first && areAlike(first, piece, axis, BY_HAND * lengthOf(first), at)
          ? [alikeTrait(PLACES.resizedPiece, piece, first, axis, at)]
          : [],
      );
    }

    function keepEven(row: readonly DrawnLine[], nearly: number): readonly Trait[] {
      return row.slice(1).flatMap((piece, i) => {
        const former = row[i] ?? piece;
        const longer = Math.max(lengthOf(former), lengthOf(piece));
        if (!areAlike(former, piece, axis, NEARLY * longer, at)) return [];
        const weight = areAlike(former, piece, axis, BY_HAND * longer, at) ? PLACES.evenPieces : nearly;
        return [alikeTrait(weight, piece, former, axis, at)];
      });
    }
  });
}
