/*
 * Gives the triangles of a mesh one common winding. A sign spreads from a first triangle across
 * shared sides through each connected part, and those that end up negative are turned in a copy of
 * the indices. The positions stay shared with the given mesh.
 */
import { cornersOf, sidesOf, triangleCount, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { MeshEdges } from "#foundation/geometry/triangles/mesh-edges.ts";

interface Oriented {
  readonly mesh: IndexedMesh;
  readonly flipped: number;
  readonly components: number;
}

/** Turns triangles until all agree with the first of their part; null when they can't, as on a Möbius strip. */
export function orientMesh(mesh: IndexedMesh, edges: MeshEdges): Oriented | null {
  /** 1 as it is, -1 turned, 0 not reached yet. */
  const signs = new Int8Array(triangleCount(mesh));
  const runs = (triangle: number, from: number, to: number): boolean =>
    sidesOf(cornersOf(mesh, triangle)).some((side) => side[0] === from && side[1] === to);

  function spread(seed: number): boolean {
    const waiting = [seed];
    signs[seed] = 1;
    for (let triangle = waiting.pop(); triangle !== undefined; triangle = waiting.pop()) {
      for (const { from, to, others } of edges.around(triangle)) {
        const [other] = others;
        if (other === undefined) continue;
        // Neighbours agree when they run along their common side in opposite directions; the same
        // direction calls for the opposite sign. One neighbour per side is looked at, so sides
        // with three triangles must be ruled out beforehand.
        const sign = (signs[triangle] ?? 0) * (runs(other, from, to) ? -1 : 1);
        if (signs[other] === -sign) return false;
        if (signs[other] === 0) waiting.push(other);
        signs[other] = sign;
      }
    }
    return true;
  }

  let components = 0;
  for (const seed of signs.keys()) {
    if (signs[seed] !== 0) continue;
    if (!spread(seed)) return null;
    components++;
  }
  const flipped = signs.filter((sign) => sign < 0).length;
  return { mesh: turnTriangles(mesh, (triangle) => signs[triangle] === -1), flipped, components };
}

export function turnTriangles(mesh: IndexedMesh, isMeant: (triangle: number) => boolean): IndexedMesh {
  const indices = mesh.indices.slice();
  for (let triangle = 0; triangle < triangleCount(mesh); triangle++) {
    // The subarray is a view, so reversing it swaps the last two corners in the copy: 0, 2, 1
    // becomes 0, 1, 2.
    if (isMeant(triangle)) indices.subarray(3 * triangle + 1, 3 * triangle + 3).reverse();
  }
  return { positions: mesh.positions, indices };
}
