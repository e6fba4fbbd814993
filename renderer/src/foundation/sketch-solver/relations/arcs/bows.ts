import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";

import { drawnLine, type Drawing, type DrawnLine } from "../../drawing/drawing.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS } from "../../least-change/weights.ts";
import { directionTraits } from "../sides/lines.ts";
import { stretchTraits } from "../trait-kinds.ts";

/** By the ids of arcs that lead from corner to corner, the straight sides that they would be. */
export type Bows = ReadonlyMap<string, DrawnLine>;

/** From corner to corner, they keep their direction and length as straight sides do. */
export const bowTraits = ({ at }: Drawing, bows: Bows): readonly Trait[] =>
  [...bows.values()].flatMap((side) => directionTraits(side, at).concat(stretchTraits("line", LENGTHS.side, side, at)));

export function bowsOf({ sketch, geometry, at, arcs, placeOf, isSmoothAt }: Drawing): Bows {
  const used = [...sketch.entities.flatMap(entityPointIds), ...sketch.dimensions.flatMap(({ refs }) => refs)];
  const usesAt = groupBy(
    used.flatMap((id) => geometry.point(id) ?? []),
    placeOf,
  );
  const bows = arcs.flatMap((arc) => {
    const [a, b] = arc.ends;
    const isRoundedCorner = arc.ends.every(isSmoothAt);
    // Something else is about the same centre, as in a ring, or is measured from there.
    const isCentreShared = usesAt.get(placeOf(arc.center))?.length !== 1;
    if (!a || !b || isRoundedCorner || isCentreShared) return [];
    return [[arc.id, drawnLine(arc, { a, b }, at)] as const];
  });
  return new Map(bows);
}
