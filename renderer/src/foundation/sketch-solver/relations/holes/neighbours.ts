import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import {
  alongTerms,
  middleOf,
  sidesOf,
  spotTerms,
  WAYS,
  widthOf,
  type Axis,
  type Outline,
} from "../../drawing/outline.ts";
import { joinTerms, type Term } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { beginnings } from "../outlines/places.ts";
import { placeTrait } from "../trait-kinds.ts";

import type { Contents } from "./contents.ts";
import { equalRoomTraits, type Room } from "./equal-rooms.ts";

/** Each goes along with so many others. */
const NEAREST = 2;

/**
 * What lies in an outline goes along with the nearest corner of that, and with the others nearest to it: what is level with
 * them stays so, and even steps stay even.
 */
export function neighbourTraits({ drawing, layout, free, bases, areAsked }: Contents): readonly Trait[] {
  const { at, size, near, geometry } = drawing;
  const begun = beginnings(drawing);
  return [
    ...[...bases].flatMap(keepNearCorner),
    ...[...groupBy(free, layout.frameOf)].flatMap(([frame, inside]) => (frame ? keepTogether(frame, inside) : [])),
  ];

  function keepNearCorner([outline, base]: readonly [Outline, Outline]): readonly Trait[] {
    const first = geometry.point(begun.get(outline.shape));
    if (!first || areAsked(outline.shape, base.shape)) return [];
    const [corner] = nearestTo(geometry.position(first), base.spots, ({ place }) => place);
    return WAYS.flatMap(([axis, along]) => {
      const terms = [...alongTerms(first, along), ...(corner ? spotTerms(corner, along, -1) : [])];
      // What stands on a side goes along the firmer the smaller it is.
      const width = Math.max(widthOf(layout.frameOf(outline) ? base : outline, axis), near);
      return placeTrait("point", PLACES.symmetry, terms, width, at);
    });
  }

  function keepTogether(base: Outline, inside: readonly Outline[]): readonly Trait[] {
    const steps: Room[] = [];
    const traits = inside.flatMap((one) => {
      const others = inside.filter((other) => other !== one);
      return nearestTo(middle(one), others, middle)
        .slice(0, NEAREST)
        .flatMap((other) => WAYS.flatMap(([axis]) => keepStep(one, other, axis)));
    });
    return [...traits, ...equalRoomTraits(steps, drawing)];

    function keepStep(one: Outline, other: Outline, axis: Axis): readonly Trait[] {
      const step = middleOf(other, axis) - middleOf(one, axis);
      const ahead = step < 0 ? -1 : 1;
      const terms = joinTerms([...middleTerms(other, axis, ahead), ...middleTerms(one, axis, -ahead)]);
      if (terms.length === 0) return [];
      if (Math.abs(step) < near) return [placeTrait("alignment", PLACES.levelHoles, terms, size, at)];
      const length = Math.abs(step);
      steps.push({ kind: "step", axis, base, curves: 0, length, terms });
      return [placeTrait("gap", PLACES.room, terms, length, at)];
    }
  }
}

const nearestTo = <Item>(place: Vec2, items: readonly Item[], placeOf: (item: Item) => Vec2): readonly Item[] =>
  items.toSorted((one, other) => dist2(placeOf(one), place) - dist2(placeOf(other), place));

const middle = (outline: Outline): Vec2 => [middleOf(outline, 0), middleOf(outline, 1)];

/** The middle of a patterned row moves half as far as its last copy does. */
const middleTerms = (outline: Outline, axis: Axis, times: number): readonly Term[] =>
  sidesOf(outline, axis).flatMap(({ point, copy = point }) => alongTerms(copy, WAYS[axis][1], times / 2));
