import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";

import { drawnLine, type Drawing, type DrawnLine } from "../../drawing/drawing.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS } from "../../least-change/weights.ts";
import { directionTraits } from "../sides/lines.ts";
import { stretchTraits } from "../trait-kinds.ts";

/** By the ids of arcs that lead from corner to corner, the straight sides that they would be. */
export type Bows = ReadonlyMap<string, DrawnLine>;

export function bowsOf({ sketch, geometry, at, arcs, placeOf, isSmoothAt }: Drawing): Bows {
  const used = [...sketch.entities.flatMap(entityPointIds), ...sketch.dimensions.flatMap(({ refs }) => refs)];
  const uses = groupBy(
    used.flatMap((id) => geometry.point(id) ?? []),
    placeOf,
  );
  return new Map(
    arcs.flatMap((arc) => {
      const [a, b] = arc.ends;
      const isRoundedCorner = arc.ends.every(isSmoothAt);
      // Something else is about the same centre, or measured from there.
      const isPartOfRing = uses.get(placeOf(arc.center))?.length !== 1;
      return a && b && !isRoundedCorner && !isPartOfRing ? [[arc.id, drawnLine(arc, { a, b }, at)] as const] : [];
    }),
  );
}

/** From corner to corner, they keep their direction and length as straight sides do. */
export const bowTraits = ({ at }: Drawing, bows: Bows): readonly Trait[] =>
  [...bows.values()].flatMap((side) => directionTraits(side, at).concat(stretchTraits("line", LENGTHS.side, side, at)));
