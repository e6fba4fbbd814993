import { vecAt, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { ResultBody, ResultFace } from "./result-body.ts";

/** As a share of the triangle. */
const ON_RIM = 1e-6;

/** Whether a point of a flat face's plane lies on the face or on its rim. */
export function pointOnFace({ mesh }: Pick<ResultBody, "mesh">, face: ResultFace, point: Vec3): boolean {
  const corner = (at: number): Vec3 => vecAt(mesh.positions, mesh.indices[at] ?? 0);
  const end = 3 * (face.triangleStart + face.triangleCount);
  for (let at = 3 * face.triangleStart; at < end; at += 3) {
    if (pointInTriangle(point, corner(at), corner(at + 1), corner(at + 2))) return true;
  }
  return false;
}

function pointInTriangle(point: Vec3, a: Vec3, b: Vec3, c: Vec3): boolean {
  const [s, t, w] = [vecSub(c, a), vecSub(b, a), vecSub(point, a)];
  const [ss, st, sw, tt, tw] = [vecDot(s, s), vecDot(s, t), vecDot(s, w), vecDot(t, t), vecDot(t, w)];
  const determinant = ss * tt - st * st;
  if (Math.abs(determinant) < 1e-12) return false;
  const [f, g] = [(tt * sw - st * tw) / determinant, (ss * tw - st * sw) / determinant];
  return f >= -ON_RIM && g >= -ON_RIM && f + g <= 1 + ON_RIM;
}
