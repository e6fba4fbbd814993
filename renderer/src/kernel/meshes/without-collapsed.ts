/*
 * Drops triangles with two corners at equal coordinates, even under different vertex numbers, and
 * keeps all vertices so that the other indices still hold.
 */
import type { Triangles } from "./face-mesh.ts";

/** Without triangles that have two corners in one point; the others go on meeting there. */
export function withoutCollapsed(mesh: Triangles): Triangles {
  const { positions, indices } = mesh;
  const isOnePoint = (a: number, b: number): boolean =>
    positions[3 * a] === positions[3 * b] &&
    positions[3 * a + 1] === positions[3 * b + 1] &&
    positions[3 * a + 2] === positions[3 * b + 2];
  let kept = 0;
  for (let at = 0; at < indices.length; at += 3) {
    const a = indices[at] ?? 0;
    const b = indices[at + 1] ?? 0;
    const c = indices[at + 2] ?? 0;
    if (isOnePoint(a, b) || isOnePoint(b, c) || isOnePoint(c, a)) continue;
    // Moves the triangle forward within the given array itself; kept never passes at, so no unread
    // index is overwritten.
    indices.copyWithin(kept, at, at + 3);
    kept += 3;
  }
  return kept === indices.length ? mesh : { ...mesh, indices: indices.slice(0, kept) };
}
