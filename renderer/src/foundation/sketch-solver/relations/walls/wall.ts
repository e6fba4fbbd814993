import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Segment } from "../../drawing/segments.ts";
import type { Trait } from "../../least-change/trait.ts";
import type { ValueOf } from "../../problem/equations.ts";
import { tiltTrait } from "../trait-kinds.ts";

/** With more sides, each of which looks at all others, it takes too long. */
export const MOST_SIDES = 250;
/** The share of the shorter side that must at least run along the other one. */
const SHARED = 0.15;

/** Lies between two straight sides that run along each other. */
export interface Wall {
  readonly side: Segment;
  /** Its ends lie across from the same ends of the side. */
  readonly other: Pick<Segment, "id" | "a" | "b">;
  readonly thickness: number;
}

/** Nothing where it would get thicker or thinner from end to end by more than the taper, in millimetres. */
export function wallBetween(side: Segment, other: Segment, taper: number): Wall | undefined {
  const widening = side.length * (other.wayX * side.wayY - other.wayY * side.wayX);
  if (Math.abs(widening) > taper) return undefined;
  const start = seenFrom(other, side.x, side.y);
  const end = seenFrom(other, side.x + side.length * side.wayX, side.y + side.length * side.wayY);
  const thickness = Math.min(Math.abs(start.across), Math.abs(end.across));
  const runsTheSameWay = start.along < end.along;
  const [from, to] = runsTheSameWay ? [start.along, end.along] : [end.along, start.along];
  const shared = Math.min(to, other.length) - Math.max(from, 0);
  if (thickness < SAME_PLACE || shared < SHARED * Math.min(side.length, other.length)) return undefined;
  return { side, other: runsTheSameWay ? other : { id: other.id, a: other.b, b: other.a }, thickness };
}

/** How far along a side a place is, and how far from it: above 0 on its left, below 0 on its right. */
function seenFrom({ x, y, wayX, wayY }: Segment, placeX: number, placeY: number): { along: number; across: number } {
  const [toX, toY] = [placeX - x, placeY - y];
  return { along: wayX * toX + wayY * toY, across: wayX * toY - wayY * toX };
}

/** It stays as thick at one end as at the other: a difference by all of its thickness costs the weight. */
export const parallelTrait = (weight: number, { side, other, thickness }: Wall, at: ValueOf): Trait =>
  tiltTrait("gap", (weight * side.length) / thickness, side, other, at);
