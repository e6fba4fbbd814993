import { meshDiagonal, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

export interface WeldedMesh extends IndexedMesh {
  /** How many triangles collapsed. */
  readonly degenerate: number;
}

const STEP_PER_DIAGONAL = 1e-6;
/** More cells than lie side by side in any mesh, on both sides of its first vertex. */
const CELLS = 2 ** 22;

/** Corners that round to the same point of a fine grid become one vertex, where the first of them lies. */
export function weldTriangleSoup(soup: Float32Array): WeldedMesh {
  const step = Math.max(1e-9, meshDiagonal({ positions: soup, indices: new Uint32Array() }) * STEP_PER_DIAGONAL);
  const cellOf = (at: number, axis: number): number =>
    Math.round((soup[at + axis] ?? 0) / step) - Math.round((soup[axis] ?? 0) / step);
  // Three cells don't fit into one number, so the column gets a number of its own first.
  const columns = new Map<number, number>();
  const vertices = new Map<number, number>();
  const positions: number[] = [];

  function vertexAt(at: number): number {
    const column = numberOf(columns, cellOf(at, 0) * CELLS + cellOf(at, 1));
    const vertex = numberOf(vertices, column * CELLS + cellOf(at, 2));
    if (3 * vertex === positions.length) positions.push(...soup.subarray(at, at + 3));
    return vertex;
  }

  const indices: number[] = [];
  let degenerate = 0;
  for (let at = 0; at + 9 <= soup.length; at += 9) {
    const [a, b, c] = [vertexAt(at), vertexAt(at + 3), vertexAt(at + 6)];
    if (a === b || b === c || c === a) degenerate++;
    else indices.push(a, b, c);
  }
  return { positions: Float32Array.from(positions), indices: Uint32Array.from(indices), degenerate };
}

/** Keys are numbered in the order in which they first come. */
function numberOf(numbers: Map<number, number>, key: number): number {
  const known = numbers.get(key);
  if (known !== undefined) return known;
  numbers.set(key, numbers.size);
  return numbers.size - 1;
}
