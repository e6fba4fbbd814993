import { vecAt, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { pointOf, type IndexedMesh } from "../indexed-mesh.ts";

import { distanceToTree, isNearTree } from "./tree-closest.ts";
import { buildTriangleTree } from "./triangle-tree.ts";

interface Farthest {
  readonly distance: number;
  /** Null when no distance is above 0. */
  readonly at: Vec3 | null;
}

/** What arithmetic leaves between a vertex and the triangle that it lies on. */
const ROUNDING_MM = 1e-9;

/** Every vertex once: the faces of a body have the same vertices where they meet. */
function distinctVertices({ positions }: IndexedMesh): number[] {
  const bits = new Uint32Array(positions.buffer, positions.byteOffset, positions.length);
  const mask = 2 ** Math.ceil(Math.log2(positions.length + 1)) - 1;
  const table = new Int32Array(mask + 1).fill(-1);
  const found: number[] = [];
  for (let vertex = 0; vertex < positions.length / 3; vertex += 1) {
    const [x, y, z] = [bits[3 * vertex] ?? 0, bits[3 * vertex + 1] ?? 0, bits[3 * vertex + 2] ?? 0];
    const isKnown = (other: number): boolean =>
      bits[3 * other] === x && bits[3 * other + 1] === y && bits[3 * other + 2] === z;
    const mixed = Math.imul(Math.imul(Math.imul(x, 0x9e3779b1) + y, 0x85ebca6b) + z, 0xc2b2ae35);
    let place = (mixed ^ (mixed >>> 15)) & mask;
    while ((table[place] ?? -1) >= 0 && !isKnown(table[place] ?? -1)) place = (place + 1) & mask;
    if ((table[place] ?? -1) >= 0) continue;
    table[place] = vertex;
    found.push(vertex);
  }
  return found;
}

function oneSidedHausdorff(source: IndexedMesh, target: IndexedMesh): Farthest {
  const tree = buildTriangleTree(target);
  const { positions } = source;
  let farthest = 0;
  let at: number | undefined;
  for (const vertex of distinctVertices(source)) {
    const [x, y, z] = vecAt(positions, vertex);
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
