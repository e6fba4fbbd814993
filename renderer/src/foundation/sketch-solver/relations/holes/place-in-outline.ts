import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, Shape } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { levelsOf } from "../../drawing/levels.ts";
import {
  alongTerms,
  evenSides,
  middleOf,
  mirroredSpots,
  sidesOf,
  spotTerms,
  WAYS,
  widthOf,
  type Axis,
  type Outline,
  type Spot,
} from "../../drawing/outline.ts";
import { joinTerms } from "../../drawing/terms.ts";
import { MOST_TERMS, type Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { beginnings } from "../outlines/places.ts";
import { placeTrait } from "../trait-kinds.ts";

/** With more walls it takes too long. */
const MOST_WALLS = 1000;
/** Radians, or nearly so, as by hand. */
const HALF_TURN = 3;
/** A share of two steps: by hand they are hardly ever quite even. */
const SAME_STEP = 0.03;
/** Of these, what counts as the room between things that almost touch. */
const LEAST_ROOM = 1 / 3;

/** An outline's two sides along an axis, each times a factor. */
interface Sides {
  readonly outline: Outline;
  readonly low: number;
  readonly high: number;
}

/** What lies in outlines or stands on them, and goes along with these. */
export interface Contents {
  readonly drawing: Drawing;
  readonly layout: Layout;
  /** All whose place nothing else tells, with the outlines themselves. */
  readonly free: readonly Outline[];
  /** Those that have their place in a disc. */
  readonly inDiscs: ReadonlySet<Shape>;
  /** Holes and slots: they keep their size rather than their distance from edges. */
  readonly holesAndSlots: ReadonlySet<Shape>;
  /** The outlines in which they lie, or which they only touch or cross, as wheels do that stick out below a car. */
  readonly bases: ReadonlyMap<Outline, Outline>;
  /** Whether it is asked to another place altogether. */
  readonly goesFar: (shape: Shape) => boolean;
  /** Whether two are asked to come nearer or go further apart. */
  readonly areAsked: (one: Shape, other: Shape) => boolean;
}

/** Nothing where a shape stands alone, or where there is too much of it. */
export function contentsOf(
  drawing: Drawing,
  layout: Layout,
  inDiscs: ReadonlySet<Shape>,
  inBands: ReadonlySet<Shape>,
): Contents | undefined {
  const { endsOn, moves } = drawing;
  const { outlines, frameOf, baseOf, straight, round } = layout;
  const sides = [...straight, ...round];
  const isAlone = outlines.length === 1 && sides.every(({ shape }) => shape === outlines[0]?.shape);
  if (isAlone || sides.length > MOST_WALLS) return undefined;
  // A nut's pocket about a hole takes that along rather than ending on it.
  const isOnDisc = (outline: Outline): boolean =>
    outlines.some((disc) => endsOn.get(outline.shape)?.has(disc.shape) && frameOf(disc) !== outline);
  const free = outlines.filter(
    (outline) => !isOnDisc(outline) && !inDiscs.has(outline.shape) && !inBands.has(outline.shape),
  );
  const bases = new Map(
    free.flatMap((outline) => {
      const base = baseOf(outline);
      return base ? [[outline, base] as const] : [];
    }),
  );
  return {
    drawing,
    layout,
    free,
    inDiscs,
    holesAndSlots: new Set(round.flatMap(({ shape, sweep }) => (sweep > HALF_TURN ? [shape] : []))),
    bases,
    goesFar: (shape) => moves.some(({ isFar, shapes }) => isFar && shapes.has(shape)),
    areAsked: (one, other) => moves.some(({ shapes }) => shapes.has(one) && shapes.has(other)),
  };
}

/**
 * What lies in an outline or stands on it has its place there. Where it mirrors another, is level with others, or has even
 * steps or even room between, it goes on doing so. What lies midway between two sides stays there by the room around it.
 */
export function placeInOutlineTraits(contents: Contents): readonly Trait[] {
  const { drawing, layout, bases, goesFar, areAsked } = contents;
  const { geometry, at, size, near, endsOn } = drawing;
  const begun = beginnings(drawing);
  // These have no other base than their disc.
  const lugs = layout.outlines.flatMap((outline) =>
    layout.outlines.flatMap((disc) =>
      endsOn.get(outline.shape)?.has(disc.shape) === true ? [[outline, disc] as const] : [],
    ),
  );
  return [
    ...[...bases].flatMap(keepOnBase),
    ...[...bases, ...lugs].flatMap(keepMirrored),
    ...[...groupBy([...bases], ([, base]) => base).values()].flatMap((own) => {
      const inside = own.map(([outline]) => outline);
      return WAYS.flatMap(([axis]) => {
        const rows = levelsOf(inside, (outline) => middleOf(outline, axis), near);
        return [
          ...rows.flatMap((row) => keepLevel(row, axis)),
          // One end of a row may have its place elsewhere.
          ...[0, -1].flatMap((end) =>
            keepSteps(
              rows.flatMap((row) => row.at(end) ?? []),
              axis,
            ),
          ),
        ];
      });
    }),
  ];

  /**
   * As far as it was from where the base was begun, or from the middle of one that is even about an axis. Two that mirror
   * each other have their place by that. What stands on a side goes along with the nearest corner, firmer the smaller it
   * is, or stays in the middle.
   */
  function keepOnBase([outline, base]: readonly [Outline, Outline]): readonly Trait[] {
    const first = geometry.point(begun.get(outline.shape));
    if (!first || areAsked(outline.shape, base.shape) || goesFar(outline.shape)) return [];
    const [corner] = layout.frameOf(outline) ? [] : nearestSpot(base, geometry.position(first));
    return WAYS.flatMap(([axis, along]) => {
      const partner = partnerOf([outline, base], axis);
      const sides = corner ? [corner] : evenSides(base, axis);
      if (corner ? partner === outline : sides.length === 0 && (partner ?? outline) !== outline) return [];
      const anchors = sides.length > 0 ? sides : base.spots.slice(0, 1);
      const anchor = anchors.flatMap((spot) => spotTerms(spot, along, -1 / anchors.length));
      const width = corner ? Math.max(widthOf(outline, axis), near) : widthOf(base, axis);
      return placeTrait("point", PLACES.symmetry, [...alongTerms(first, along), ...anchor], width, at);
    });
  }

  function keepMirrored([outline, base]: readonly [Outline, Outline]): readonly Trait[] {
    return WAYS.flatMap(([axis]) => {
      const partner = partnerOf([outline, base], axis);
      if (!partner || partner === outline) return [];
      // Lugs get longer or shorter with their disc, and are as far out as each other.
      const [one, other] = [outline, partner].map((each) =>
        bases.has(each) ? middle(each) : outerSide(each, base, axis),
      );
      return one && other ? keepBalance([one, middle(base, -2), other], axis, PLACES.symmetry) : [];
    });
  }

  function partnerOf([outline, base]: readonly [Outline, Outline], axis: Axis): Outline | undefined {
    const mirrored = 2 * middleOf(base, axis) - middleOf(outline, axis);
    if (mirroredSpots(base, axis).length === 0) return undefined;
    const beside = [...bases, ...lugs].flatMap(([each, other]) => (other === base ? [each] : []));
    return [outline, ...beside].find((other) => Math.abs(middleOf(other, axis) - mirrored) < near);
  }

  function keepLevel(row: readonly Outline[], axis: Axis): readonly Trait[] {
    return row
      .slice(1)
      .flatMap((outline, i) => keepBalance([middle(row[i] ?? outline, -1), middle(outline)], axis, PLACES.levelHoles));
  }

  /** Holes by their middles, and windows by the room between them. All together are firmer than what each would keep. */
  function keepSteps(steps: readonly Outline[], axis: Axis): readonly Trait[] {
    return steps.slice(2).flatMap((next, i) => {
      const [former = next, outline = next] = steps.slice(i);
      const both = middleOf(next, axis) - middleOf(former, axis);
      const room = both - widthOf(outline, axis) - (widthOf(former, axis) + widthOf(next, axis)) / 2;
      const weight = ((PLACES.evenSteps / 2) * size * (steps.length - 2)) / Math.max(room, LEAST_ROOM * both);
      const sides = [{ outline: former, low: 0, high: 1 }, middle(outline, -2), { outline: next, low: 1, high: 0 }];
      return keepBalance(sides, axis, weight, SAME_STEP * both);
    });
  }

  /** Sides go on adding up to as much, where the middles add up to nothing. */
  function keepBalance(sides: readonly Sides[], axis: Axis, weight: number, most = near): readonly Trait[] {
    const sum = sides.reduce((total, { outline, low, high }) => total + middleOf(outline, axis) * (low + high), 0);
    if (Math.abs(sum) > most || sides.some(({ outline }) => goesFar(outline.shape))) return [];
    const terms = joinTerms(
      sides.flatMap(({ outline, low, high }) =>
        sidesOf(outline, axis).flatMap(({ point }, i) => alongTerms(point, WAYS[axis][1], i === 0 ? low : high)),
      ),
    );
    return terms.length > MOST_TERMS ? [] : [placeTrait("alignment", weight, terms, size, at)];
  }
}

const middle = (outline: Outline, factor = 1): Sides => ({ outline, low: factor / 2, high: factor / 2 });

/** Seen from the middle of another outline. */
const outerSide = (outline: Outline, base: Outline, axis: Axis): Sides =>
  middleOf(outline, axis) < middleOf(base, axis) ? { outline, low: 1, high: 0 } : { outline, low: 0, high: 1 };

const nearestSpot = ({ spots }: Outline, place: Vec2): readonly Spot[] =>
  spots.toSorted((one, other) => dist2(one.place, place) - dist2(other.place, place)).slice(0, 1);
