/*
 * Works out the area and normal of each triangle, and the area of the whole mesh, from the cross
 * product of two sides.
 */
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

/** For each triangle its area and its unit normal, which is zero without an area. */
export interface Facets {
  readonly areas: Float64Array;
  readonly normals: Float64Array;
  readonly totalArea: number;
}

export function facetsOf({ positions, indices }: IndexedMesh): Facets {
  const areas = new Float64Array(indices.length / 3);
  const normals = new Float64Array(indices.length);
  let totalArea = 0;
  for (let at = 0; at < indices.length; at += 3) {
    const a = 3 * (indices[at] ?? 0);
    const b = 3 * (indices[at + 1] ?? 0);
    const c = 3 * (indices[at + 2] ?? 0);
    const ux = (positions[b] ?? 0) - (positions[a] ?? 0);
    const uy = (positions[b + 1] ?? 0) - (positions[a + 1] ?? 0);
    const uz = (positions[b + 2] ?? 0) - (positions[a + 2] ?? 0);
    const vx = (positions[c] ?? 0) - (positions[a] ?? 0);
    const vy = (positions[c + 1] ?? 0) - (positions[a + 1] ?? 0);
    const vz = (positions[c + 2] ?? 0) - (positions[a + 2] ?? 0);
    // The cross product is twice as long as the area, and its direction follows the order of the
    // corners. Sides of 3 along X and 4 along Y give (0, 0, 12): area 6, normal +Z.
    const x = uy * vz - uz * vy;
    const y = uz * vx - ux * vz;
    const z = ux * vy - uy * vx;
    const length = Math.sqrt(x * x + y * y + z * z);
    // Written this way round so that NaN is skipped too; the triangle then keeps its zeros and
    // adds nothing to the total.
    if (!(length > 0)) continue;
    areas[at / 3] = length / 2;
    totalArea += length / 2;
    normals[at] = x / length;
    normals[at + 1] = y / length;
    normals[at + 2] = z / length;
  }
  return { areas, normals, totalArea };
}
