import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { evenSides, spotTerms, WAYS, widthOf } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { placeTrait } from "../trait-kinds.ts";

/** What is even about an axis stays so. */
export const evenTraits = ({ at }: Drawing, { outlines }: Layout): readonly Trait[] =>
  outlines.flatMap((outline) =>
    WAYS.flatMap(([axis, along]) => {
      const sides = evenSides(outline, axis);
      const terms = sides.flatMap((spot) => spotTerms(spot, along));
      return terms.length > 0 ? [placeTrait("alike", PLACES.symmetry, terms, widthOf(outline, axis), at)] : [];
    }),
  );
