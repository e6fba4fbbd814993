/*
 * Lists the ends of the arcs with their radii, groups them by place, and ties the radii of two
 * that meet there if they are drawn equal.
 */
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../../drawing.ts";
import { SAME_PLACE } from "../../figure.ts";
import { placeTrait, type Trait } from "../../trait.ts";
import { PLACES } from "../../weights.ts";

/** Arcs of one size that meet, as the lobes of a heart do, stay of one size. */
export function twinArcTraits({ sketch, geometry, at, placeOf }: Drawing): readonly Trait[] {
  const ends = sketch.entities.flatMap((entity) => {
    const radius = entity.kind === "arc" ? geometry.circle(entity.id)?.radius : undefined;
    if (entity.kind !== "arc" || radius === undefined) return [];
    return [entity.start, entity.end].flatMap((id) => {
      const point = geometry.point(id);
      return point ? [{ radius, place: placeOf(point) }] : [];
    });
  });
  // A place with one end gives nothing, and where three or more meet, just the first two of the
  // group are compared.
  return [...groupBy(ends, ({ place }) => place).values()].flatMap(([one, other]) => {
    if (!one || !other || Math.abs(at(one.radius) - at(other.radius)) > SAME_PLACE) return [];
    // Their difference stays 0 if both grow from 20 to 25.
    const terms = [
      [one.radius, 1],
      [other.radius, -1],
    ] as const;
    return [placeTrait("twins", PLACES.twins, terms, at(one.radius), at)];
  });
}
