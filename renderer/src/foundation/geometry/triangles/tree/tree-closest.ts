/*
 * Finds the triangle of a tree that is nearest to a point, or merely whether one is near enough.
 * All questions go through one depth-first search that compares squared distances and skips boxes
 * no nearer than the best so far. The search returns a place in `tri` and leaves the squared
 * distance in `found`, which the next search on any tree overwrites, so callers read it at once.
 * It also works in the tree's own `stack`, so two searches of one tree can't be interleaved.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { closestPointOnTriangle } from "./triangle-distance.ts";
import { triangleOfTree, type TriangleTree } from "./triangle-tree.ts";

export interface ClosestOnTree {
  readonly distance: number;
  readonly point: Vec3;
  /** Its number in the mesh. */
  readonly triangle: number;
}

/** The squared distance that the last search found. */
const found = new Float64Array(1);

/** Null when no triangle is nearer than `limit`. */
export function closestOnTree(
  tree: TriangleTree,
  x: number,
  y: number,
  z: number,
  limit = Infinity,
): ClosestOnTree | null {
  const at = search(tree, x, y, z, limit * limit, 0);
  if (at < 0) return null;
  // The search only measures; the point itself is worked out once, for the winner.
  const point = closestPointOnTriangle([x, y, z], triangleOfTree(tree, at));
  return { distance: Math.sqrt(found[0] ?? 0), point, triangle: tree.triangleIds[at] ?? 0 };
}

/** Infinite without triangles. */
export const distanceToTree = (tree: TriangleTree, x: number, y: number, z: number): number =>
  search(tree, x, y, z, Infinity, 0) < 0 ? Infinity : Math.sqrt(found[0] ?? 0);

/** Whether a triangle is nearer than `radius`: quicker than the distance, since any one will do. */
export function isNearTree(tree: TriangleTree, x: number, y: number, z: number, radius: number): boolean {
  const { tri, lastNear } = tree;
  // Tries the triangle that answered last time before any box. In an empty tree the missing
  // coordinates read as 0, a triangle shrunk to the origin that may well seem near, hence the look
  // at the count.
  if (triangleDistanceSq(tri, 9 * (lastNear[0] ?? 0), x, y, z) < radius * radius) return tree.triangleCount > 0;
  // With `enough` infinite, the first triangle within the radius ends the search.
  const at = search(tree, x, y, z, radius * radius, Infinity);
  if (at >= 0) lastNear[0] = at;
  return at >= 0;
}

/** The place of the nearest triangle, or of the first that is near `enough`; -1 for none. Both bounds are squared. */
function search(tree: TriangleTree, x: number, y: number, z: number, limit: number, enough: number): number {
  const { bounds, first, count, tri, stack } = tree;
  let best = limit;
  let nearest = -1;
  let waiting = Math.min(1, tree.triangleCount);
  stack[0] = 0;
  while (waiting > 0) {
    const node = stack[--waiting] ?? 0;
    // Tested when the node is taken off the stack, not when it is put on, since `best` may have
    // shrunk in between.
    if (boxDistanceSq(bounds, node, x, y, z) >= best) continue;
    const start = first[node] ?? 0;
    const end = start + (count[node] ?? 0);
    if (end === start) {
      // The nearer child is pushed last and so visited first, which lowers `best` early and lets
      // more of the other be skipped.
      const secondIsNearer = boxDistanceSq(bounds, start + 1, x, y, z) <= boxDistanceSq(bounds, start, x, y, z);
      stack[waiting++] = secondIsNearer ? start : start + 1;
      stack[waiting++] = secondIsNearer ? start + 1 : start;
    }
    for (let at = start; at < end; at++) {
      const distance = triangleDistanceSq(tri, 9 * at, x, y, z);
      if (!(distance < best)) continue;
      best = distance;
      nearest = at;
      // Empties the stack to end the search; the rest of this leaf is still tried and may improve
      // the answer.
      if (best <= enough) waiting = 0;
    }
  }
  found[0] = best;
  return nearest;
}

/**
 * Zero inside the box. No triangle in the box can be nearer than this, so a search may skip the
 * node by it.
 */
function boxDistanceSq(bounds: Float64Array, node: number, x: number, y: number, z: number): number {
  const at = 6 * node;
  const dx = outside(x, bounds[at] ?? 0, bounds[at + 3] ?? 0);
  const dy = outside(y, bounds[at + 1] ?? 0, bounds[at + 4] ?? 0);
  const dz = outside(z, bounds[at + 2] ?? 0, bounds[at + 5] ?? 0);
  return dx * dx + dy * dy + dz * dz;
}

function outside(value: number, least: number, most: number): number {
  if (value < least) return least - value;
  return value > most ? value - most : 0;
}

/** To the plane where the point lies over the triangle, else to the nearest side that faces it. */
function triangleDistanceSq(tri: Float64Array, at: number, x: number, y: number, z: number): number {
  // Moves the point to the origin, so that the products below need no further subtractions.
  const ax = (tri[at] ?? 0) - x;
  const ay = (tri[at + 1] ?? 0) - y;
  const az = (tri[at + 2] ?? 0) - z;
  const bx = (tri[at + 3] ?? 0) - x;
  const by = (tri[at + 4] ?? 0) - y;
  const bz = (tri[at + 5] ?? 0) - z;
  const cx = (tri[at + 6] ?? 0) - x;
  const cy = (tri[at + 7] ?? 0) - y;
  const cz = (tri[at + 8] ?? 0) - z;
  const nx = (by - ay) * (cz - az) - (bz - az) * (cy - ay);
  const ny = (bz - az) * (cx - ax) - (bx - ax) * (cz - az);
  const nz = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
  let best = Infinity;
  // Not positive when the point lies beyond side ab, seen along the normal. A triangle without
  // area has a zero normal and so passes all three tests: its sides are measured, and the division
  // by the normal's squared length is never reached.
  if (nx * (ay * bz - az * by) + ny * (az * bx - ax * bz) + nz * (ax * by - ay * bx) <= 0) {
    best = sideDistanceSq(ax, ay, az, bx, by, bz);
  }
  if (nx * (by * cz - bz * cy) + ny * (bz * cx - bx * cz) + nz * (bx * cy - by * cx) <= 0) {
    best = Math.min(best, sideDistanceSq(bx, by, bz, cx, cy, cz));
  }
  if (nx * (cy * az - cz * ay) + ny * (cz * ax - cx * az) + nz * (cx * ay - cy * ax) <= 0) {
    best = Math.min(best, sideDistanceSq(cx, cy, cz, ax, ay, az));
  }
  if (best < Infinity) return best;
  // The distance to the plane times the normal's length, so its square is divided by that length
  // squared.
  const height = nx * ax + ny * ay + nz * az;
  return (height * height) / (nx * nx + ny * ny + nz * nz);
}

/** From the origin. */
function sideDistanceSq(ax: number, ay: number, az: number, bx: number, by: number, bz: number): number {
  const dx = bx - ax;
  const dy = by - ay;
  const dz = bz - az;
  // How far along the side the origin's foot lies, times the squared length. From (-1, 2, 0) to
  // (3, 2, 0) it is 4 of 16, a quarter of the way: the foot is (0, 2, 0) and the result 4. A side
  // without length gives 0 and returns at its first end.
  const along = -(ax * dx + ay * dy + az * dz);
  if (along <= 0) return ax * ax + ay * ay + az * az;
  const length = dx * dx + dy * dy + dz * dz;
  if (along >= length) return bx * bx + by * by + bz * bz;
  const x = ax + (along / length) * dx;
  const y = ay + (along / length) * dy;
  const z = az + (along / length) * dz;
  return x * x + y * y + z * z;
}
