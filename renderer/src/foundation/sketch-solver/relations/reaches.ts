import { dist2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing } from "../drawing/drawing.ts";
import type { DrawnArc } from "../drawing/drawn-arcs.ts";
import { distanceAlong, lengthOf, type Measured, sumMeasured, together, turnOf } from "../drawing/measures.ts";
import type { Shape } from "../drawing/shape.ts";
import { keep, keepTurn } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { PLACES, TURNS } from "../least-change/weights.ts";
import type { SolverLine, SolverPoint } from "../problem/unknowns.ts";

import { ABOUT_EQUAL, type Equal } from "./equals.ts";

/** Millimetres. */
const EXACT = 1e-4;
/** A line that passes the centre by a greater share of the radius almost touches the disc. */
const ALMOST_TOUCHING = 0.8;

/** How far it is from the middle of a disc to a hole in it, or to a line that ends on it, as flats and the sides of handles do. */
export interface Reach {
  readonly middle: SolverPoint;
  readonly distance: Measured;
  /** A change costs by shares of this. */
  readonly size: number;
  /** The disc with which it goes further out. */
  readonly growsWith: DrawnArc | undefined;
  /** To a hole, which also stays in its direction. */
  readonly spoke?: SolverLine;
  /** What goes along with the disc as a whole. A side of the disc's own outline doesn't, nor do polygons in helper circles. */
  readonly carried: Shape | undefined;
}

export const reachesOf = (drawing: Drawing): readonly Reach[] => [...holeReaches(drawing), ...lineReaches(drawing)];

/** To circles that lie in a disc or on its rim, but not in its middle, or are repeated about a point. */
function holeReaches({ sketch, arcs, discs, geometry, at }: Drawing): readonly Reach[] {
  const bySize = discs.all.toSorted((one, other) => at(one.radius) - at(other.radius));
  const holes = arcs.filter(({ isCircle, isHelper }) => isCircle && !isHelper);
  return holes.flatMap(({ id, shape, center, radius }): readonly Reach[] => {
    const distanceTo = (point: SolverPoint): number => dist2(geometry.position(point), geometry.position(center));
    // The smallest one, which may be a helper circle.
    const disc = bySize.find((each) => {
      const distance = distanceTo(each.center);
      return at(each.radius) > at(radius) && distance > EXACT && distance < at(each.radius) + at(radius);
    });
    const [repeatedAbout] = (sketch.patterns ?? []).flatMap((pattern) =>
      pattern.kind === "circular" && pattern.sources.includes(id) ? (geometry.point(pattern.center) ?? []) : [],
    );
    const middle = disc?.center ?? repeatedAbout;
    if (!middle || distanceTo(middle) < EXACT) return [];
    const spoke = { a: middle, b: center };
    const distance = lengthOf(spoke, at);
    return [{ middle, distance, size: distance.drawn, growsWith: disc, spoke, carried: shape }];
  });
}

function lineReaches({ at, lines, discs }: Drawing): readonly Reach[] {
  return lines.flatMap(({ shape, whole, way: [x, y] }) => {
    const ends = [whole.a, whole.b].map(discs.at);
    return ends.flatMap((disc, i): readonly Reach[] => {
      if (!disc) return [];
      const size = at(disc.radius);
      const end = i === 0 ? whole.a : whole.b;
      const toLeft = distanceAlong([-y, x], disc.center, end, at);
      const distance = toLeft.drawn < 0 ? distanceAlong([y, -x], disc.center, end, at) : toLeft;
      // Flats and belts would get lost on a smaller disc. Handles stay as wide as they are.
      const growsWith = ends[0] === ends[1] || distance.drawn > ALMOST_TOUCHING * size ? disc : undefined;
      const carried = disc.isHelper || disc.shape === shape ? undefined : shape;
      return [{ middle: disc.center, distance, size, growsWith, carried }];
    });
  });
}

export function reachTraits({ distance, size, growsWith, spoke }: Reach, { at }: Drawing): readonly Trait[] {
  const kept = growsWith
    ? together([distance, 1], [sumMeasured([[growsWith.radius, 1]], at), -distance.drawn / at(growsWith.radius)])
    : distance;
  return [keep("form", PLACES.reach, kept, size), ...(spoke ? [keepTurn(TURNS.holeInDisc, turnOf(spoke, at))] : [])];
}

/** Holes on one bolt circle, and both sides of a handle. */
export const equalReaches = (reaches: readonly Reach[]): readonly Equal[] =>
  reaches.map(({ middle, distance, spoke }) => ({
    among: [middle, spoke === undefined],
    measured: distance,
    tolerance: ABOUT_EQUAL * distance.drawn,
    weight: PLACES.equalReaches,
  }));
