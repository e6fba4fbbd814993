import { cross2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { Outline, OutlineSide } from "./outline-sides.ts";

/** What a shaft ends in. */
interface Head {
  readonly sides: readonly OutlineSide[];
  /** The outline gets wider where it begins. */
  readonly isWider: boolean;
  /** Where the shaft's sides end. */
  readonly neck: readonly [SolverPoint, SolverPoint];
}

const isSlanting = ({ way }: OutlineSide): boolean => way.every((extent) => Math.abs(extent) > SAME_VALUE);

/**
 * The ways from corner to corner of arrowheads, gables and all other heads with slanting sides: they are to go along as
 * they are when their shaft gets another length.
 */
export function arrowheads(
  outlines: readonly Outline[],
  start: (unknown: Unknown) => number,
): readonly (readonly SolverLine[])[] {
  return outlines.flatMap((outline) => {
    const taken = new Set<OutlineSide>();
    // The tip of an arrowhead would otherwise leave the rest of that behind, and the rest of a plate be the head of a tab.
    const heads = headsOf(outline, start).toSorted(
      (a, b) => Number(b.isWider) - Number(a.isWider) || a.sides.length - b.sides.length,
    );
    return heads.flatMap(({ sides, neck: [first, last] }) => {
      if (!sides.some(isSlanting) || sides.some((side) => taken.has(side))) return [];
      for (const side of sides) taken.add(side);
      const corners = [first, ...sides.flatMap(({ from, to }) => [from, to]), last];
      const ways = corners.slice(1).map((b, i) => ({ a: corners[i] ?? b, b }));
      return [ways.filter(({ a, b }) => a !== b)];
    });
  });
}

/** A shaft has two level or upright sides that reach equally far. */
function headsOf({ sides, inside }: Outline, start: (unknown: Unknown) => number): readonly Head[] {
  if (!sides.some(isSlanting)) return [];
  const at = ({ x, y }: SolverPoint): Vec2 => [start(x), start(y)];
  const turn = (one: Vec2, next: Vec2): number => cross2(one, next) * inside;
  const reach = ({ way: [x] }: OutlineSide, end: SolverPoint): string => {
    const axis = Math.abs(x) > SAME_VALUE ? "x" : "y";
    return `${axis}${Math.round(start(end[axis]) / SAME_VALUE)}`;
  };
  const corners = sides.flatMap((before, i) => {
    const after = sides[(i + 1) % sides.length];
    return after ? [{ i, before, after, isWider: turn(before.way, after.way) < -SAME_VALUE }] : [];
  });
  const returning = groupBy(
    corners.filter(({ after }) => !isSlanting(after)),
    ({ after }) => reach(after, after.from),
  );
  return corners.flatMap(({ i, before: side, isWider }) => {
    if (isSlanting(side)) return [];
    const others = (returning.get(reach(side, side.to)) ?? []).filter(
      ({ after }) => dot2(side.way, after.way) < 0 && turn(side.way, sub2(at(after.from), at(side.to))) > 0,
    );
    const [next] = others
      .map((other) => ({
        from: other.after.from,
        isWider: isWider && other.isWider,
        count: (other.i - i + sides.length) % sides.length,
      }))
      .toSorted((a, b) => a.count - b.count);
    if (!next) return [];
    const head = [...sides.slice(i + 1), ...sides.slice(0, i)].slice(0, next.count);
    // A gap between two arms, as in a clip, would go along with the hooks at their ends.
    const width = turn(side.way, sub2(at(next.from), at(side.to)));
    const isInShaft = ({ to }: OutlineSide): boolean => {
      const way = sub2(at(to), at(side.to));
      const across = turn(side.way, way);
      return dot2(side.way, way) < -SAME_VALUE && across > 0 && across < width;
    };
    return head.some(isInShaft) ? [] : [{ sides: head, isWider: next.isWider, neck: [side.to, next.from] as const }];
  });
}
