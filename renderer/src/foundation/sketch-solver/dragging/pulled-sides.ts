import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { AXES } from "../drawing/places.ts";
import type { Equation } from "../problem/equations.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { EqualUnknowns, SAME_VALUE } from "../solving/equal-unknowns.ts";
import { isSolved } from "../solving/is-met.ts";

/** The share of the way: a point that is pulled upwards is not pulled to the side. */
const MOVING = 0.1;
/** Millimetres: by so little, one end of a line moves across without changing its length. */
const STEP = 1e-3;

/** By the ids of points that are pulled, how far they go. */
export type Pull = ReadonlyMap<string, Vec2>;

/** What goes along with pulled points, and these themselves. */
export interface PulledSides {
  /** The places of the points themselves. */
  readonly ends: ReadonlySet<Unknown>;
  /** With what stays level with them, such as the sides that end there, and the arcs that join these to others. */
  readonly level: ReadonlySet<Unknown>;
  /** With that, all that keeps its distance from it, such as the other end of a side of given length. */
  readonly going: ReadonlySet<Unknown>;
  /** The places of the points that may slide along the sides beside them. */
  readonly sliding: ReadonlySet<Unknown>;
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
  if (ends.size === 0) return { ends, level: ends, going: ends, sliding: ends };

  const equals = new EqualUnknowns(unknowns);
  const held = new Set<Unknown>();
  for (const [a, b] of items.flatMap(({ asks }) => asks.equal ?? [])) {
    if (unknowns.isFixed(a)) held.add(b);
    else if (unknowns.isFixed(b)) held.add(a);
    else equals.join(a, b, "");
  }
  const standingFor = (all: Iterable<Unknown>): Set<Unknown> =>
    new Set([...all].map((each) => equals.representative(each)));
  const free = [...pull.keys()]
    .flatMap((id) => geometry.point(id) ?? [])
    .filter(({ x, y }) => !held.has(x) && !held.has(y));
  const sliding = new Set(free.flatMap(({ x, y }) => [x, y]));
  const level = standingFor(ends);
  const going = new Set(level);
  const settled = standingFor(held);
  for (const each of going) settled.delete(each);
  const isFree = (each: Unknown): boolean => !going.has(each) && !settled.has(each) && !unknowns.isFixed(each);
  const distances = [...definitions, ...items.flatMap(({ asks }) => asks.equations ?? [])].flatMap(distanceOf);
  for (let count = -1; count !== going.size + settled.size;) {
    count = going.size + settled.size;
    for (const tied of distances) {
      const [next, ...others] = tied.filter(isFree);
      if (next === undefined || others.length > 0) continue;
      const places = tied.filter((each) => each !== next && unknowns.isCoordinate(each));
      const isGoing = places.length > 0 && places.every((each) => going.has(each));
      (isGoing ? going : settled).add(next);
      // As corners are where a rounding has taken their place.
      const isLevel = (each: Unknown): boolean =>
        level.has(each) && Math.abs(unknowns.valueOf(each) - unknowns.valueOf(next)) < SAME_VALUE;
      if (isGoing && places.some(isLevel)) level.add(next);
    }
  }
  return { ends, level: allOf(withArcs(level)), going: allOf(going), sliding };

  function allOf(standing: ReadonlySet<Unknown>): ReadonlySet<Unknown> {
    return new Set([...unknowns.values.keys()].filter((each) => standing.has(equals.representative(each))));
  }

  /** An arc goes along with a side that it joins to the next one. */
  function withArcs(standing: ReadonlySet<Unknown>): ReadonlySet<Unknown> {
    const joined = [...geometry.entities.values()].flatMap((arc) => {
      const points =
        arc.kind === "arc" ? [arc.center, arc.start, arc.end].flatMap((id) => geometry.point(id) ?? []) : [];
      const places = AXES.map((axis) => points.map((point) => equals.representative(point[axis])));
      return places.filter((along) => along.some((each) => standing.has(each))).flat();
    });
    return new Set([...standing, ...joined]);
  }

  /** What an equation holds together that is still met when all of it moves. */
  function distanceOf(equation: Equation): readonly (readonly Unknown[])[] {
    const isMetWith = (isMoved: (unknown: Unknown) => boolean): boolean =>
      isSolved(equation, (unknown) => unknowns.valueOf(unknown) + (isMoved(unknown) ? STEP : 0));
    if (!isMetWith((unknown) => unknowns.isCoordinate(unknown))) return [];
    const tied = [...new Set(equation.unknowns.map((each) => equals.representative(each)))];
    return [tied.filter((each) => !isMetWith((unknown) => equals.representative(unknown) === each))];
  }
}
