import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";

import { MOST_TERMS } from "../../../solving/minimising/cost.ts";
import { isStraight, type Drawing } from "../../drawing.ts";
import { sidesOf, spotTerms, WAYS, widthOf, type Axis, type Figure } from "../../figure.ts";
import type { Layout } from "../../layout.ts";
import { joinTerms, placeTrait, type Trait } from "../../trait.ts";
import { PLACES, SHARES } from "../../weights.ts";
import { yielding } from "../arcs/arc-bend.ts";

import type { Contents } from "./contents.ts";

/** The share by which their widths may differ: panes that were drawn by hand hardly ever have one size. */
const NEARLY = 0.06;

/** Tells windows and slots from round holes and from what slants. */
export function windowsOf({ at }: Drawing, { straight }: Layout): (figure: Figure) => boolean {
  const slanting = new Set(straight.flatMap((side) => (isStraight(side, at) ? [] : [side.shape])));
  return ({ shape, spots }) => !slanting.has(shape) && !spots.some(({ isCircle }) => isCircle);
}

/**
 * Pockets, windows and pickets on one outline that are as wide or as high as each other go on being so, and go along
 * with one that has a typed size. Where one gets another size, so do those that are like it altogether; holes and slots may
 * differ.
 */
export function likeWindowTraits({ drawing, bases, bores }: Contents): readonly Trait[] {
  const { sketch, geometry, resized, at } = drawing;
  const isTyped = ({ shape }: Figure): boolean =>
    sketch.dimensions.some(({ refs }) =>
      refs.every((ref) => shape.has(entityPointIds(geometry.entities.get(ref))[0] ?? ref)),
    );
  const isAsked = ({ shape }: Figure): boolean => resized.some(({ shapes }) => shapes.has(shape));
  const others = [...bases.keys()].filter(({ shape }) => !bores.has(shape));
  return [...groupBy(others, (figure) => bases.get(figure)).values()].flatMap((beside) => {
    const typedFirst = [...new Set([...beside.filter(isTyped), ...beside])];
    return typedFirst.flatMap((figure, i) =>
      WAYS.flatMap(([axis]) => {
        const isLike = (other: Figure): boolean =>
          isAsked(other) ? areLike(figure, other) : areAlike(figure, other, axis);
        const alike = typedFirst.slice(0, i).filter(isLike);
        const twins = new Set([...alike.slice(0, 1), ...alike.slice(-1)]);
        return [...twins].flatMap((twin) => keepAlike(figure, twin, axis));
      }),
    );
  });

  function keepAlike(one: Figure, other: Figure, axis: Axis): readonly Trait[] {
    const [width, twice] = [widthOf(one, axis), widthOf(other, axis)];
    const along = WAYS[axis][1];
    const extent = (figure: Figure, share: number) =>
      sidesOf(figure, axis).flatMap((spot, side) => spotTerms(spot, along, side === 0 ? -share : share));
    const terms = joinTerms([...extent(one, 1), ...extent(other, -width / twice)]);
    const isTold = terms.length > 0 && terms.length <= MOST_TERMS;
    return isTold ? [yielding(placeTrait("twins", PLACES.twins, terms, width, at), SHARES.smallerWindow)] : [];
  }
}

export const areLike = (one: Figure, other: Figure): boolean =>
  one.curves.length === other.curves.length && WAYS.every(([axis]) => areAlike(one, other, axis));

function areAlike(one: Figure, other: Figure, axis: Axis): boolean {
  const [width, others] = [widthOf(one, axis), widthOf(other, axis)];
  return Math.abs(width - others) < NEARLY * Math.max(width, others);
}
