import { dist2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import {
  evenSides,
  mirroredSpots,
  movingWays,
  sidesOf,
  spotTerms,
  WAYS,
  widthOf,
  SAME_PLACE,
} from "../../drawing/outline.ts";
import { joinTerms } from "../../drawing/terms.ts";
import { MOST_TERMS, type Trait } from "../../least-change/trait.ts";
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

/**
 * An outline whose sides mirror each other about its middle goes on doing so. What is little for the whole shows at a thin
 * rim or foot, so the shortest side at a corner tells how much it costs there; but a pulled one may leave the other behind.
 */
export function mirrorTraits(drawing: Drawing, { outlines }: Layout, isPulled: boolean): readonly Trait[] {
  const { at, placeOf } = drawing;
  const shortest = isPulled ? undefined : shortestSides(drawing);
  // A circle is even in any case.
  const others = outlines.filter(({ spots }) => spots.some(({ point }) => point !== spots[0]?.point));
  return others.flatMap((outline) =>
    movingWays(drawing).flatMap(([axis, along]) => {
      const pairs = mirroredSpots(outline, axis);
      const outer = sidesOf(outline, axis).flatMap((spot) => spotTerms(spot, along, -1));
      return pairs.flatMap((pair) => {
        const terms = joinTerms([...pair.flatMap((spot) => spotTerms(spot, along)), ...outer]);
        if (terms.length === 0 || terms.length > MOST_TERMS) return [];
        const sides = pair.flatMap(({ point }) => shortest?.get(placeOf(point)) ?? []);
        return [placeTrait("alike", PLACES.symmetry, terms, Math.min(widthOf(outline, axis), ...sides), at)];
      });
    }),
  );
}

/** By the places of corners between lines, how long the shorter one is. */
function shortestSides({ sketch, geometry, lines, placeOf }: Drawing): ReadonlyMap<string, number> {
  const shortest = new Map<string, number>();
  for (const { a, b, isHelper } of lines) {
    const length = dist2(geometry.position(a), geometry.position(b));
    if (isHelper || length < SAME_PLACE) continue;
    for (const place of [a, b].map(placeOf)) shortest.set(place, Math.min(shortest.get(place) ?? length, length));
  }
  for (const entity of sketch.entities) {
    if (entity.kind !== "arc") continue;
    for (const end of [entity.start, entity.end].flatMap((id) => geometry.point(id) ?? []))
      shortest.delete(placeOf(end));
  }
  return shortest;
}
