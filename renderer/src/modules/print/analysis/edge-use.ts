import { nextCorner } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { WeldedMesh } from "#foundation/geometry/triangles/weld-mesh.ts";

import type { EdgeUse } from "./print-report.ts";

/**
 * Counts the edges that keep a mesh from being closed. `onShared` hears of each use of an edge but the first: its
 * vertices, the triangle that had it first, and the present one.
 */
export function meshEdgeCheck(
  { indices }: Pick<WeldedMesh, "indices">,
  onShared?: (low: number, high: number, firstTriangle: number, triangle: number) => void,
): EdgeUse {
  // An open hash table of the corners at which edges were first met, plus one: a Map would take ten times as long.
  const mask = 2 ** Math.ceil(Math.log2(indices.length + 1)) - 1;
  const table = new Uint32Array(mask + 1);
  const along = new Uint32Array(indices.length);
  const against = new Uint32Array(indices.length);
  const endOf = (corner: number): number => indices[nextCorner(corner)] ?? 0;

  for (let corner = 0; corner < indices.length; corner++) {
    const from = indices[corner] ?? 0;
    const to = endOf(corner);
    const low = Math.min(from, to);
    const high = Math.max(from, to);
    const hash = Math.imul(Math.imul(low, 0x9e3779b1) ^ high, 0x85ebca6b);
    for (let slot = (hash ^ (hash >>> 15)) & mask; ; slot = (slot + 1) & mask) {
      const first = (table[slot] ?? 0) - 1;
      if (first < 0) {
        table[slot] = corner + 1;
        along[corner] = 1;
        break;
      }
      if (indices[first] === to && endOf(first) === from) against[first] = (against[first] ?? 0) + 1;
      else if (indices[first] === from && endOf(first) === to) along[first] = (along[first] ?? 0) + 1;
      else continue;
      onShared?.(low, high, Math.floor(first / 3), Math.floor(corner / 3));
      break;
    }
  }
  return countFaults(along, against);
}

function countFaults(along: Uint32Array, against: Uint32Array): EdgeUse {
  let [boundaryEdges, nonManifoldEdges, inconsistentEdges] = [0, 0, 0];
  for (let edge = 0; edge < along.length; edge++) {
    const uses = (along[edge] ?? 0) + (against[edge] ?? 0);
    if (uses === 1) boundaryEdges++;
    else if (uses > 2) nonManifoldEdges++;
    else if (along[edge] === 2) inconsistentEdges++;
  }
  const watertight = boundaryEdges + nonManifoldEdges + inconsistentEdges === 0;
  return { watertight, boundaryEdges, nonManifoldEdges, inconsistentEdges };
}
