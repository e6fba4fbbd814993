import { outermostSpots, spotTerms, WAYS, widthOf } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";

import { equalDistanceTraits, type Distance } from "./distances.ts";
import type { SpacedOutlines } from "./spaced-outlines.ts";

/** Windows and pockets in one outline that are about as wide or as high as each other stay so. */
export function twinWindowTraits({ drawing, layout, free, round }: SpacedOutlines): readonly Trait[] {
  const widths = free.flatMap((outline): readonly Distance[] => {
    const base = layout.baseOf(outline);
    if (!base || round.has(outline.shape)) return [];
    return WAYS.map(([axis, along]) => {
      const terms = outermostSpots(outline, axis).flatMap((side, i) => spotTerms(side, along, i === 0 ? -1 : 1));
      return { kind: "width", axis, base, width: widthOf(base, axis), distance: widthOf(outline, axis), terms };
    });
  });
  return equalDistanceTraits(widths, drawing);
}
