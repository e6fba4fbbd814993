import type { SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { isSolved } from "../solving/is-met.ts";

/** What goes along with pulled points, and these themselves. */
export interface PulledSides {
  /** What stays level with them, such as the sides that end there. */
  readonly level: ReadonlySet<Unknown>;
  /** With that, all that keeps its distance from it, such as the other end of a side of given length. */
  readonly going: ReadonlySet<Unknown>;
}

export function pulledSides({ geometry, definitions, items }: SolverProblem, pulled: ReadonlySet<string>): PulledSides {
  const ends = new Set([...pulled].flatMap((id) => geometry.point(id) ?? []).flatMap(({ x, y }) => [x, y]));
  if (ends.size === 0) return { level: ends, going: ends };
  const { unknowns } = geometry;
  const aside = (unknown: Unknown): number => unknowns.valueOf(unknown) + (unknowns.isCoordinate(unknown) ? 1 : 0);
  const equations = [...definitions, ...items.flatMap(({ asks }) => asks.equations ?? [])];
  const distances = equations.flatMap((equation) => (isSolved(equation, aside) ? [equation.unknowns] : []));
  const equal = items.flatMap(({ asks }) => asks.equal ?? []);
  const level = goingAlong(ends, equal);
  return { level, going: goingAlong(level, [...equal, ...distances]) };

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
