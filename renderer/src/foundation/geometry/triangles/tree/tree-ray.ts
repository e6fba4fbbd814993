import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { TriangleTree } from "./triangle-tree.ts";

/** A place on a triangle of the mesh: `u` and `v` are the weights of its second and third corner. */
export interface SurfacePoint {
  readonly triangle: number;
  readonly u: number;
  readonly v: number;
}

interface RayHit extends SurfacePoint {
  readonly t: number;
}

/** A ray through a shared edge must not slip between its triangles. */
const SLACK = 1e-9;

/** The first triangle that a ray meets beyond `tMin`, other than the skipped one. */
export function nearestHitOnTree(
  tree: TriangleTree,
  origin: Vec3,
  direction: Vec3,
  tMin = 0,
  skip = -1,
): RayHit | null {
  const { bounds, first, count, triangleIds, stack } = tree;
  const [x, y, z] = origin;
  // Finite, so that a ray in the side of a box gives no NaN.
  const perX = 1 / (direction[0] || 1e-30);
  const perY = 1 / (direction[1] || 1e-30);
  const perZ = 1 / (direction[2] || 1e-30);
  let best: RayHit | null = null;
  let reach = Infinity;

  /** Infinite for a box that the ray misses. */
  const entryInto = (node: number): number => {
    const x0 = ((bounds[6 * node] ?? 0) - SLACK - x) * perX;
    const y0 = ((bounds[6 * node + 1] ?? 0) - SLACK - y) * perY;
    const z0 = ((bounds[6 * node + 2] ?? 0) - SLACK - z) * perZ;
    const x1 = ((bounds[6 * node + 3] ?? 0) + SLACK - x) * perX;
    const y1 = ((bounds[6 * node + 4] ?? 0) + SLACK - y) * perY;
    const z1 = ((bounds[6 * node + 5] ?? 0) + SLACK - z) * perZ;
    const enters = Math.max(tMin, Math.min(x0, x1), Math.min(y0, y1), Math.min(z0, z1));
    return enters > Math.min(reach, Math.max(x0, x1), Math.max(y0, y1), Math.max(z0, z1)) ? Infinity : enters;
  };

  let waiting = Math.min(1, tree.triangleCount);
  stack[0] = 0;
  while (waiting > 0) {
    const node = stack[--waiting] ?? 0;
    const start = first[node] ?? 0;
    const end = start + (count[node] ?? 0);
    if (end === start) {
      // The nearer child goes first: a hit in it spares most of the other.
      const left = entryInto(start);
      const right = entryInto(start + 1);
      if (Math.max(left, right) < Infinity) stack[waiting++] = left <= right ? start + 1 : start;
      if (Math.min(left, right) < Infinity) stack[waiting++] = left <= right ? start : start + 1;
    }
    for (let at = start; at < end; at++) {
      const hit = triangleIds[at] === skip ? null : hitOn(tree, at, origin, direction);
      if (!hit || hit.t <= tMin || hit.t >= reach) continue;
      best = hit;
      reach = hit.t;
    }
  }
  return best;
}

function hitOn({ tri, triangleIds }: TriangleTree, place: number, origin: Vec3, direction: Vec3): RayHit | null {
  const at = 9 * place;
  const ax = tri[at] ?? 0;
  const ay = tri[at + 1] ?? 0;
  const az = tri[at + 2] ?? 0;
  const ux = (tri[at + 3] ?? 0) - ax;
  const uy = (tri[at + 4] ?? 0) - ay;
  const uz = (tri[at + 5] ?? 0) - az;
  const vx = (tri[at + 6] ?? 0) - ax;
  const vy = (tri[at + 7] ?? 0) - ay;
  const vz = (tri[at + 8] ?? 0) - az;
  const px = direction[1] * vz - direction[2] * vy;
  const py = direction[2] * vx - direction[0] * vz;
  const pz = direction[0] * vy - direction[1] * vx;
  const determinant = ux * px + uy * py + uz * pz;
  if (Math.abs(determinant) < 1e-18) return null;
  const sx = origin[0] - ax;
  const sy = origin[1] - ay;
  const sz = origin[2] - az;
  const u = (sx * px + sy * py + sz * pz) / determinant;
  if (u < -SLACK || u > 1 + SLACK) return null;
  const qx = sy * uz - sz * uy;
  const qy = sz * ux - sx * uz;
  const qz = sx * uy - sy * ux;
  const v = (direction[0] * qx + direction[1] * qy + direction[2] * qz) / determinant;
  if (v < -SLACK || u + v > 1 + SLACK) return null;
  return { triangle: triangleIds[place] ?? 0, u, v, t: (vx * qx + vy * qy + vz * qz) / determinant };
}
