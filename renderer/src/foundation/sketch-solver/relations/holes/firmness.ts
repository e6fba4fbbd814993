import { isLevelOrUpright, type Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import type { Outline } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { SHARES } from "../../least-change/weights.ts";
import type { Unknown } from "../../problem/unknowns.ts";

/** How much firmer a trait is: outlines don't bend for what lies in them, and windows move rather than change their size. */
export function firmnessIn(
  drawing: Drawing,
  { outlines, segments, allBases, frameOf }: Layout,
): (trait: Trait) => number {
  const slanting = new Set(segments.flatMap((side) => (isLevelOrUpright(side, drawing.at) ? [] : [side.shape])));
  const isWindow = (outline: Outline): boolean =>
    frameOf(outline) !== undefined && !isHole(outline) && !slanting.has(outline.shape);
  const ofBases = unknownsOf(allBases);
  const ofWindows = unknownsOf(outlines.filter(isWindow));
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

/** Of a circle, only the centre is a point. */
const isHole = ({ shape }: Outline): boolean => shape.size === 1;
