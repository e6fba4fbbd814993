import { dot2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine, SolverPoint } from "../problem/unknowns.ts";

import type { Shape } from "./drawing.ts";
import type { Layout, StraightSide } from "./layout.ts";
import { allAlongTerms, type Spot } from "./outline.ts";
import { reaches, type RoundSide } from "./round-sides.ts";
import type { Term } from "./terms.ts";

/** Among which it is looked for what is ahead. */
export type SeenSides = Pick<Layout, "straight" | "round" | "isHole">;

/** What is met from a place, straight on. */
export interface Sight {
  readonly shape: Shape;
  readonly distance: number;
  /** Whether the distance changes evenly with the side: not where a round one is met beside its middle. */
  readonly isEven: boolean;
  /** The line that is met aslant, and not at its end. */
  readonly slant: SolverLine | undefined;
  /** From there. */
  readonly from: Spot;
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
  let nearest = Infinity;
  let side: StraightSide | RoundSide | undefined;
  // It runs for each pair of a place and a side, and so tells more only of the one that is met.
  for (const each of straight) {
    const distance = wayToLine(each);
    if (isNearer(distance)) [nearest, side] = [distance, each];
  }
  for (const each of round) {
    for (const distance of waysToCircle(each)) if (isNearer(distance)) [nearest, side] = [distance, each];
  }
  if (!side) return undefined;
  return "radius" in side ? sightOfCircle(side, nearest) : sightOfLine(side, nearest);

  function isNearer(distance: number): boolean {
    return distance > TOUCHING && distance < nearest - TOUCHING;
  }

  /** Infinite where it doesn't lie ahead. */
  function wayToLine(line: StraightSide): number {
    const { x, y, wayX, wayY, length } = line;
    const slant = aheadX * wayY - aheadY * wayX;
    if (Math.abs(slant) > ACROSS) {
      const share = (aheadY * (x - fromX) - aheadX * (y - fromY)) / slant / length;
      return share < -AT_END || share > 1 + AT_END ? Infinity : ((x - fromX) * wayY - (y - fromY) * wayX) / slant;
    }
    if (!isInLine(line)) return Infinity;
    return aheadX * (x - fromX) + aheadY * (y - fromY) + shareOf(line) * length * (aheadX * wayX + aheadY * wayY);
  }

  function isInLine({ x, y, wayX, wayY }: StraightSide): boolean {
    const aside = aheadY * (x - fromX) - aheadX * (y - fromY);
    return Math.abs(aside) < ASIDE && Math.abs(aheadX * wayY - aheadY * wayX) < ASIDE;
  }

  /** How far along the line it is met; one that lies in line is met where it begins. */
  function shareOf(line: StraightSide): number {
    const { x, y, wayX, wayY, length } = line;
    if (isInLine(line)) return aheadX * wayX + aheadY * wayY > 0 ? 0 : 1;
    return (aheadY * (x - fromX) - aheadX * (y - fromY)) / (aheadX * wayY - aheadY * wayX) / length;
  }

  function sightOfLine(line: StraightSide, distance: number): Sight {
    const { a, b, shape, wayX, wayY } = line;
    const slant = aheadX * wayY - aheadY * wayX;
    const share = shareOf(line);
    const isCorner = share < AT_END || share > 1 - AT_END;
    const isAlmostAcross = growsInPlace && Math.abs(slant) > ALMOST_ACROSS;
    const normal: Vec2 = isCorner || isAlmostAcross ? ahead : [wayY / slant, -wayX / slant];
    const isAcross = Math.abs(slant) > 1 - ASIDE;
    const met = isAcross ? 0 : isCorner ? Math.round(share) : share;
    const ends = [
      ...(met < 1 ? allAlongTerms(a, normal, 1 - met) : []),
      ...(met > 0 ? allAlongTerms(b, normal, met) : []),
    ];
    return { ...sightOf(shape, distance, true, normal, ends, []), slant: isAcross || isCorner ? undefined : line };
  }

  /** Where it is entered and left. */
  function waysToCircle(circle: RoundSide): readonly number[] {
    const { center, radius } = circle;
    const size = at(radius);
    const [toX, toY] = [at(center.x) - fromX, at(center.y) - fromY];
    const middle = aheadX * toX + aheadY * toY;
    const half = Math.sqrt(size ** 2 - (aheadX * toY - aheadY * toX) ** 2);
    if (!(half > ACROSS * size)) return [];
    return [middle - half, middle + half].filter((distance) => reaches(circle, wayOut(circle, distance)));
  }

  /** From the centre to where it is met. */
  function wayOut({ center, radius }: RoundSide, distance: number): Vec2 {
    const [toX, toY] = [at(center.x) - fromX, at(center.y) - fromY];
    return [(aheadX * distance - toX) / at(radius), (aheadY * distance - toY) / at(radius)];
  }

  function sightOfCircle(circle: RoundSide, distance: number): Sight {
    const { center, radius, shape, isCircle } = circle;
    const out = wayOut(circle, distance);
    const slant = dot2(out, ahead);
    const normal = isCircle && slant < 0 ? ahead : scale2(out, 1 / slant);
    const [place, rim] = [allAlongTerms(center, normal), [radius, 1 / slant] as const];
    const [to, sizes] = isHole(circle) ? [place, [rim]] : [[...place, rim], []];
    return sightOf(shape, distance, Math.abs(slant) > ALMOST_ACROSS, normal, to, sizes);
  }

  /** Times the normal, a step is how much further ahead the side is met. */
  function sightOf(
    shape: Shape,
    distance: number,
    isEven: boolean,
    normal: Vec2,
    to: readonly Term[],
    sizes: readonly Term[],
  ): Sight {
    const { point, copy = point, radius, out } = from;
    const own: readonly Term[] = radius === undefined ? [] : [[radius, -dot2(out, normal)]];
    const termsOf = (end: SolverPoint): readonly Term[] => [
      ...allAlongTerms(end, normal, -1),
      ...(growsInPlace ? [] : own),
      ...to,
    ];
    return {
      shape,
      distance,
      isEven,
      slant: undefined,
      from,
      terms: termsOf(point),
      room: termsOf(copy),
      sizes: growsInPlace ? [...own, ...sizes] : sizes,
    };
  }
}
