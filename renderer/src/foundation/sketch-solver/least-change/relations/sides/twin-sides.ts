import { AXES, type Drawing } from "../../drawing.ts";
import { SAME_PLACE } from "../../figure.ts";
import type { Trait } from "../../trait.ts";
import { PLACES } from "../../weights.ts";

import { alikeTrait, areAlike } from "./alike.ts";

/** Slanting lines of a shape that are parallel and of one length, or mirror images of each other. */
export function twinSideTraits({ at, lines }: Drawing): readonly Trait[] {
  const slanting = lines.filter(({ isHelper, isStraight }) => !isHelper && !isStraight);
  return slanting.flatMap((line, i) => {
    const twin = slanting
      .slice(0, i)
      .findLast(
        (other) => other.shape === line.shape && AXES.every((axis) => areAlike(line, other, axis, SAME_PLACE, at)),
      );
    return twin ? AXES.map((axis) => alikeTrait(PLACES.twinSides, line, twin, axis, at)) : [];
  });
}
