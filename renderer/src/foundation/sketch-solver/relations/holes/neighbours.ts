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
export function neighbourTraits({ drawing, layout, free }: Contents): readonly Trait[] {
  const { at, size, near, geometry } = drawing;
  const { frameOf, baseOf } = layout;
  const begun = beginnings(drawing);
  const steps: Room[] = [];
  const traits = [...groupBy(free, baseOf)].flatMap(([base, contents]) =>
    base ? contents.flatMap((one) => [...keepNearCorner(one, base), ...keepTogether(one, contents, base)]) : [],
  );
  return [...traits, ...equalRoomTraits(steps, drawing)];

  function keepNearCorner(outline: Outline, base: Outline): readonly Trait[] {
    const first = geometry.point(begun.get(outline.shape));
    const [corner] = first ? nearestTo(geometry.position(first), base.spots, ({ place }) => place) : [];
    if (!first || !corner) return [];
    return WAYS.flatMap(([axis, along]) => {
      const terms = [...alongTerms(first, along), ...spotTerms(corner, along, -1)];
      // What stands on a side goes along the firmer the smaller it is.
      const width = Math.max(widthOf(frameOf(outline) ? base : outline, axis), near);
      return placeTrait("point", PLACES.symmetry, terms, width, at);
    });
  }

  function keepTogether(one: Outline, contents: readonly Outline[], base: Outline): readonly Trait[] {
    const others = contents.filter((other) => other !== one);
    const nearest = nearestTo(middle(one), others, middle).slice(0, NEAREST);
    return nearest.flatMap((other) => WAYS.flatMap(([axis]) => keepStep(one, other, axis, base)));
  }

  function keepStep(one: Outline, other: Outline, axis: Axis, base: Outline): readonly Trait[] {
    const step = middleOf(other, axis) - middleOf(one, axis);
    const ahead = step < 0 ? -1 : 1;
    const terms = joinTerms([...middleTerms(other, axis, ahead), ...middleTerms(one, axis, -ahead)]);
    if (terms.length === 0) return [];
    const length = Math.abs(step);
    if (length < near) return [placeTrait("alignment", PLACES.levelHoles, terms, size, at)];
    steps.push({ kind: "step", axis, base, form: 0, length, terms });
    return [placeTrait("gap", PLACES.room, terms, length, at)];
  }
}

const nearestTo = <Item>(place: Vec2, items: readonly Item[], placeOf: (item: Item) => Vec2): readonly Item[] =>
  items.toSorted((one, other) => dist2(placeOf(one), place) - dist2(placeOf(other), place));

const middle = (outline: Outline): Vec2 => [middleOf(outline, 0), middleOf(outline, 1)];

/** The middle of a patterned row moves half as far as its last copy does. */
const middleTerms = (outline: Outline, axis: Axis, times: number): readonly Term[] =>
  sidesOf(outline, axis).flatMap(({ point, copy = point }) => alongTerms(copy, WAYS[axis][1], times / 2));
