import { vecAt, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { ResultBody, ResultFace } from "./result-body.ts";

/** As a share of the triangle. */
const ON_RIM = 1e-6;
/** More than a point can be off the face's plane. */
const NEAR_MM = 0.01;

/** Whether a point of a flat face's plane lies on the face or on its rim. */
export function pointOnFace({ mesh }: Pick<ResultBody, "mesh">, face: ResultFace, point: Vec3): boolean {
  const corner = (at: number): Vec3 => vecAt(mesh.positions, mesh.indices[at] ?? 0);
  const end = 3 * (face.triangleStart + face.triangleCount);
  for (let at = 3 * face.triangleStart; at < end; at += 3) {
    if (isBeside(mesh, at, point)) continue;
    if (pointInTriangle(point, corner(at), corner(at + 1), corner(at + 2))) return true;
  }
  return false;
}

/** Whether the triangle's box is away from the point: spares nearly all triangles of a large face the exact test. */
function isBeside({ positions, indices }: ResultBody["mesh"], at: number, point: Vec3): boolean {
  const [a, b, c] = [3 * (indices[at] ?? 0), 3 * (indices[at + 1] ?? 0), 3 * (indices[at + 2] ?? 0)];
  for (let axis = 0; axis < 3; axis += 1) {
    const [p, q, r] = [positions[a + axis] ?? 0, positions[b + axis] ?? 0, positions[c + axis] ?? 0];
    const value = point[axis] ?? 0;
    if (Math.min(p, q, r) > value + NEAR_MM || Math.max(p, q, r) < value - NEAR_MM) return true;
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
