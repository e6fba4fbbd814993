import { vecAdd, vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { movedBox } from "#foundation/geometry/box3.ts";
import type { RigidTransform } from "#foundation/geometry/placement.ts";

import type { Bounds } from "../evaluation/visible-bounds.ts";

/** Half the diagonal. */
export const boundsRadius = ({ min, max }: Bounds): number => vecDistance(min, max) / 2;

export const shiftBounds = ({ min, max }: Bounds, way: Vec3): Bounds => ({
  min: vecAdd(min, way),
  max: vecAdd(max, way),
});

export const growBounds = ({ min, max }: Bounds, margin: number): Bounds => ({
  min: [min[0] - margin, min[1] - margin, min[2] - margin],
  max: [max[0] + margin, max[1] + margin, max[2] + margin],
});

/** The box around the moved box. */
export function placeBounds(bounds: Bounds, placement: RigidTransform): Bounds {
  const [min, max] = movedBox([bounds.min, bounds.max], placement);
  return { min, max };
}

/** How far the boxes reach into each other along each axis; null for boxes that are apart or only touch. */
export function boundsOverlap(a: Bounds, b: Bounds): Vec3 | null {
  const x = Math.min(a.max[0], b.max[0]) - Math.max(a.min[0], b.min[0]);
  const y = Math.min(a.max[1], b.max[1]) - Math.max(a.min[1], b.min[1]);
  const z = Math.min(a.max[2], b.max[2]) - Math.max(a.min[2], b.min[2]);
  return x > 0 && y > 0 && z > 0 ? [x, y, z] : null;
}
