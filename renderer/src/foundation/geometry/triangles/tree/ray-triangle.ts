import type { Vec3 } from "#foundation/basics/math/vec3.ts";

interface MeshArrays {
  readonly positions: ArrayLike<number>;
  readonly indices: ArrayLike<number>;
}

interface Ray {
  readonly origin: Vec3;
  readonly direction: Vec3;
}

/** Where a ray meets a triangle of the mesh; `Infinity` when it doesn't, or only behind its origin. */
function hitDistance({ positions, indices }: MeshArrays, triangle: number, { origin, direction }: Ray): number {
  // Plain numbers throughout: a large model has millions of triangles.
  const a = 3 * (indices[3 * triangle] ?? 0);
  const b = 3 * (indices[3 * triangle + 1] ?? 0);
  const c = 3 * (indices[3 * triangle + 2] ?? 0);
  const [ax, ay, az] = [positions[a] ?? 0, positions[a + 1] ?? 0, positions[a + 2] ?? 0];
  const [ux, uy, uz] = [(positions[b] ?? 0) - ax, (positions[b + 1] ?? 0) - ay, (positions[b + 2] ?? 0) - az];
  const [vx, vy, vz] = [(positions[c] ?? 0) - ax, (positions[c + 1] ?? 0) - ay, (positions[c + 2] ?? 0) - az];
  const [dx, dy, dz] = direction;
  const [px, py, pz] = [dy * vz - dz * vy, dz * vx - dx * vz, dx * vy - dy * vx];
  const determinant = ux * px + uy * py + uz * pz;
  if (Math.abs(determinant) < 1e-12) return Infinity;
  const [sx, sy, sz] = [origin[0] - ax, origin[1] - ay, origin[2] - az];
  const u = (sx * px + sy * py + sz * pz) / determinant;
  if (u < 0 || u > 1) return Infinity;
  const [qx, qy, qz] = [sy * uz - sz * uy, sz * ux - sx * uz, sx * uy - sy * ux];
  const v = (dx * qx + dy * qy + dz * qz) / determinant;
  if (v < 0 || u + v > 1) return Infinity;
  const t = (vx * qx + vy * qy + vz * qz) / determinant;
  return t > 0 ? t : Infinity;
}

/** Where a ray first meets some of the triangles; `Infinity` when it misses them. */
export function nearestHit(mesh: MeshArrays, start: number, count: number, ray: Ray): number {
  let nearest = Infinity;
  for (let triangle = start; triangle < start + count; triangle += 1) {
    nearest = Math.min(nearest, hitDistance(mesh, triangle, ray));
  }
  return nearest;
}

/** The triangle that a ray meets first, the earlier of two that it meets at their edge; null when it misses them all. */
export function nearestTriangle(mesh: MeshArrays, ray: Ray): { readonly triangle: number; readonly t: number } | null {
  let nearest = { triangle: -1, t: Infinity };
  for (let triangle = 0; 3 * triangle < mesh.indices.length; triangle += 1) {
    const t = hitDistance(mesh, triangle, ray);
    if (t < nearest.t) nearest = { triangle, t };
  }
  return nearest.triangle < 0 ? null : nearest;
}
