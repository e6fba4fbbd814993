import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { mirroredSpots, outlineOf, spotTerms, WAYS, widthOf } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { placeTrait } from "../trait-kinds.ts";

/** What is symmetric about an axis of the sketch stays so: each outline, and all together, such as a flange with its lugs. */
export function symmetryTraits({ at }: Drawing, { outlines }: Layout): readonly Trait[] {
  const allSpots = outlines.flatMap(({ spots }) => spots);
  return [...outlines, outlineOf(new Set(), allSpots, [])].flatMap((outline) =>
    WAYS.flatMap(([axis, along]) => {
      // The left and the right end are as far from the axis as each other: both places together are 0.
      const terms = mirroredSpots(outline, axis).flatMap((spot) => spotTerms(spot, along));
      return terms.length > 0 ? [placeTrait("alike", PLACES.symmetry, terms, widthOf(outline, axis), at)] : [];
    }),
  );
}
