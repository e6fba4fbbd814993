import { vecCross, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { coordinateRange } from "./coordinate-range.ts";
import { cornersOf, pointOf, triangleCount, type IndexedMesh } from "./indexed-mesh.ts";

function middleAlong({ positions }: IndexedMesh, axis: number): number {
  const [least, most] = coordinateRange(positions, axis);
  return (least + most) / 2;
}

/**
 * Negative for a mesh that is inside out. Summed about the middle of the mesh's box, or the volume of an open mesh
 * would depend on where it lies.
 */
export function signedVolume(mesh: IndexedMesh): number {
  const middle: Vec3 = [middleAlong(mesh, 0), middleAlong(mesh, 1), middleAlong(mesh, 2)];
  const towards = (vertex: number): Vec3 => vecSub(pointOf(mesh, vertex), middle);
  let sum = 0;
  for (let triangle = 0; triangle < triangleCount(mesh); triangle++) {
    const [a, b, c] = cornersOf(mesh, triangle);
    sum += vecDot(towards(a), vecCross(towards(b), towards(c)));
  }
  return sum / 6;
}
