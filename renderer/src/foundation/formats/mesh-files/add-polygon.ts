/*
 * Splits a polygon of a mesh file into triangles for the accumulator. A fan is the default; ears
 * replace it when a fan triangle would face backwards and the loop triangulation succeeds. Fewer
 * than three corners add nothing.
 */
import { vecAdd, vecCross, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { maxHoleEdges } from "#foundation/geometry/triangles/fill-holes.ts";
import { triangulateHoleLoop } from "#foundation/geometry/triangles/triangulate-loop.ts";

import type { MeshAccumulator } from "./mesh-accumulator.ts";

/** As a fan from its first corner, unless that would reach outside of it. */
export function addPolygon(mesh: MeshAccumulator, points: ArrayLike<number>, corners: readonly number[]): void {
  const ears = corners.length > 3 && corners.length <= maxHoleEdges ? earsOfConcave(points, corners) : null;
  if (ears) {
    for (let at = 0; at < ears.length; at += 3) mesh.add(points, ears[at] ?? 0, ears[at + 1] ?? 0, ears[at + 2] ?? 0);
    return;
  }
  for (let at = 2; at < corners.length; at++) mesh.add(points, corners[0] ?? 0, corners[at - 1] ?? 0, corners[at] ?? 0);
}

/** Null where a fan will do, or nothing else does. */
function earsOfConcave(points: ArrayLike<number>, corners: readonly number[]): readonly number[] | null {
  const pointAt = (point = 0): Vec3 => [points[3 * point] ?? 0, points[3 * point + 1] ?? 0, points[3 * point + 2] ?? 0];
  const origin = pointAt(corners[0]);
  const spokes = corners.map((corner) => vecSub(pointAt(corner), origin));
  const fan = spokes.slice(2).map((spoke, at) => vecCross(spokes[at + 1] ?? spoke, spoke));
  // Without a start value reduce throws on an empty list, so at least three corners are needed;
  // the caller's check ensures that.
  const front = fan.reduce((sum, normal) => vecAdd(sum, normal));
  // For (4,0), (1,1), (0,4), (0,0) the fan's normals are -8 and 16. Their sum is 8, so the first
  // is turned over and the fan won't do. Starting at (0,0) gives 4 and 4, and it will.
  if (!fan.some((normal) => vecDot(normal, front) < 0)) return null;

  // Offsets from the first corner lose less in single precision than positions far from the
  // origin.
  const outline = { positions: Float32Array.from(spokes.flat()), indices: new Uint32Array() };
  // The loop numbers the outline's own points from 0, so the result is mapped back to the file's
  // indices.
  return triangulateHoleLoop(outline, [...corners.keys()])?.map((at) => corners[at] ?? 0) ?? null;
}
