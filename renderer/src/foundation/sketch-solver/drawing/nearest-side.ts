import { dot2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine, SolverPoint } from "../problem/unknowns.ts";

import type { Shape } from "./drawing.ts";
import { reaches, type DrawnArc } from "./drawn-arcs.ts";
import type { Layout, Segment } from "./layout.ts";
import { allAlongTerms, type Spot } from "./outline.ts";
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
  /** Whether the distance changes evenly with the side: not where a round one is met beside its middle. */
  readonly isSteady: boolean;
  /** The line that is met aslant, and not at its end. */
  readonly slant: SolverLine | undefined;
  /** This sum changes as the distance does when one of both moves... */
  readonly terms: readonly Term[];
  /** ...and this one when a circle grows, which says nothing about where it stands. */
  readonly sizes: readonly Term[];
}

/** Millimetres. */
const TOUCHING = 1e-6;
/** The sine of the angle at which a side must at least be met. */
const ACROSS = 0.2;
/** From this one on a step aside is no way for a hole to keep the distance: it would be a long one. */
const ALMOST_ACROSS = 0.95;
/** Shares of a length. */
const AT_END = 1e-6;
const ASIDE = 1e-5;

export const seenSides = ({ segments, solidArcs }: Layout, isSeen: (shape: Shape) => boolean): SeenSides => ({
  segments: segments.filter(({ shape }) => isSeen(shape)),
  arcs: solidArcs.filter(({ shape }) => isSeen(shape)),
});

/** The nearest curve that is met from a place in a direction. */
export function nearestSide(
  { segments, arcs }: SeenSides,
  at: ValueOf,
  from: Spot,
  ahead: Vec2,
  /** Whether an arc or a circle from whose rim it is looked for stays where it is when it grows. */
  growsInPlace = false,
): Sight | undefined {
  const [fromX, fromY] = from.place;
  const [aheadX, aheadY] = ahead;
  let nearest = Infinity;
  let side: Segment | DrawnArc | undefined;
  // It runs for each pair of a place and a side, and so tells more only of the one that is met.
  for (const each of segments) {
    const distance = wayToLine(each);
    if (isNearer(distance)) [nearest, side] = [distance, each];
  }
  for (const each of arcs) {
    for (const distance of waysToCircle(each)) if (isNearer(distance)) [nearest, side] = [distance, each];
  }
  if (!side) return undefined;
  return "radius" in side ? sightOfCircle(side, nearest) : sightOfLine(side, nearest);

  function isNearer(distance: number): boolean {
    return distance > TOUCHING && distance < nearest - TOUCHING;
  }

  /** How much of a way leads ahead... */
  function onward(x: number, y: number): number {
    return aheadX * x + aheadY * y;
  }

  /** ...and how much to the left. */
  function aside(x: number, y: number): number {
    return aheadX * y - aheadY * x;
  }

  /** Infinite where it doesn't lie ahead. */
  function wayToLine(line: Segment): number {
    const { x, y, wayX, wayY, length } = line;
    const share = shareOf(line);
    if (!(share > -AT_END && share < 1 + AT_END)) return Infinity;
    return onward(x - fromX, y - fromY) + share * length * onward(wayX, wayY);
  }

  /** How far along the line it is met; one that lies in line is met where it begins. */
  function shareOf({ x, y, wayX, wayY, length }: Segment): number {
    const [sine, off] = [aside(wayX, wayY), aside(x - fromX, y - fromY)];
    if (Math.abs(sine) > ACROSS) return -off / sine / length;
    if (Math.abs(sine) > ASIDE || Math.abs(off) > ASIDE) return Infinity;
    return onward(wayX, wayY) > 0 ? 0 : 1;
  }

  function sightOfLine(line: Segment, distance: number): Sight {
    const { a, b, shape, wayX, wayY } = line;
    const sine = aside(wayX, wayY);
    const share = shareOf(line);
    const isCorner = share < AT_END || share > 1 - AT_END;
    const isAcross = Math.abs(sine) > 1 - ASIDE;
    const isAlmostAcross = growsInPlace && Math.abs(sine) > ALMOST_ACROSS;
    const normal: Vec2 = isCorner || isAlmostAcross ? ahead : [wayY / sine, -wayX / sine];
    // Of a side straight across, one end tells as much as both.
    const met = isAcross ? 0 : isCorner ? Math.round(share) : share;
    const to = [
      ...(met < 1 ? allAlongTerms(a, normal, 1 - met) : []),
      ...(met > 0 ? allAlongTerms(b, normal, met) : []),
    ];
    const slant = isAcross || isCorner ? undefined : line;
    return { from, shape, distance, isSteady: true, slant, ...changeOf(normal, to) };
  }

  /** Where it is entered and left. */
  function waysToCircle(circle: DrawnArc): readonly number[] {
    const size = at(circle.radius);
    const [toX, toY] = wayTo(circle.center);
    const half = Math.sqrt(size ** 2 - aside(toX, toY) ** 2);
    if (!(half > ACROSS * size)) return [];
    const middle = onward(toX, toY);
    return [middle - half, middle + half].filter((distance) => reaches(circle, wayOut(circle, distance)));
  }

  function sightOfCircle(circle: DrawnArc, distance: number): Sight {
    const { center, radius, shape, isCircle } = circle;
    const out = wayOut(circle, distance);
    const cosine = dot2(out, ahead);
    const normal = scale2(out, 1 / cosine);
    const [place, rim] = [allAlongTerms(center, normal), [radius, 1 / cosine] as const];
    // Seen from outside, a circle stays where it is when it grows.
    const change = isCircle && cosine < 0 ? changeOf(normal, place, [rim]) : changeOf(normal, [...place, rim]);
    return { from, shape, distance, isSteady: Math.abs(cosine) > ALMOST_ACROSS, slant: undefined, ...change };
  }

  /** The direction from the centre to where it is met. */
  function wayOut({ center, radius }: DrawnArc, distance: number): Vec2 {
    return scale2(sub2(scale2(ahead, distance), wayTo(center)), 1 / at(radius));
  }

  function wayTo({ x, y }: SolverPoint): Vec2 {
    return [at(x) - fromX, at(y) - fromY];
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
