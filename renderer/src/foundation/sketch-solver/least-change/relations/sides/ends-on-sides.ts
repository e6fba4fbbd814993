/*
 * Turns each `pointOnObject` constraint on a line that is no helper into two least gaps, one from
 * the point to each end of the line, so that neither end can be reached from within.
 */
import { dist2, length2, normalize2, sub2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing } from "../../drawing.ts";
import { alongTerms, SAME_PLACE } from "../../figure.ts";
import { joinTerms, leastTrait, SHORT, type Trait } from "../../trait.ts";
import { ROOM } from "../../weights.ts";

/** What ends on a side, as a rib does, stays between the two ends of that. */
export function endsOnSidesTraits({ sketch, geometry, at, lines, rounded }: Drawing): readonly Trait[] {
  const sides = new Map(lines.flatMap((line) => (line.isHelper ? [] : [[line.id, line] as const])));
  return sketch.constraints.flatMap(({ kind, refs: [id = "", curve = ""] }) => {
    const point = geometry.point(id);
    const side = kind === "pointOnObject" ? sides.get(curve) : undefined;
    if (!point || !side || rounded.has(id)) return [];
    const length = dist2(geometry.position(side.a), geometry.position(side.b));
    const ways = [side.a, side.b].map((end) => ({ end, way: sub2(geometry.position(end), geometry.position(point)) }));
    // A point farther from one end than the side is long lies beyond the other end, and is left
    // alone. On a side of 80, a point at 62 has 62 and 18 to go and gets both gaps; one at 90 gets
    // none.
    if (ways.some(({ way }) => length2(way) < SAME_PLACE || length2(way) > length)) return [];
    return ways.map(({ end, way }) => {
      const ahead = normalize2(way);
      // The end counts plus and the point minus along the drawn direction, so the gap turns
      // negative if the point passes the end.
      const terms = joinTerms([...alongTerms(end, ahead), ...alongTerms(point, ahead, -1)]);
      return leastTrait("gap", ROOM.besideRib, SHORT, length2(way), terms, [], at);
    });
  });
}
