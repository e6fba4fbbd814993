import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Bounds } from "./visible-bounds.ts";

export function boundsOfPoints(points: Iterable<Vec3>): Bounds | null {
  let [minX, minY, minZ, maxX, maxY, maxZ] = [Infinity, Infinity, Infinity, -Infinity, -Infinity, -Infinity];
  // Taken apart by hand: a drawing has a million points, and lists of two numbers would take ten times as long.
  for (const point of points) {
    minX = Math.min(minX, point[0]);
    minY = Math.min(minY, point[1]);
    minZ = Math.min(minZ, point[2]);
    maxX = Math.max(maxX, point[0]);
    maxY = Math.max(maxY, point[1]);
    maxZ = Math.max(maxZ, point[2]);
  }
  return minX === Infinity ? null : { min: [minX, minY, minZ], max: [maxX, maxY, maxZ] };
}

export const joinBounds = (boxes: readonly Bounds[]): Bounds | null =>
  boundsOfPoints(boxes.flatMap(({ min, max }) => [min, max]));
