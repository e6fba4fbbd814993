/*
 * Looks from each corner spot of a figure in the directions of `SIDES` for the nearest wall of
 * that same figure, and turns each distance found into length traits.
 */
import type { Drawing } from "../../drawing.ts";
import { SIDES } from "../../figure.ts";
import type { Layout } from "../../layout.ts";
import { lengthTraits, sumOf, type Trait } from "../../trait.ts";
import { LENGTHS } from "../../weights.ts";

import { nearestWall } from "./nearest-wall.ts";

/** What lies opposite each other in an outline stays as far apart, so that the outline doesn't cross itself. */
export const oppositeWallTraits = ({ at }: Drawing, layout: Layout): readonly Trait[] =>
  layout.figures.flatMap(({ shape, spots }) =>
    spots.flatMap((spot) =>
      SIDES.flatMap((ahead) => {
        // The predicate tells which walls to pass over: here those of all other shapes.
        const sight = nearestWall(layout, at, spot, ahead, (wall) => wall !== shape, false);
        if (!sight) return [];
        const { terms, distance } = sight;
        // The part that the terms leave out, held constant: with a distance of 8 and terms that
        // sum to 5 it is 3, so terms at 6 measure 9.
        const rest = distance - sumOf(terms, at);
        const unknowns = terms.map(([unknown]) => unknown);
        return lengthTraits(
          "gap",
          LENGTHS.oppositeWalls,
          unknowns,
          distance,
          (valueOf, slopes) => rest + sumOf(terms, valueOf, slopes),
        );
      }),
    ),
  );
