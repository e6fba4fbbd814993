/** Triangles whose corners may repeat, as a file or the kernel's faces give them. */
export interface TriangleMesh {
  /**
   * Three numbers for each vertex.
   */
  readonly positions: Float32Array | Float64Array;
  /**
   * Three vertex numbers for each triangle.
   */
  readonly indices: Uint32Array;
}

export interface WeldedMesh {
  readonly positions: Float64Array;
  readonly indices: Uint32Array;
  /** For each triangle, the one of the input that it came from. */
  readonly sourceTriangles: Uint32Array;
}

const DEFAULT_WELD_TOLERANCE = 1e-4;
/**
 * A tolerance of 0 still needs cells with a width to divide by.
 */
const SMALLEST_CELL = 1e-9;
const NONE = -1;

/** Joins vertices within the tolerance into the first of them; triangles that lose a corner by it are dropped. */
export function weldMesh(mesh: TriangleMesh, tolerance = DEFAULT_WELD_TOLERANCE): WeldedMesh {
  const { positions, weldedOf } = weldVertices(mesh.positions, tolerance);
  // Sized as if no triangle were dropped; the unused end is cut off on return.
  const indices = new Uint32Array(mesh.indices.length);
  const sourceTriangles = new Uint32Array(mesh.indices.length / 3);
  const cornerAt = (at: number): number => weldedOf[mesh.indices[at] ?? 0] ?? 0;
  let kept = 0;
  for (let triangle = 0; triangle < sourceTriangles.length; triangle++) {
    const a = cornerAt(3 * triangle);
    const b = cornerAt(3 * triangle + 1);
    const c = cornerAt(3 * triangle + 2);
    // `kept` stays behind after a skip, so the next triangle that stays closes the gap in the
    // output.
    if (a === b || b === c || a === c) continue;
    indices[3 * kept] = a;
    indices[3 * kept + 1] = b;
    indices[3 * kept + 2] = c;
    sourceTriangles[kept++] = triangle;
  }
  return { positions, indices: indices.slice(0, 3 * kept), sourceTriangles: sourceTriangles.slice(0, kept) };
}

function weldVertices(
  source: TriangleMesh["positions"],
  tolerance: number,
): { readonly positions: Float64Array; readonly weldedOf: Int32Array } {
  const weldedOf = new Int32Array(source.length / 3);
  const grid = new VertexGrid(weldedOf.length, tolerance);
  for (let vertex = 0; vertex < weldedOf.length; vertex++) {
    const x = source[3 * vertex] ?? 0;
    const y = source[3 * vertex + 1] ?? 0;
    const z = source[3 * vertex + 2] ?? 0;
    // Most repeats are exact, and finding those takes one cell in place of 27.
    let welded = grid.equalTo(x, y, z);
    if (welded === NONE) welded = grid.near(x, y, z);
    // Only vertices that joined no other enter the grid, so welding doesn't spread along a chain.
    // At a tolerance of 1e-4, of vertices at 0, 0.8e-4 and 1.6e-4 on a line the second joins the
    // first, but the third is too far from the first and stays.
    weldedOf[vertex] = welded === NONE ? grid.add(x, y, z) : welded;
  }
  return { positions: grid.points(), weldedOf };
}

/** Vertices by the cell that they lie in: a hash table of chains in flat arrays, since there are millions. */
class VertexGrid {
  readonly #cell: number;
  readonly #toleranceSquared: number;
  readonly #positions: Float64Array;
  readonly #newest: Int32Array;
  readonly #older: Int32Array;
  #count = 0;

  constructor(capacity: number, tolerance: number) {
    this.#cell = Math.max(tolerance, SMALLEST_CELL);
    this.#toleranceSquared = tolerance * tolerance;
    this.#positions = new Float64Array(3 * capacity);
    // The length is a power of two above the capacity, such as 8 for 5 vertices and 1 for none, so
    // that `#bucketOf` can use a mask.
    this.#newest = new Int32Array(1 << (32 - Math.clz32(capacity))).fill(NONE);
    this.#older = new Int32Array(capacity);
  }

  add(x: number, y: number, z: number): number {
    const bucket = this.#bucketOf(this.#cellOf(x), this.#cellOf(y), this.#cellOf(z));
    this.#positions[3 * this.#count] = x;
    this.#positions[3 * this.#count + 1] = y;
    this.#positions[3 * this.#count + 2] = z;
    // The new vertex becomes the head of its bucket's chain and points to the former head, so
    // chains run from newest to oldest.
    this.#older[this.#count] = this.#newest[bucket] ?? NONE;
    this.#newest[bucket] = this.#count;
    return this.#count++;
  }

  /**
   * Equal coordinates lie in the same cell, so one lookup with no reach is enough.
   */
  equalTo(x: number, y: number, z: number): number {
    return this.#oldestIn(this.#cellOf(x), this.#cellOf(y), this.#cellOf(z), x, y, z, 0);
  }

  /**
   * A cell is at least as wide as the tolerance, so whatever is within reach lies in this cell or
   * one next to it. The first cell with a match decides, which needn't hold the nearest vertex.
   */
  near(x: number, y: number, z: number): number {
    const i = this.#cellOf(x);
    const j = this.#cellOf(y);
    const k = this.#cellOf(z);
    for (let di = -1; di <= 1; di++) {
      for (let dj = -1; dj <= 1; dj++) {
        for (let dk = -1; dk <= 1; dk++) {
          const found = this.#oldestIn(i + di, j + dj, k + dk, x, y, z, this.#toleranceSquared);
          if (found !== NONE) return found;
        }
      }
    }
    return NONE;
  }

  points(): Float64Array {
    return this.#positions.slice(0, 3 * this.#count);
  }

  #oldestIn(i: number, j: number, k: number, x: number, y: number, z: number, reachSquared: number): number {
    let found = NONE;
    for (let at = this.#newest[this.#bucketOf(i, j, k)] ?? NONE; at !== NONE; at = this.#older[at] ?? NONE) {
      const px = this.#positions[3 * at] ?? 0;
      const py = this.#positions[3 * at + 1] ?? 0;
      const pz = this.#positions[3 * at + 2] ?? 0;
      const isNear = (px - x) * (px - x) + (py - y) * (py - y) + (pz - z) * (pz - z) <= reachSquared;
      // Different cells can share a bucket, so the cell is compared as well. The loop goes on
      // after a match, and as the chain ends with its oldest vertex, the last match is the oldest.
      if (isNear && this.#cellOf(px) === i && this.#cellOf(py) === j && this.#cellOf(pz) === k) found = at;
    }
    return found;
  }

  #cellOf(coordinate: number): number {
    return Math.floor(coordinate / this.#cell);
  }

  #bucketOf(i: number, j: number, k: number): number {
    // `Math.imul` keeps the low 32 bits, so large and negative cell numbers are fine here.
    const mixed = Math.imul(Math.imul(Math.imul(i, 0x9e3779b1) + j, 0x85ebca6b) + k, 0xc2b2ae35);
    // Folds the high bits into the low ones, since the mask keeps only those. The result is a
    // valid index even when `mixed` is negative.
    return (mixed ^ (mixed >>> 15)) & (this.#newest.length - 1);
  }
}
