import { scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { ValueOf } from "../problem/equations.ts";

import { reaches, type DrawnArc } from "./drawn-arcs.ts";
import type { Segment } from "./segments.ts";

/** From where and in which direction it is looked. */
export interface View {
  readonly fromX: number;
  readonly fromY: number;
  readonly aheadX: number;
  readonly aheadY: number;
}

/** The sine of the angle at which a side must at least be met. */
const ACROSS = 0.2;
/** Shares of a length. */
export const AT_END = 1e-6;
export const ASIDE = 1e-5;

/** How far ahead a segment is met; infinite where it isn't. It runs for each pair of a place and a segment. */
export function distanceToSegment(view: View, segment: Segment): number {
  const { x, y, wayX, wayY, length } = segment;
  const share = shareMet(view, segment);
  if (!(share > -AT_END && share < 1 + AT_END)) return Infinity;
  return onward(view, x - view.fromX, y - view.fromY) + share * length * onward(view, wayX, wayY);
}

/** How far along a segment it is met; one that lies in line is met at its nearer end. */
export function shareMet(view: View, { x, y, wayX, wayY, length }: Segment): number {
  const sine = aside(view, wayX, wayY);
  const off = aside(view, x - view.fromX, y - view.fromY);
  if (Math.abs(sine) > ACROSS) return -off / sine / length;
  if (Math.abs(sine) > ASIDE || Math.abs(off) > ASIDE) return Infinity;
  return onward(view, wayX, wayY) > 0 ? 0 : 1;
}

/** How far ahead an arc is entered and left. */
export function distancesToArc(view: View, arc: DrawnArc, at: ValueOf): readonly number[] {
  const radius = at(arc.radius);
  const [x, y] = wayToCentre(view, arc, at);
  const half = Math.sqrt(radius ** 2 - aside(view, x, y) ** 2);
  if (!(half > ACROSS * radius)) return [];
  const middle = onward(view, x, y);
  return [middle - half, middle + half].filter((distance) => reaches(arc, wayOut(view, arc, distance, at)));
}

/** The direction from the centre of an arc to where it is met. */
export const wayOut = (view: View, arc: DrawnArc, distance: number, at: ValueOf): Vec2 =>
  scale2(sub2(scale2([view.aheadX, view.aheadY], distance), wayToCentre(view, arc, at)), 1 / at(arc.radius));

const wayToCentre = ({ fromX, fromY }: View, { center }: DrawnArc, at: ValueOf): Vec2 => [
  at(center.x) - fromX,
  at(center.y) - fromY,
];

/** How much of a way leads ahead. */
const onward = ({ aheadX, aheadY }: View, x: number, y: number): number => aheadX * x + aheadY * y;

/** How much of a way leads to the left. */
export const aside = ({ aheadX, aheadY }: View, x: number, y: number): number => aheadX * y - aheadY * x;
