import { cross2, dot2, length2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { SolverLine } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { Outline } from "./outline-sides.ts";

/**
 * The ends of walls that are equally thick, by outline: a U, a T or an E is to grow between them. Gaps that are narrower
 * than the walls are slots in a plate instead, which stay where they are.
 */
export const wallEnds = (outlines: readonly Outline[]): readonly (readonly SolverLine[])[] =>
  outlines.flatMap(({ sides, inside }) => {
    const turns = sides.flatMap(({ line, way }, i) => {
      const [before, after] = [sides.at(i - 1)?.way ?? way, sides[(i + 1) % sides.length]?.way ?? way];
      const isBetween = Math.abs(dot2(before, way)) < SAME_VALUE && Math.abs(dot2(after, way)) < SAME_VALUE;
      return isBetween && dot2(before, after) < 0 ? [{ line, width: length2(way), side: cross2(before, way) }] : [];
    });
    const gap = Math.min(...turns.flatMap(({ width, side }) => (side * inside < 0 ? [width] : [])));
    const walls = turns.filter(({ width, side }) => side * inside > 0 && width < gap);
    const equal = [...groupBy(walls, ({ width }) => Math.round(width / SAME_VALUE))].filter(
      ([, { length }]) => length > 1,
    );
    const [thinnest] = equal.toSorted(([a], [b]) => a - b);
    return thinnest ? [thinnest[1].map(({ line }) => line)] : [];
  });
