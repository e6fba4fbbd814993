import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** The world axis, with its sign, that the vector comes closest to; the first of equals. */
export function nearestAxisDirection(vector: Vec3): Vec3 {
  const sizes = vector.map(Math.abs);
  const axis = sizes.indexOf(Math.max(...sizes));
  const sign = (vector[axis] ?? 0) < 0 ? -1 : 1;
  return [axis === 0 ? sign : 0, axis === 1 ? sign : 0, axis === 2 ? sign : 0];
}
