import type { Segment } from "../../drawing/layout.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import type { ValueOf } from "../../problem/equations.ts";
import { tiltTrait } from "../trait-kinds.ts";

/** With more sides, each of which looks at all others, it takes too long. */
export const MOST_SIDES = 250;
/** The share of the shorter side that must at least run along the other one. */
const FACING = 0.15;

/** Between two straight sides that run along each other. */
export interface Wall {
  readonly side: Segment;
  /** Its ends lie across from the same ends of the side. */
  readonly other: Pick<Segment, "id" | "a" | "b">;
  readonly thickness: number;
}

/** Nothing where it gets thicker or thinner from end to end by more than the taper, in millimetres. */
export function wallBetween(side: Segment, other: Segment, taper: number): Wall | undefined {
  const { wayX, wayY } = other;
  const widening = side.length * (wayX * side.wayY - wayY * side.wayX);
  if (Math.abs(widening) > taper) return undefined;
  // How far both ends of the side are from the other one, on its left or on its right.
  const [toX, toY] = [side.x - other.x, side.y - other.y];
  const across = wayX * toY - wayY * toX;
  const acrossEnd = across + widening;
  // A roof may go on in the same line behind its chimney, and stairs with the next step.
  if (across * acrossEnd < 0 || Math.min(Math.abs(across), Math.abs(acrossEnd)) < SAME_PLACE) return undefined;
  const along = wayX * toX + wayY * toY;
  const alongEnd = along + side.length * (wayX * side.wayX + wayY * side.wayY);
  const shared = Math.min(Math.max(along, alongEnd), other.length) - Math.max(Math.min(along, alongEnd), 0);
  if (shared < FACING * Math.min(side.length, other.length)) return undefined;
  return {
    side,
    other: alongEnd > along ? other : { id: other.id, a: other.b, b: other.a },
    thickness: Math.max(Math.abs(across), Math.abs(acrossEnd)),
  };
}

/** It stays as thick at one end as at the other: a difference by all of its thickness costs the weight. */
export const parallelTrait = (weight: number, { side, other, thickness }: Wall, at: ValueOf): Trait =>
  tiltTrait("gap", (weight * side.length) / thickness, side, other, at);
