import { cross2, scale2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { sketchCurveChain } from "#foundation/sketch-edit/chain.ts";

import type { Drawing, DrawnLine, Measured } from "../drawing/drawing.ts";
import { stepBetween, sumMeasured, together, valueMeasured } from "../drawing/measures.ts";
import { SAME_PLACE } from "../drawing/places.ts";
import { keep } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { PLACES } from "../least-change/weights.ts";

/** Those that are meant as equal may differ by this share of a size: by hand they are hardly ever the same... */
export const ABOUT_EQUAL = 0.075;
/** ...though what differs by more than this share of that is ever less likely to be. */
const LIKELY = 0.5;

/** A length, a distance or a radius that may be meant to be as large as others. */
export interface Equal {
  /** Only what agrees in all of this is compared, such as the outline and the axis. */
  readonly among: readonly unknown[];
  readonly measured: Measured;
  /** What else must be as large, such as the next side. */
  readonly beside?: number;
  /** In millimetres: by so much the next larger one may differ and still be meant as equal. */
  readonly tolerance: number;
  readonly weight: number;
}

/**
 * What is about equal stays so: so is what lies in the middle or in a row of equal steps, walls of one thickness, stairs and
 * bolt circles. Each stays as many times as large as the next smaller one: fins that were drawn by hand grow alike.
 */
export function equalTraits(all: readonly Equal[]): readonly Trait[] {
  const groups: Equal[][] = [];
  for (const each of all.toSorted((one, other) => sizeOf(one) - sizeOf(other))) {
    const group = groups.find((others) => areAlike(others.at(-1), each));
    if (group) group.push(each);
    else groups.push([each]);
  }
  return groups.flatMap((group) =>
    // The first one follows the last, or it would leave the others for less than these do.
    (group.length > 2 ? group : group.slice(1)).flatMap((each) => {
      const former = group.at(group.indexOf(each) - 1);
      if (!former) return [];
      const difference = together([each.measured, 1], [former.measured, -sizeOf(each) / sizeOf(former)]);
      const unlikely = differenceOf(former, each) / each.tolerance - LIKELY;
      const share = Math.max(0, Math.min(1, 1 - unlikely / (1 - LIKELY)));
      // The more are about alike, the less it is by chance.
      const times = each.tolerance > SAME_PLACE ? group.length - 1 : 1;
      return keep("alike", each.weight * times * share, difference, sizeOf(each));
    }),
  );
}

const sizeOf = ({ measured }: Equal): number => Math.max(measured.drawn, SAME_PLACE);

const areAlike = (one: Equal | undefined, other: Equal): boolean =>
  one !== undefined &&
  one.among.every((each, i) => each === other.among[i]) &&
  differenceOf(one, other) < other.tolerance;

const differenceOf = (one: Equal, other: Equal): number =>
  Math.hypot(sizeOf(one) - sizeOf(other), (one.beside ?? 0) - (other.beside ?? 0));

/** Arcs of one size in an outline, such as the ends of notches or the lobes of a heart. */
export const equalRadii = ({ arcs, at }: Drawing): readonly Equal[] =>
  arcs.map(({ radius, shape }) => ({
    among: ["radius", shape],
    measured: valueMeasured(radius, at),
    tolerance: SAME_PLACE,
    weight: PLACES.twins,
  }));

/** Sides that repeat together with the next one, as in stairs, teeth and fins. */
export function equalSides(drawing: Drawing): readonly Equal[] {
  const { axes, at, near } = drawing;
  const sides = drawing.lines.filter(({ isCurve, isHelper }) => !isCurve && !isHelper);
  const nextTo = neighbourFinder(sides, drawing);
  return sides.flatMap((side) => {
    const { shape, a, b, length, isLevelOrUpright } = side;
    // Slanting ones hardly ever are as long as each other by chance, whatever is next to them.
    const lengthsBeside = isLevelOrUpright ? nextTo(side) : [length];
    return axes.flatMap((axis): readonly Equal[] => {
      const step = at(b[axis]) - at(a[axis]);
      if (Math.abs(step) < near) return [];
      const measured = sumMeasured(stepBetween(a[axis], b[axis], Math.sign(step)), at);
      return lengthsBeside.map((beside) => ({
        among: [axis, isLevelOrUpright, shape],
        measured,
        beside,
        tolerance: isLevelOrUpright ? ABOUT_EQUAL * (length + Math.abs(beside)) : near,
        weight: PLACES.equalSides,
      }));
    });
  });
}

/**
 * Tells how long the sides at both ends of one are: less than nothing where they lie to the right of it as one goes along the
 * outline. So fins differ from the gaps between them.
 */
function neighbourFinder(
  sides: readonly DrawnLine[],
  { sketch, placeName }: Drawing,
): (side: DrawnLine) => readonly number[] {
  // Mirrored sides were drawn the other way round than the first one of their shape.
  const firsts = [...groupBy(sides, ({ shape }) => shape).values()].flatMap(([first]) => first ?? []);
  const links = firsts.flatMap(({ id }) => sketchCurveChain(sketch, id));
  const backward = new Set(links.flatMap(({ id, reversed }) => (reversed ? id : [])));
  const endsAt = groupBy(
    sides.flatMap((side) => [
      { side, end: side.a, out: side.way },
      { side, end: side.b, out: scale2(side.way, -1) },
    ]),
    ({ end }) => placeName(end),
  );
  return (side) => {
    const beside = [side.a, side.b].map((end) => {
      const next = endsAt.get(placeName(end))?.find((other) => other.side !== side);
      if (!next) return 0;
      const sine = cross2(side.way, next.out);
      if (Math.abs(sine) < SAME_PLACE) return undefined;
      return next.side.length * Math.sign(sine) * (backward.has(side.id) ? -1 : 1);
    });
    // At a mirror line a side goes on straight: it is only half a side there, and like no whole one.
    return beside.every((each) => each !== undefined) ? beside : [];
  };
}
