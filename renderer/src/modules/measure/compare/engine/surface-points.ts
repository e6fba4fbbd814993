/*
 * Picks points on a mesh: random ones spread by area, and the middle of each triangle. Both write
 * x, y, z in sequence into a flat array.
 */
import { areaOf, triangleCount, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

/** Random points, evenly spread over the area; none on a surface that has no area. */
export function sampleSurface(mesh: IndexedMesh, count: number, random: () => number): Float64Array {
  let total = 0;
  // Running sums of the areas, with `total` filled in on the way. Areas 1 and 3 give 1 and 4; a
  // draw of 0.5 looks for 2 and picks the second triangle.
  const sums = new Float64Array(triangleCount(mesh)).map((_, triangle) => (total += areaOf(mesh, triangle)));
  const points = new Float64Array(total > 0 ? 3 * count : 0);
  for (let at = 0; at < points.length; at += 3) {
    const triangle = firstAtLeast(sums, random() * total);
    const b = random();
    const c = random();
    // Folds the outer half of the square back into the triangle, keeping the spread even: 0.8 and
    // 0.7 become 0.2 and 0.3.
    if (b + c > 1) writePoint(mesh, triangle, 1 - b, 1 - c, points, at);
    else writePoint(mesh, triangle, b, c, points, at);
  }
  return points;
}

export function triangleCentroids(mesh: IndexedMesh): Float64Array {
  const points = new Float64Array(mesh.indices.length);
  for (let at = 0; at < points.length; at += 3) writePoint(mesh, at / 3, 1 / 3, 1 / 3, points, at);
  return points;
}

function writePoint(mesh: IndexedMesh, triangle: number, b: number, c: number, points: Float64Array, at: number): void {
  const { positions, indices } = mesh;
  for (let axis = 0; axis < 3; axis++) {
    const first = positions[3 * (indices[3 * triangle] ?? 0) + axis] ?? 0;
    const second = positions[3 * (indices[3 * triangle + 1] ?? 0) + axis] ?? 0;
    const third = positions[3 * (indices[3 * triangle + 2] ?? 0) + axis] ?? 0;
    points[at + axis] = first + b * (second - first) + c * (third - first);
  }
}

/**
 * Binary search for the first sum not below `value`; the sums must not decrease. A value beyond
 * them all gives the last index.
 */
function firstAtLeast(sums: Float64Array, value: number): number {
  let low = 0;
  let high = sums.length - 1;
  while (low < high) {
    const middle = (low + high) >>> 1;
    if ((sums[middle] ?? 0) >= value) high = middle;
    else low = middle + 1;
  }
  return low;
}
