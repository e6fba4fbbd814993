import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

/** Whether exactly two triangles meet at every edge of a welded mesh, however they are turned. */
export function isClosedSurface({ positions, indices }: IndexedMesh): boolean {
  const keyOf = (a: number, b: number): number => Math.min(a, b) * positions.length + Math.max(a, b);
  const keys = new Float64Array(indices.length);
  let count = 0;
  for (let at = 0; at + 2 < indices.length; at += 3) {
    const a = indices[at] ?? 0;
    const b = indices[at + 1] ?? 0;
    const c = indices[at + 2] ?? 0;
    // Such as at the poles of a ball.
    if (a === b || b === c || c === a) continue;
    keys[count++] = keyOf(a, b);
    keys[count++] = keyOf(b, c);
    keys[count++] = keyOf(c, a);
  }
  const edges = keys.subarray(0, count).toSorted();
  for (let at = 0; at < count; at += 2) {
    if (edges[at] !== edges[at + 1] || edges[at] === edges[at + 2]) return false;
  }
  return count > 0;
}
