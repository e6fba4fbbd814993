import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Axis } from "./axes.ts";
import type { Face } from "./recognition-index.ts";

/** Where an axis passes through a face's surface, which may go on beyond the face. Nothing for tori. */
export function heightsOnSurface(face: Face, { origin, dir }: Axis): number[] {
  if (face.surface === "plane") {
    const slope = vecDot(dir, face.normal);
    return Math.abs(slope) < 1e-6 ? [] : [vecDot(vecSub(face.point, origin), face.normal) / slope];
  }
  if (face.surface === "other" || face.surface === "torus") return [];
  // All three hold the points at one distance from their origin, once the way along their own axis counts for less.
  const less = face.surface === "cone" ? 1 / Math.cos(face.halfAngle) ** 2 : Number(face.surface === "cylinder");
  const radius = face.surface === "cone" ? 0 : face.radius;
  const product = (p: Vec3, q: Vec3): number =>
    vecDot(p, q) - less * vecDot(p, face.axis.dir) * vecDot(q, face.axis.dir);
  const start = vecSub(origin, face.axis.origin);
  const [a, b, c] = [product(dir, dir), product(start, dir), product(start, start) - radius ** 2];
  const root = Math.sqrt(b * b - a * c);
  return Math.abs(a) < 1e-6 || Number.isNaN(root) ? [] : [(-b - root) / a, (-b + root) / a];
}
