import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { pointOf, type IndexedMesh } from "./indexed-mesh.ts";
import { distanceToTree, isNearTree } from "./tree-closest.ts";
import { buildTriangleTree } from "./triangle-tree.ts";

interface Farthest {
  readonly distance: number;
  /** Null when no distance is above 0. */
  readonly at: Vec3 | null;
}

/** What arithmetic leaves between a vertex and the triangle that it lies on. */
const ROUNDING_MM = 1e-9;

function oneSidedHausdorff(source: IndexedMesh, target: IndexedMesh): Farthest {
  const tree = buildTriangleTree(target);
  const { positions } = source;
  let farthest = 0;
  let at: number | undefined;
  for (let vertex = 0; vertex < positions.length / 3; vertex += 1) {
    const [x, y, z] = [positions[3 * vertex] ?? 0, positions[3 * vertex + 1] ?? 0, positions[3 * vertex + 2] ?? 0];
    // Most vertices are no farther than one before them, which is much quicker to tell than how far they are.
    if (isNearTree(tree, x, y, z, Math.max(farthest, ROUNDING_MM))) continue;
    const distance = distanceToTree(tree, x, y, z);
    if (distance > farthest) [farthest, at] = [distance, vertex];
  }
  return { distance: farthest, at: at === undefined ? null : pointOf(source, at) };
}

/** How far a vertex of either mesh lies from the other at most; infinite when one is empty. */
export function hausdorffDistance(a: IndexedMesh, b: IndexedMesh): Farthest & { readonly samples: number } {
  if (a.indices.length === 0 || b.indices.length === 0) return { distance: Infinity, at: null, samples: 0 };
  const [fromA, fromB] = [oneSidedHausdorff(a, b), oneSidedHausdorff(b, a)];
  return {
    ...(fromA.distance >= fromB.distance ? fromA : fromB),
    samples: (a.positions.length + b.positions.length) / 3,
  };
}
