import { vecCross, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";

/** Triangles, and how far they have been moved. */
export interface PlacedMesh extends IndexedMesh {
  readonly offset: Vec3;
}

/** −1 for a mirrored frame, such as that of the plane XZ. */
export const frameHandedness = ({ u, v, normal }: PlaneFrame): 1 | -1 => (vecDot(vecCross(u, v), normal) >= 0 ? 1 : -1);

/** For each vertex its u, its v and its height above the plane. */
export function verticesInPlane({ positions, offset }: PlacedMesh, frame: PlaneFrame): Float64Array {
  const shift = vecSub(offset, frame.origin);
  const local = new Float64Array(positions.length);
  for (const [axis, direction] of [frame.u, frame.v, frame.normal].entries()) {
    const [x, y, z] = direction;
    const start = vecDot(shift, direction);
    for (let at = 0; at < positions.length; at += 3) {
      local[at + axis] = start + (positions[at] ?? 0) * x + (positions[at + 1] ?? 0) * y + (positions[at + 2] ?? 0) * z;
    }
  }
  return local;
}
