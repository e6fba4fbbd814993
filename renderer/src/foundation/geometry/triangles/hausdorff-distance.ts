import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { pointOf, type IndexedMesh } from "./indexed-mesh.ts";
import { distanceToTree } from "./tree-closest.ts";
import { buildTriangleTree } from "./triangle-tree.ts";

interface Farthest {
  readonly distance: number;
  /** Null when no distance is above 0. */
  readonly at: Vec3 | null;
}

function oneSidedHausdorff(source: IndexedMesh, target: IndexedMesh): Farthest {
  const tree = buildTriangleTree(target);
  let farthest: Farthest = { distance: 0, at: null };
  for (let vertex = 0; vertex < source.positions.length / 3; vertex += 1) {
    const at = pointOf(source, vertex);
    const distance = distanceToTree(tree, ...at);
    if (distance > farthest.distance) farthest = { distance, at };
  }
  return farthest;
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
