import { dist2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";

import { drawnLine, type Drawing, type DrawnLine } from "../../drawing/drawing.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, TURNS } from "../../least-change/weights.ts";
import type { SolverPoint } from "../../problem/unknowns.ts";
import { stretchTraits, turnTraits } from "../trait-kinds.ts";

/** A share of the radius: three clicks hardly ever hit the centre. */
const BY_CLICKS = 0.1;

/** By the ids of arcs that lead from one corner to another, the straight sides that they would be: they count like these. */
export type BentSides = ReadonlyMap<string, DrawnLine>;

export function bentSides({ sketch, geometry, at, round, isSmoothAt }: Drawing): BentSides {
  const used = [...sketch.entities.flatMap(entityPointIds), ...sketch.dimensions.flatMap(({ refs }) => refs)].flatMap(
    (id) => geometry.point(id) ?? [],
  );
  return new Map(
    round.flatMap((arc) => {
      const { center, radius, ends } = arc;
      const [a, b] = ends;
      if (!a || !b || ends.every(isSmoothAt)) return [];
      const isNear = (point: SolverPoint): boolean =>
        dist2(geometry.position(point), geometry.position(center)) < BY_CLICKS * at(radius);
      // About a centre that something else uses, too, it is rather a part of a ring.
      return used.filter(isNear).length === 1 ? [[arc.id, drawnLine(arc, { a, b }, at)] as const] : [];
    }),
  );
}

/** The direction and the length from one of its ends to the other. */
export const bentSideTraits = ({ at }: Drawing, bent: BentSides): readonly Trait[] =>
  [...bent.values()].flatMap((side) =>
    turnTraits(side.isStraight ? TURNS.levelSide : TURNS.side, side, at).concat(
      stretchTraits("line", LENGTHS.side, side, at),
    ),
  );
