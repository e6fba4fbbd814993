import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { isStraight, type Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { sidesOf, WAYS, widthOf, type Axis, type Outline } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, SHARES } from "../../least-change/weights.ts";
import type { Unknown } from "../../problem/unknowns.ts";
import { alikeTraits, reachBetween, type Reach } from "../alike.ts";
import { yielding } from "../arcs/arc-bend.ts";

import type { Contents } from "./place-in-outline.ts";

/** The share by which their widths may differ: panes that were drawn by hand hardly ever have one size. */
const SAME_WIDTH = 0.06;

/** Tells windows and slots from round holes and from what slants. */
export function windowsOf({ at }: Drawing, { straight }: Layout): (outline: Outline) => boolean {
  const slanting = new Set(straight.flatMap((side) => (isStraight(side, at) ? [] : [side.shape])));
  return ({ shape, spots }) => !slanting.has(shape) && !spots.some(({ isCircle }) => isCircle);
}

export const areLike = (one: Outline, other: Outline): boolean =>
  one.curves.length === other.curves.length && WAYS.every(([axis]) => areAlike(one, other, axis));

export function areAlike(one: Outline, other: Outline, axis: Axis): boolean {
  const [width, others] = [widthOf(one, axis), widthOf(other, axis)];
  return Math.abs(width - others) < SAME_WIDTH * Math.max(width, others);
}

/** Windows in one outline that are as wide or as high as each other go on being so. */
export function twinWindowTraits({ drawing: { at, resized }, bases, holesAndSlots }: Contents): readonly Trait[] {
  const windows = [...bases].filter(([{ shape }]) => !holesAndSlots.has(shape));
  return [...groupBy(windows, ([, base]) => base).values()].flatMap((inside) =>
    inside.flatMap(([outline], i) => WAYS.flatMap(([axis]) => keepWidth(outline, inside.slice(0, i), axis))),
  );

  /** Where one gets another size, so do only those that are like it altogether. */
  function keepWidth(outline: Outline, former: readonly (readonly [Outline, Outline])[], axis: Axis): readonly Trait[] {
    const alike = former.filter(([other]) => {
      const isAsked = resized.some(({ shapes }) => shapes.has(other.shape));
      return isAsked ? areLike(outline, other) : areAlike(outline, other, axis);
    });
    const twins = new Set([...alike.slice(0, 1), ...alike.slice(-1)]);
    return [...twins].flatMap(([twin]) =>
      alikeTraits(
        "alike",
        PLACES.twins,
        [extentOf(outline, axis), extentOf(twin, axis)],
        widthOf(outline, axis),
        at,
      ).map((trait) => yielding(trait, SHARES.smallerWindow)),
    );
  }
}

function extentOf(outline: Outline, axis: Axis): Reach {
  const [low, high] = sidesOf(outline, axis);
  return low && high ? reachBetween(low, high, axis) : { length: 1, terms: [] };
}

/** An outline doesn't bend for what lies in it, and windows move rather than change their size. */
export function firmnessIn(drawing: Drawing, layout: Layout): (trait: Trait) => number {
  const { outlines, allBases, frameOf } = layout;
  // Then nothing lies in anything.
  if (allBases.length === 0) return () => 1;
  const isWindow = windowsOf(drawing, layout);
  const ofBases = unknownsOf(allBases);
  const ofWindows = unknownsOf(outlines.filter((outline) => frameOf(outline) !== undefined && isWindow(outline)));
  return ({ unknowns }) => {
    if (unknowns.every((unknown) => ofBases.has(unknown))) return SHARES.base;
    return unknowns.every((unknown) => ofWindows.has(unknown)) ? SHARES.window : 1;
  };

  function unknownsOf(some: readonly Outline[]): ReadonlySet<Unknown> {
    const ids = new Set(some.flatMap(({ shape }) => [...shape]));
    return new Set([
      ...drawing.points.flatMap(({ id, point }) => (ids.has(id) ? [point.x, point.y] : [])),
      ...some.flatMap(({ spots }) => spots.flatMap(({ radius }) => radius ?? [])),
    ]);
  }
}
