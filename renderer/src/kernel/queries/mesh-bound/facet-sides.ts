/** How things lie to the plane of a facet. */
import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxCentre, boxReach, type Box3 } from "#foundation/geometry/box3.ts";

import type { Facet } from "./facets.ts";

/** Of heights over a plane. */
export type Span = readonly [lowest: number, highest: number];

/**
 * Signed: above 0 on the side to which the normal points. A triangle without area has a zero
 * normal, so everything is at height 0 over it.
 */
export const heightOver = ({ corners, normal }: Facet, point: Vec3): number =>
  vecDot(normal, vecSub(point, corners[0]));

/**
 * The corners are enough, since height is linear and has its extremes over a triangle there.
 */
export function spanOver(plane: Facet, { corners: [p, q, r] }: Facet): Span {
  const [a, b, c] = [heightOver(plane, p), heightOver(plane, q), heightOver(plane, r)];
  return [Math.min(a, b, c), Math.max(a, b, c)];
}

export function boxSpanOver(plane: Facet, box: Box3): Span {
  // The reach is how far the box extends from its centre along the normal, which saves a look at
  // all eight corners.
  const [middle, reach] = [heightOver(plane, boxCentre(box)), boxReach(box, plane.normal)];
  return [middle - reach, middle + reach];
}

/** 0 for what reaches the plane. */
export const gapOf = ([lowest, highest]: Span): number => Math.max(0, lowest, -highest);
/**
 * With an epsilon of 0.0001 a span from -0.00005 to 3 doesn't straddle; it counts as lying on one
 * side.
 */
export const straddles = ([lowest, highest]: Span, epsilon: number): boolean => lowest < -epsilon && highest > epsilon;
export const liesIn = ([lowest, highest]: Span, epsilon: number): boolean => lowest >= -epsilon && highest <= epsilon;
