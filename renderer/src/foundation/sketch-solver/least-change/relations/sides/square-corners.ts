import { dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, DrawnLine } from "../../drawing.ts";
import { tiltTrait, type Trait } from "../../trait.ts";
import { TURNS } from "../../weights.ts";

/** The cosine of the angle between the sides. */
const DRAWN_SQUARE = 1e-3;

/** Ends of slanting arms that stand square on their sides go on doing so, also when the arm turns. */
export function squareCornerTraits({ geometry, at, lines, placeOf }: Drawing): readonly Trait[] {
  const slanting = lines.filter(({ isHelper, isStraight }) => !isHelper && !isStraight);
  const wayOf = ({ a, b }: DrawnLine): Vec2 => normalize2(sub2(geometry.position(b), geometry.position(a)));
  const corners = groupBy(
    slanting.flatMap((line) => [line.a, line.b].map((end) => ({ line, place: placeOf(end) }))),
    ({ place }) => place,
  );
  return [...corners.values()].flatMap(([one, other]) =>
    one && other && Math.abs(dot2(wayOf(one.line), wayOf(other.line))) < DRAWN_SQUARE
      ? [tiltTrait("gap", TURNS.squareCorner, one.line, other.line, at)]
      : [],
  );
}
