/*
 * Cuts the mesh just above its lowest vertex and measures the outline across the direction in
 * which it spreads least. The outline arrives as loose pairs of points, each a side, and sides
 * count by their length, so a finely divided edge weighs no more than a coarse one. A foot of 50 ×
 * 20 mm thus gives 20.
 */
import {
  vecAdd,
  vecAt,
  vecDistance,
  vecDot,
  vecMidpoint,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { cutOutline, heightsOverPlane } from "#foundation/geometry/triangles/cut-outline.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { symmetricEigen3 } from "#foundation/geometry/triangles/symmetric-eigen.ts";

import { PLATE_TOLERANCE_MM } from "../analysis/overhangs.ts";

/** How wide the outline is in which a body built along `up` touches the plate, where it is narrowest. */
export function footWidth(mesh: IndexedMesh, up: Vec3): number {
  let lowest = Infinity;
  for (let vertex = 0; 3 * vertex < mesh.positions.length; vertex++) {
    lowest = Math.min(lowest, vecDot(vecAt(mesh.positions, vertex), up));
  }
  // Raised by the tolerance, so that the plane cuts through the body rather than just touching it.
  const plane = { normal: up, offset: lowest + PLATE_TOLERANCE_MM };
  const outline = cutOutline(mesh, heightsOverPlane(mesh.positions, plane));
  const points = Array.from({ length: outline.length / 3 }, (_, index) => vecAt(outline, index));
  const sides = points.flatMap((start, index) => {
    const end = index % 2 === 0 ? points[index + 1] : undefined;
    return end ? [{ middle: vecMidpoint(start, end), length: vecDistance(start, end) }] : [];
  });

  const around = sides.reduce((sum, { length }) => sum + length, 0);
  const meanOf = (vectorAt: (middle: Vec3) => Vec3): Vec3 =>
    sides.reduce<Vec3>(
      (sum, { middle, length }) => vecAdd(sum, vecScale(vectorAt(middle), length / around)),
      [0, 0, 0],
    );
  const centre = meanOf((middle) => middle);
  // One row of the outline's 3 × 3 spread matrix about its centre.
  const spreadRow = (row: 0 | 1 | 2): Vec3 =>
    meanOf((middle) => vecScale(vecSub(middle, centre), middle[row] - centre[row]));
  // It doesn't spread along `up` at all.
  const [, narrowest] = around > 0 ? symmetricEigen3([spreadRow(0), spreadRow(1), spreadRow(2)]) : [];
  // No outline, no width; rankOrientations raises this to the plate tolerance before it divides by
  // it.
  if (!narrowest) return 0;
  let [least, most] = [Infinity, -Infinity];
  for (const point of points) {
    const reach = vecDot(point, narrowest.vector);
    [least, most] = [Math.min(least, reach), Math.max(most, reach)];
  }
  return most - least;
}
