import { dot2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine } from "../problem/unknowns.ts";

import type { DrawnArc } from "./drawn-arcs.ts";
import type { Layout } from "./layout.ts";
import { allAlongTerms, type Spot } from "./outline.ts";
import type { Segment } from "./segments.ts";
import type { Shape } from "./shape.ts";
import {
  aside,
  ASIDE,
  AT_END,
  distancesToArc,
  distanceToSegment,
  shareMet,
  wayOut,
  type View,
} from "./straight-ahead.ts";
import type { Term } from "./terms.ts";

/** Among which it is looked for what is ahead. */
export interface SeenSides {
  readonly segments: readonly Segment[];
  readonly arcs: readonly DrawnArc[];
}

/** What is met from a place, straight on. */
export interface Sight {
  readonly from: Spot;
  readonly shape: Shape;
  readonly distance: number;
  /** The line that is met aslant, and not at its end. */
  readonly slant: SolverLine | undefined;
  /** This sum changes as the distance does when one of both moves... */
  readonly terms: readonly Term[];
  /** ...and this one when a circle grows, which says nothing about where it stands. */
  readonly sizes: readonly Term[];
}

/** Millimetres. */
const TOUCHING = 1e-6;
/** The sine of an angle: from this one on a step aside is no way for a hole to keep the distance, as it would be a long one. */
const ALMOST_ACROSS = 0.95;

export const seenSides = ({ segments, solidArcs }: Layout, isSeen: (shape: Shape) => boolean): SeenSides => ({
  segments: segments.filter(({ shape }) => isSeen(shape)),
  arcs: solidArcs.filter(({ shape }) => isSeen(shape)),
});

/** The nearest side that is met from a place in a direction. */
export function nearestSide(
  { segments, arcs }: SeenSides,
  at: ValueOf,
  from: Spot,
  ahead: Vec2,
  /** Whether an arc or a circle from whose rim it is looked for stays where it is when it grows. */
  growsInPlace = false,
): Sight | undefined {
  const view: View = { fromX: from.place[0], fromY: from.place[1], aheadX: ahead[0], aheadY: ahead[1] };
  let nearest = Infinity;
  let side: Segment | DrawnArc | undefined;
  const isNearer = (distance: number): boolean => distance > TOUCHING && distance < nearest;
  for (const segment of segments) {
    const distance = distanceToSegment(view, segment);
    if (isNearer(distance)) [nearest, side] = [distance, segment];
  }
  for (const arc of arcs) {
    for (const distance of distancesToArc(view, arc, at)) if (isNearer(distance)) [nearest, side] = [distance, arc];
  }
  if (!side) return undefined;
  return "radius" in side ? sightOfArc(side, nearest) : sightOfSegment(side, nearest);

  function sightOfSegment(segment: Segment, distance: number): Sight {
    const { a, b, shape, wayX, wayY } = segment;
    const sine = aside(view, wayX, wayY);
    const share = shareMet(view, segment);
    const isCorner = share < AT_END || share > 1 - AT_END;
    const isAcross = Math.abs(sine) > 1 - ASIDE;
    const isAlmostAcross = growsInPlace && Math.abs(sine) > ALMOST_ACROSS;
    const normal: Vec2 = isCorner || isAlmostAcross ? ahead : [wayY / sine, -wayX / sine];
    // The place that is met moves with both ends, and more with the nearer one. Straight across, one tells as much as both.
    const shareOfB = isAcross ? 0 : isCorner ? Math.round(share) : share;
    const to = [
      ...(shareOfB < 1 ? allAlongTerms(a, normal, 1 - shareOfB) : []),
      ...(shareOfB > 0 ? allAlongTerms(b, normal, shareOfB) : []),
    ];
    const slant = isAcross || isCorner ? undefined : segment;
    return { from, shape, distance, slant, ...changeOf(normal, to) };
  }

  function sightOfArc(arc: DrawnArc, distance: number): Sight {
    const { center, radius, shape, isCircle } = arc;
    const out = wayOut(view, arc, distance, at);
    const cosine = dot2(out, ahead);
    const normal = scale2(out, 1 / cosine);
    const [place, rim] = [allAlongTerms(center, normal), [radius, 1 / cosine] as const];
    // Seen from outside, a circle stays where it is when it grows.
    const change = isCircle && cosine < 0 ? changeOf(normal, place, [rim]) : changeOf(normal, [...place, rim]);
    return { from, shape, distance, slant: undefined, ...change };
  }

  /** Times the normal, a step is how much further ahead the side is met. */
  function changeOf(normal: Vec2, to: readonly Term[], sizes: readonly Term[] = []): Pick<Sight, "terms" | "sizes"> {
    // What is repeated in a row is met from its last copy.
    const { point, copy = point, radius, out } = from;
    const own: readonly Term[] = radius === undefined ? [] : [[radius, -dot2(out, normal)]];
    const place = [...allAlongTerms(copy, normal, -1), ...to];
    return growsInPlace ? { terms: place, sizes: [...own, ...sizes] } : { terms: [...place, ...own], sizes };
  }
}
