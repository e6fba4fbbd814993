import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import type { SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { isSolved } from "../solving/is-met.ts";

/** The share of the way: a point that is pulled upwards is not pulled to the side. */
const MOVING = 0.1;

/** By the ids of points that are pulled, how far they go. */
export type Pull = ReadonlyMap<string, Vec2>;

/** What goes along with pulled points, and these themselves. */
export interface PulledSides {
  /** The places of the points themselves. */
  readonly ends: ReadonlySet<Unknown>;
  /** With what stays level with them, such as the sides that end there. */
  readonly level: ReadonlySet<Unknown>;
  /** With that, all that keeps its distance from it, such as the other end of a side of given length. */
  readonly going: ReadonlySet<Unknown>;
}

export function pulledSides({ geometry, definitions, items }: SolverProblem, pull: Pull): PulledSides {
  const { unknowns } = geometry;
  const ways = new Map(
    [...pull].flatMap(([id, [x, y]]) => {
      const point = geometry.point(id);
      return point ? [[point.x, Math.abs(x)] as const, [point.y, Math.abs(y)] as const] : [];
    }),
  );
  const farthest = Math.max(0, ...ways.values());
  const ends = new Set([...ways].flatMap(([place, way]) => (way < farthest * MOVING ? [] : [place])));
  if (ends.size === 0) return { ends, level: ends, going: ends };
  const aside = (unknown: Unknown): number => unknowns.valueOf(unknown) + (unknowns.isCoordinate(unknown) ? 1 : 0);
  const equations = [...definitions, ...items.flatMap(({ asks }) => asks.equations ?? [])];
  const distances = equations.flatMap((equation) => (isSolved(equation, aside) ? [equation.unknowns] : []));
  const equal = items.flatMap(({ asks }) => asks.equal ?? []);
  const level = goingAlong(ends, equal);
  return { ends, level, going: goingAlong(goingAlong(new Set(ways.keys()), equal), [...equal, ...distances]) };

  /** With all that these ties can only take along. */
  function goingAlong(first: ReadonlySet<Unknown>, ties: readonly (readonly Unknown[])[]): ReadonlySet<Unknown> {
    const going = new Set(first);
    const settled = new Set<Unknown>();
    const isFree = (each: Unknown): boolean => !going.has(each) && !settled.has(each) && !unknowns.isFixed(each);
    for (let count = -1; count !== going.size + settled.size;) {
      count = going.size + settled.size;
      for (const tied of ties) {
        const [next, ...others] = tied.filter(isFree);
        if (next === undefined || others.length > 0) continue;
        const places = tied.filter((each) => each !== next && unknowns.isCoordinate(each));
        (places.length > 0 && places.every((each) => going.has(each)) ? going : settled).add(next);
      }
    }
    return going;
  }
}
