import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import type { Outline } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { SHARES } from "../../least-change/weights.ts";

/** How much firmer a trait is: outlines don't bend for what lies in them, and windows move rather than change their size. */
export function firmnessIn({ points }: Drawing, { outlines, allBases, frameOf }: Layout): (trait: Trait) => number {
  const shareOf = (outline: Outline): number => {
    if (allBases.includes(outline)) return SHARES.base;
    const isWindow = frameOf(outline) !== undefined && outline.shape.size > 1;
    return isWindow ? SHARES.window : 1;
  };
  const byShape = new Map(outlines.map((outline) => [outline.shape, shareOf(outline)]));
  const shares = new Map([
    ...points.flatMap(({ point: { x, y }, shape }) => [x, y].map((place) => [place, byShape.get(shape)] as const)),
    ...outlines.flatMap(({ spots, shape }) => spots.map(({ radius }) => [radius, byShape.get(shape)] as const)),
  ]);
  return ({ unknowns }) => Math.min(...unknowns.map((unknown) => shares.get(unknown) ?? 1));
}
