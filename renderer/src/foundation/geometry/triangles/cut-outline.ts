import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { IndexedMesh } from "./indexed-mesh.ts";

/** Points on it have p · normal = offset. */
interface Plane {
  readonly normal: Vec3;
  readonly offset: number;
}

/** How far a plane that was taken from a face may miss it, as a share of the largest coordinate. */
const ROUNDING = 1e-6;

/** How high each vertex stands over a plane; those in it, but for rounding, at exactly 0. */
export function heightsOverPlane(positions: Float32Array, { normal: [nx, ny, nz], offset }: Plane): Float64Array {
  const heights = new Float64Array(positions.length / 3);
  let largest = Math.abs(offset);
  for (let vertex = 0, at = 0; vertex < heights.length; vertex += 1, at += 3) {
    const x = positions[at] ?? 0;
    const y = positions[at + 1] ?? 0;
    const z = positions[at + 2] ?? 0;
    heights[vertex] = nx * x + ny * y + nz * z - offset;
    largest = Math.max(largest, Math.abs(x), Math.abs(y), Math.abs(z));
  }
  const tolerance = ROUNDING * largest;
  for (let vertex = 0; vertex < heights.length; vertex += 1) {
    if (Math.abs(heights[vertex] ?? 0) <= tolerance) heights[vertex] = 0;
  }
  return heights;
}

/**
 * Where the mesh reaches through the plane: six numbers for each segment. What only touches the plane from above leaves
 * no outline, and what touches it from below leaves that of the touching face.
 */
export function cutOutline({ positions, indices }: IndexedMesh, heights: Float64Array): Float32Array {
  const cuts: number[] = [];
  // Always counted from below, so that triangles that share an edge are cut at the very same point.
  const addCrossing = (from: number, to: number): void => {
    const [below, above] = [heights[from] ?? 0, heights[to] ?? 0];
    const share = below / (below - above);
    for (let axis = 0; axis < 3; axis += 1) {
      const start = positions[3 * from + axis] ?? 0;
      cuts.push(start + share * ((positions[3 * to + axis] ?? 0) - start));
    }
  };
  for (let at = 0; at < indices.length; at += 3) {
    const a = indices[at] ?? 0;
    const b = indices[at + 1] ?? 0;
    const c = indices[at + 2] ?? 0;
    // Corners in the plane all count as above it: outlines close, whichever triangles meet there.
    const isABelow = (heights[a] ?? 0) < 0;
    const isBBelow = (heights[b] ?? 0) < 0;
    const isCBelow = (heights[c] ?? 0) < 0;
    if (isABelow === isBBelow && isBBelow === isCBelow) continue;
    if (isABelow !== isBBelow) addCrossing(isABelow ? a : b, isABelow ? b : a);
    if (isBBelow !== isCBelow) addCrossing(isBBelow ? b : c, isBBelow ? c : b);
    if (isCBelow !== isABelow) addCrossing(isCBelow ? c : a, isCBelow ? a : c);
  }
  return new Float32Array(cuts);
}
