import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { mirroredSpots, outlineOf, spotTerms, WAYS, widthOf } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { placeTrait } from "../trait-kinds.ts";

/** What is even about an axis stays so, also as a whole, such as a flange with its lugs. */
export function symmetryTraits({ at }: Drawing, { outlines }: Layout): readonly Trait[] {
  const whole = outlineOf(
    new Set(),
    outlines.flatMap(({ spots }) => spots),
    [],
  );
  return [...outlines, whole].flatMap((outline) =>
    WAYS.flatMap(([axis, along]) => {
      const terms = mirroredSpots(outline, axis).flatMap((spot) => spotTerms(spot, along));
      return terms.length > 0 ? [placeTrait("alike", PLACES.symmetry, terms, widthOf(outline, axis), at)] : [];
    }),
  );
}
