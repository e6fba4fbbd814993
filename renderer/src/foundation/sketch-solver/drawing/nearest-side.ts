import { cross2, dot2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { ValueOf } from "../problem/equations.ts";

import { reaches, type DrawnArc } from "./drawn-arcs.ts";
import type { Layout } from "./layout.ts";
import { allAlongTerms, type Spot } from "./outline.ts";
import type { Segment } from "./segments.ts";
import type { Shape } from "./shape.ts";
import type { Term } from "./terms.ts";

/** Among which it is looked for what is ahead. */
export interface SeenSides {
  readonly segments: readonly Segment[];
  readonly arcs: readonly DrawnArc[];
}

/** What is met from a place, straight on. */
export interface Sight {
  readonly shape: Shape;
  readonly distance: number;
  /** This sum changes as the distance does when one of both moves... */
  readonly terms: readonly Term[];
  /** ...and this one when a circle grows, which says nothing about where it stands. */
  readonly sizes: readonly Term[];
}

interface Hit extends Sight {
  /** Straight across the side: times this, a step is how much further ahead it is met. */
  readonly across: Vec2;
}

/** Millimetres. */
const TOUCHING = 1e-6;
/** The sine of the angle at which a side must at least be met. */
const ACROSS = 0.2;
const IN_LINE = 1e-5;
/** A share of a length. */
const AT_END = 1e-6;

export const seenSides = ({ segments, solidArcs }: Layout, isSeen: (shape: Shape) => boolean): SeenSides => ({
  segments: segments.filter(({ shape }) => isSeen(shape)),
  arcs: solidArcs.filter(({ shape }) => isSeen(shape)),
});

/** The nearest side that is met from a place in a direction. */
export function nearestSide(
  { segments, arcs }: SeenSides,
  at: ValueOf,
  { place, point, copy = point, radius, out }: Spot,
  ahead: Vec2,
  /** Whether an arc or a circle from whose rim it is looked for stays where it is when it grows. */
  growsInPlace = false,
): Sight | undefined {
  let nearest: Hit | undefined;
  const isNearer = (distance: number): boolean =>
    distance > TOUCHING && distance < (nearest ? nearest.distance : Infinity);
  for (const segment of segments) nearest = hitOnSegment(segment, place, ahead, isNearer) ?? nearest;
  for (const arc of arcs) nearest = hitOnArc(arc, place, ahead, at, isNearer) ?? nearest;
  if (!nearest) return undefined;
  const { across } = nearest;
  // What is repeated in a row is met from its last copy.
  const terms = [...allAlongTerms(copy, across, -1), ...nearest.terms];
  const own: readonly Term[] = radius === undefined ? [] : [[radius, -dot2(out, across)]];
  return growsInPlace
    ? { ...nearest, terms, sizes: [...own, ...nearest.sizes] }
    : { ...nearest, terms: [...terms, ...own] };
}

/** One that lies in line is met at its nearer end. It runs for each pair of a place and a segment. */
function hitOnSegment(
  segment: Segment,
  [fromX, fromY]: Vec2,
  ahead: Vec2,
  isNearer: (distance: number) => boolean,
): Hit | undefined {
  const { shape, a, b, x, y, wayX, wayY, length } = segment;
  const [aheadX, aheadY] = ahead;
  const sine = aheadX * wayY - aheadY * wayX;
  const aside = aheadX * (y - fromY) - aheadY * (x - fromX);
  const isInLine = Math.abs(sine) < IN_LINE && Math.abs(aside) < IN_LINE;
  if (!isInLine && Math.abs(sine) < ACROSS) return undefined;
  const onward = aheadX * wayX + aheadY * wayY;
  const share = !isInLine ? -aside / sine / length : onward > 0 ? 0 : 1;
  if (share < -AT_END || share > 1 + AT_END) return undefined;
  const distance = aheadX * (x - fromX) + aheadY * (y - fromY) + share * length * onward;
  if (!isNearer(distance)) return undefined;
  const isCorner = share < AT_END || share > 1 - AT_END;
  const across: Vec2 = isCorner ? ahead : [wayY / sine, -wayX / sine];
  // The place that is met moves with both ends, and more with the nearer one. Straight across, one tells as much as both.
  const shareOfB = isCorner ? Math.round(share) : Math.abs(sine) > 1 - IN_LINE ? 0 : share;
  const terms = [
    ...(shareOfB < 1 ? allAlongTerms(a, across, 1 - shareOfB) : []),
    ...(shareOfB > 0 ? allAlongTerms(b, across, shareOfB) : []),
  ];
  return { shape, distance, across, terms, sizes: [] };
}

/** Where an arc is entered, or else left. */
function hitOnArc(
  arc: DrawnArc,
  place: Vec2,
  ahead: Vec2,
  at: ValueOf,
  isNearer: (distance: number) => boolean,
): Hit | undefined {
  const { center, shape, isCircle } = arc;
  const radius = at(arc.radius);
  const toCentre: Vec2 = [at(center.x) - place[0], at(center.y) - place[1]];
  const cosine = Math.sqrt(1 - (cross2(ahead, toCentre) / radius) ** 2);
  if (!(cosine > ACROSS)) return undefined;
  for (const side of [-cosine, cosine]) {
    const distance = dot2(ahead, toCentre) + side * radius;
    const out = sub2(scale2(ahead, distance), toCentre);
    if (!isNearer(distance) || !reaches(arc, out)) continue;
    const across = scale2(out, 1 / side / radius);
    const terms = allAlongTerms(center, across);
    const rim: Term = [arc.radius, 1 / side];
    // Seen from outside, a circle stays where it is when it grows.
    const growsInPlace = isCircle && side < 0;
    return { shape, distance, across, terms: growsInPlace ? terms : [...terms, rim], sizes: growsInPlace ? [rim] : [] };
  }
  return undefined;
}
