/*
 * Makes traits cost more or less by the outlines their unknowns belong to: firmnessIn gives a
 * trait its share, by which weighted multiplies the weight.
 */
import type { Drawing } from "../drawing/drawing.ts";

import type { Trait } from "./trait.ts";
import { SHARES } from "./weights.ts";

export const weighted = (traits: readonly Trait[], shareOf: (trait: Trait) => number): readonly Trait[] =>
  traits.map((trait) => {
    const share = shareOf(trait);
    // Copies rather than changes the trait: weight 2 at share 3 gives a new one with 6.
    return share === 1 ? trait : Object.assign({}, trait, { weight: trait.weight * share });
  });

/** How much firmer a trait is: outlines don't bend for what lies in them, and windows move rather than change their size. */
export function firmnessIn({ arcs, outlines }: Drawing): (trait: Trait) => number {
  const bases = new Set(outlines.map(({ base }) => base));
  const shares = new Map(
    outlines.flatMap((outline) => {
      // Being a base comes first, even for a frame.
      const share = bases.has(outline) ? SHARES.base : outline.frame && outline.shape.size > 1 ? SHARES.window : 1;
      const places = outline.spots.flatMap(({ along }) => along([1, 1]).map(([unknown]) => unknown));
      const radii = arcs.flatMap(({ shape, radius }) => (shape === outline.shape ? radius : []));
      const unknowns = [...places, ...radii];
      return unknowns.map((unknown) => [unknown, share] as const);
    }),
  );
  // The least firm unknown decides; one that no outline has counts as 1.
  return ({ unknowns }) => Math.min(...unknowns.map((unknown) => shares.get(unknown) ?? 1));
}
