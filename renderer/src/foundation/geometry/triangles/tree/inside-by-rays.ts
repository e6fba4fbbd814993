import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { TriangleTree } from "./triangle-tree.ts";

/** Along no axis and no diagonal, where the edges of parts tend to lie. */
const RAYS: readonly [Vec3, Vec3, Vec3] = [
  [0.5773, 0.6217, 0.5297],
  [-0.7043, 0.1513, 0.6907],
  [0.2331, -0.8899, 0.3921],
];

/** Whether a closed mesh holds a point that isn't on it. A ray through an edge miscounts, so three of them vote. */
export function isInsideByRays(tree: TriangleTree, x: number, y: number, z: number): boolean {
  const vote = crossings(tree, x, y, z, RAYS[0]) % 2;
  return (vote === crossings(tree, x, y, z, RAYS[1]) % 2 ? vote : crossings(tree, x, y, z, RAYS[2]) % 2) === 1;
}

function crossings(tree: TriangleTree, x: number, y: number, z: number, ray: Vec3): number {
  const { bounds, first, count, tri, stack } = tree;
  const perX = 1 / ray[0];
  const perY = 1 / ray[1];
  const perZ = 1 / ray[2];
  // Where in a node's bounds the sides are by which the ray enters.
  const inX = perX > 0 ? 0 : 3;
  const inY = perY > 0 ? 0 : 3;
  const inZ = perZ > 0 ? 0 : 3;
  let crossed = 0;
  let waiting = Math.min(1, tree.triangleCount);
  stack[0] = 0;
  while (waiting > 0) {
    const node = stack[--waiting] ?? 0;
    const box = 6 * node;
    const enters = Math.max(
      0,
      ((bounds[box + inX] ?? 0) - x) * perX,
      ((bounds[box + 1 + inY] ?? 0) - y) * perY,
      ((bounds[box + 2 + inZ] ?? 0) - z) * perZ,
    );
    const leaves = Math.min(
      ((bounds[box + 3 - inX] ?? 0) - x) * perX,
      ((bounds[box + 4 - inY] ?? 0) - y) * perY,
      ((bounds[box + 5 - inZ] ?? 0) - z) * perZ,
    );
    if (enters > leaves + 1e-9) continue;
    const start = first[node] ?? 0;
    const end = start + (count[node] ?? 0);
    if (end === start) {
      stack[waiting++] = start;
      stack[waiting++] = start + 1;
    }
    for (let at = start; at < end; at++) if (rayCrossesTriangle(tri, 9 * at, x, y, z, ray)) crossed++;
  }
  return crossed;
}

/** The ray passes all three sides the same way round, and the triangle lies ahead. Its border counts. */
function rayCrossesTriangle(tri: Float64Array, at: number, x: number, y: number, z: number, ray: Vec3): boolean {
  const ax = (tri[at] ?? 0) - x;
  const ay = (tri[at + 1] ?? 0) - y;
  const az = (tri[at + 2] ?? 0) - z;
  const bx = (tri[at + 3] ?? 0) - x;
  const by = (tri[at + 4] ?? 0) - y;
  const bz = (tri[at + 5] ?? 0) - z;
  const cx = (tri[at + 6] ?? 0) - x;
  const cy = (tri[at + 7] ?? 0) - y;
  const cz = (tri[at + 8] ?? 0) - z;
  const nx = ay * bz - az * by;
  const ny = az * bx - ax * bz;
  const nz = ax * by - ay * bx;
  const ab = ray[0] * nx + ray[1] * ny + ray[2] * nz;
  const bc = ray[0] * (by * cz - bz * cy) + ray[1] * (bz * cx - bx * cz) + ray[2] * (bx * cy - by * cx);
  const ca = ray[0] * (cy * az - cz * ay) + ray[1] * (cz * ax - cx * az) + ray[2] * (cx * ay - cy * ax);
  if (Math.min(ab, bc, ca) < 0 && Math.max(ab, bc, ca) > 0) return false;
  return (cx * nx + cy * ny + cz * nz) * (ab + bc + ca) > 0;
}
