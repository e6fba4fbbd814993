import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { isStraight, type Drawing } from "../drawing.ts";
import { sidesOf, spotTerms, WAYS, widthOf, type Axis, type Figure, type Layout } from "../layout.ts";
import { joinTerms, MOST_TERMS, placeTrait, type Trait } from "../trait.ts";

const ALIKE = 4;
/** The share by which their widths may differ: panes that were drawn by hand hardly ever have one size. */
const NEARLY = 0.06;

/** Tells windows and slots from round holes and from what slants. */
export function openingsOf({ at }: Drawing, { straight }: Layout): (figure: Figure) => boolean {
  const slanting = new Set(straight.flatMap((side) => (isStraight(side, at) ? [] : [side.shape])));
  return ({ shape, spots }) => !slanting.has(shape) && !spots.some(({ isCircle }) => isCircle);
}

/**
 * Windows, slots and compartments of about one width or height go on having one, so that each takes its share of a larger
 * frame; round holes may differ, and slants are firmer than that.
 */
export function likeOpeningTraits(
  { at }: Drawing,
  frames: ReadonlyMap<Figure, Figure>,
  isOpening: (figure: Figure) => boolean,
): readonly Trait[] {
  return [...groupBy(frames.keys(), (figure) => frames.get(figure)).values()].flatMap((figures) => {
    const openings = figures.filter(isOpening);
    return WAYS.flatMap(([axis]) => {
      const bySize = openings.toSorted((one, other) => widthOf(one, axis) - widthOf(other, axis));
      return bySize.slice(1).flatMap((figure, i) => keepAlike(bySize[i], figure, axis));
    });
  });

  function keepAlike(one: Figure | undefined, other: Figure, axis: Axis): readonly Trait[] {
    const [small, large] = [one ? widthOf(one, axis) : 0, widthOf(other, axis)];
    if (!one || large - small > NEARLY * large || small === 0) return [];
    const along = axis === 0 ? ([1, 0] as const) : ([0, 1] as const);
    const extent = (figure: Figure, share: number) =>
      sidesOf(figure, axis).flatMap((spot, side) => spotTerms(spot, along, side === 0 ? -share : share));
    const terms = joinTerms([...extent(other, 1), ...extent(one, -large / small)]);
    return terms.length > 0 && terms.length <= MOST_TERMS ? [placeTrait("twins", ALIKE, terms, large, at)] : [];
  }
}
