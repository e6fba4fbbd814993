import { vecMix } from "#foundation/basics/math/vec3.ts";
import { transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import { isInsideByRays } from "#foundation/geometry/triangles/tree/inside-by-rays.ts";
import { isNearTree } from "#foundation/geometry/triangles/tree/tree-closest.ts";

import type { ClearanceMesh } from "./clearance-mesh.ts";

const SAMPLES_PER_FACE = 64;

/**
 * Whether some of one mesh may lie in another whose surface it doesn't cross. Each face is asked, since a body may be
 * several solids, of which only one is inside.
 */
export function mayLieInside(
  mesh: ClearanceMesh,
  placement: RigidTransform,
  { tree }: ClearanceMesh,
  epsilon: number,
): boolean {
  const margin = 0.001 + 10 * epsilon;
  let isAnyOutside = false;
  for (const facets of mesh.faces.values()) {
    const stride = Math.ceil(facets.length / SAMPLES_PER_FACE);
    for (let index = 0; index < facets.length; index += stride) {
      const [p, q, r] = facets.at(index).corners;
      const point = transformPointBy(placement, vecMix(vecMix(p, q, 0.5), r, 1 / 3));
      if (isNearTree(tree, ...point, margin)) continue;
      if (isInsideByRays(tree, ...point)) return true;
      isAnyOutside = true;
      break;
    }
  }
  return !isAnyOutside;
}
