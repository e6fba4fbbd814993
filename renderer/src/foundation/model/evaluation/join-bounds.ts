/*
 * Boxes a set of points, and joins boxes by boxing their corners.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxAround } from "#foundation/geometry/box3.ts";

import type { Bounds } from "./visible-bounds.ts";

export function boundsOfPoints(points: Iterable<Vec3>): Bounds | null {
  const [min, max] = boxAround(points);
  // The min stays infinite when there were no points.
  return min[0] === Infinity ? null : { min, max };
}

export const joinBounds = (boxes: readonly Bounds[]): Bounds | null =>
  boundsOfPoints(boxes.flatMap(({ min, max }) => [min, max]));
