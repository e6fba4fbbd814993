import { vecMix } from "#foundation/basics/math/vec3.ts";
import { transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import { isInsideByRays, isNearTree } from "#foundation/geometry/triangles/triangle-tree.ts";

import type { ClearanceMesh } from "./clearance-mesh.ts";

const SAMPLES_PER_FACE = 64;

/**
 * Whether some of one mesh may lie in another whose surface it doesn't cross. Each face is asked, since a body may be
 * several solids, of which only one is inside.
 */
export function mayLieInside(
  mesh: ClearanceMesh,
  placement: RigidTransform,
  { root }: ClearanceMesh,
  epsilon: number,
): boolean {
  const margin = 0.001 + 10 * epsilon;
  let isAnyOutside = false;
  for (const { facets } of mesh.faces.values()) {
    const stride = Math.ceil(facets.length / SAMPLES_PER_FACE);
    for (const [
      index,
      {
        corners: [p, q, r],
      },
    ] of facets.entries()) {
      if (index % stride !== 0) continue;
      const point = transformPointBy(placement, vecMix(vecMix(p, q, 0.5), r, 1 / 3));
      if (isNearTree(root, point, margin)) continue;
      if (isInsideByRays(root, point)) return true;
      isAnyOutside = true;
      break;
    }
  }
  return !isAnyOutside;
}
