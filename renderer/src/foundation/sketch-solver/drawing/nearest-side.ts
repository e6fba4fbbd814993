import { dot2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { ValueOf } from "../problem/equations.ts";
import type { SolverPoint } from "../problem/unknowns.ts";

import type { Shape } from "./drawing.ts";
import { reaches, type Layout, type RoundSide, type StraightSide } from "./layout.ts";
import { allAlongTerms, type Spot } from "./outline.ts";
import type { Term } from "./terms.ts";

/** Among which it is looked for what is ahead. */
export type SeenSides = Pick<Layout, "straight" | "round" | "isHole">;

/** What is met from a place, straight on. */
export interface Sight {
  readonly shape: Shape;
  readonly distance: number;
  /** Whether the distance changes evenly with the side: not where a round one is met beside its middle. */
  readonly isEven: boolean;
  readonly isCorner: boolean;
  /** This sum changes as the distance does, but for the sizes of circles: they say nothing about where these stand. */
  readonly terms: readonly Term[];
  /** The same, but from the last copy in a row: also as the row gets longer. */
  readonly room: readonly Term[];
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

export const seenSides = ({ straight, round, isHole }: Layout, isSeen: (shape: Shape) => boolean): SeenSides => ({
  straight: straight.filter(({ shape }) => isSeen(shape)),
  round: round.filter(({ shape }) => isSeen(shape)),
  isHole,
});

/** The nearest curve ahead. */
export function nearestSide(
  { straight, round, isHole }: SeenSides,
  at: ValueOf,
  from: Spot,
  ahead: Vec2,
  /** A circle stays where it is when it grows, and so does what else lies in a frame. */
  growsInPlace = from.isCircle === true,
): Sight | undefined {
  const [fromX, fromY] = from.place;
  const [aheadX, aheadY] = ahead;
  let nearest: Sight | undefined;
  // It runs for each pair of a place and a side, and so makes no records but of what is nearer.
  for (const side of straight) lookAtLine(side);
  for (const side of round) lookAtCircle(side);
  return nearest;

  function isNearer(distance: number): boolean {
    return distance > TOUCHING && distance < (nearest?.distance ?? Infinity) - TOUCHING;
  }

  function lookAtLine({ a, b, shape }: StraightSide): void {
    const [toX, toY] = [at(a.x) - fromX, at(a.y) - fromY];
    const [sideX, sideY] = [at(b.x) - at(a.x), at(b.y) - at(a.y)];
    const length = Math.hypot(sideX, sideY);
    const slant = aheadX * sideY - aheadY * sideX;
    const aside = aheadY * toX - aheadX * toY;
    // One that lies in line is met where it begins.
    const isInLine = Math.abs(slant) < ASIDE * length && Math.abs(aside) < ASIDE;
    const toStart = aheadX * toX + aheadY * toY;
    const way = aheadX * sideX + aheadY * sideY;
    const share = isInLine ? (way > 0 ? 0 : 1) : aside / slant;
    const distance = isInLine ? toStart + share * way : (toX * sideY - toY * sideX) / slant;
    const isMet = isInLine || (Math.abs(slant) > ACROSS * length && share > -AT_END && share < 1 + AT_END);
    if (!isMet || !isNearer(distance)) return;
    const isCorner = share < AT_END || share > 1 - AT_END;
    const isAlmostAcross = growsInPlace && Math.abs(slant) > ALMOST_ACROSS * length;
    const normal: Vec2 = isCorner || isAlmostAcross ? ahead : [sideY / slant, -sideX / slant];
    const isAcross = Math.abs(slant) > (1 - ASIDE) * length;
    const met = isAcross ? 0 : isCorner ? Math.round(share) : share;
    const ends = [
      ...(met < 1 ? allAlongTerms(a, normal, 1 - met) : []),
      ...(met > 0 ? allAlongTerms(b, normal, met) : []),
    ];
    see(shape, distance, true, isCorner, normal, ends, []);
  }

  function lookAtCircle(side: RoundSide): void {
    const { center, radius, shape, isCircle } = side;
    const isInner = isHole(side);
    const size = at(radius);
    const [toX, toY] = [at(center.x) - fromX, at(center.y) - fromY];
    const middle = aheadX * toX + aheadY * toY;
    const half = Math.sqrt(size ** 2 - (aheadX * toY - aheadY * toX) ** 2);
    if (!(half > ACROSS * size)) return;
    for (const distance of [middle - half, middle + half]) {
      const out: Vec2 = [(aheadX * distance - toX) / size, (aheadY * distance - toY) / size];
      if (!isNearer(distance) || !reaches(side, out)) continue;
      const slope = size / (distance - middle);
      const normal = isCircle && distance < middle ? ahead : scale2(out, slope);
      const [place, rim] = [allAlongTerms(center, normal), [radius, slope] as const];
      see(
        shape,
        distance,
        half > ALMOST_ACROSS * size,
        false,
        normal,
        isInner ? place : [...place, rim],
        isInner ? [rim] : [],
      );
    }
  }

  /** Times the normal, a step is how much further ahead the side is met. */
  function see(
    shape: Shape,
    distance: number,
    isEven: boolean,
    isCorner: boolean,
    normal: Vec2,
    to: readonly Term[],
    sizes: readonly Term[],
  ): void {
    const { point, copy = point, radius, out } = from;
    const own: readonly Term[] = radius === undefined ? [] : [[radius, -dot2(out, normal)]];
    const termsOf = (end: SolverPoint): readonly Term[] => [
      ...allAlongTerms(end, normal, -1),
      ...(growsInPlace ? [] : own),
      ...to,
    ];
    nearest = {
      shape,
      distance,
      isEven,
      isCorner,
      terms: termsOf(point),
      room: termsOf(copy),
      sizes: growsInPlace ? [...own, ...sizes] : sizes,
    };
  }
}
