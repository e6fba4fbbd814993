import { cornersOf, nextCorner, sidesOf, triangleCount, type IndexedMesh } from "./indexed-mesh.ts";

export interface Crossing {
  readonly from: number;
  readonly to: number;
  /** The other triangles at this edge. */
  readonly others: readonly number[];
}

const NONE = -1;

/**
 * Which triangles meet at the edges of a mesh. It is built many times for one mesh, so it is a hash table in flat
 * arrays. A side of a triangle begins at the corner that has the same number.
 */
export class MeshEdges {
  readonly #mesh: IndexedMesh;
  /** For each side the next one on the same edge; the last is followed by the first. */
  readonly #nextSide: Int32Array;
  /** How many sides lie on an edge, at the first of them; the others have 0. */
  readonly #uses: Uint32Array;

  constructor(mesh: IndexedMesh) {
    const { indices } = mesh;
    const startOf = (side: number): number => indices[side] ?? 0;
    const endOf = (side: number): number => indices[nextCorner(side)] ?? 0;
    const sideCount = 3 * triangleCount(mesh);
    this.#mesh = mesh;
    this.#nextSide = new Int32Array(sideCount);
    this.#uses = new Uint32Array(sideCount);

    const latest = new Int32Array(sideCount);
    const newest = new Int32Array(1 << (32 - Math.clz32(sideCount))).fill(NONE);
    const older = new Int32Array(sideCount);
    for (let side = 0; side < sideCount; side++) {
      const [from, to] = [startOf(side), endOf(side)];
      const bucket = bucketOf(Math.min(from, to), Math.max(from, to)) & (newest.length - 1);
      let first = newest[bucket] ?? NONE;
      while (first !== NONE) {
        const [start, end] = [startOf(first), endOf(first)];
        if ((start === from && end === to) || (start === to && end === from)) break;
        first = older[first] ?? NONE;
      }
      if (first === NONE) {
        older[side] = newest[bucket] ?? NONE;
        newest[bucket] = side;
        first = side;
      } else {
        this.#nextSide[latest[first] ?? first] = side;
      }
      this.#nextSide[side] = first;
      latest[first] = side;
      this.#uses[first] = (this.#uses[first] ?? 0) + 1;
    }
  }

  /** The three edges of the triangle. */
  around(triangle: number): readonly Crossing[] {
    return sidesOf(cornersOf(this.#mesh, triangle)).map(([from, to], at) => {
      const others: number[] = [];
      this.#addOthers(3 * triangle + at, others);
      return { from, to, others };
    });
  }

  neighboursOf(triangle: number): readonly number[] {
    const neighbours: number[] = [];
    for (let side = 3 * triangle; side < 3 * triangle + 3; side++) this.#addOthers(side, neighbours);
    return neighbours;
  }

  /** Whether exactly two triangles meet at every edge. */
  isClosedManifold(): boolean {
    return this.#uses.every((count) => count === 2 || count === 0);
  }

  /** How many edges have only one triangle, and how many more than two. */
  countFaults(): { readonly open: number; readonly overused: number } {
    const countWhere = (isMeant: (count: number) => boolean): number => this.#uses.filter(isMeant).length;
    return { open: countWhere((count) => count === 1), overused: countWhere((count) => count > 2) };
  }

  #addOthers(side: number, triangles: number[]): void {
    const own = Math.floor(side / 3);
    for (let next = this.#nextSide[side] ?? side; next !== side; next = this.#nextSide[next] ?? side) {
      const triangle = Math.floor(next / 3);
      if (triangle !== own) triangles.push(triangle);
    }
  }
}

function bucketOf(from: number, to: number): number {
  const mixed = Math.imul(Math.imul(from, 0x9e3779b1) + to, 0x85ebca6b);
  return mixed ^ (mixed >>> 15);
}

/** Spreads depth first from the seed; `joins` is asked about each neighbour that nothing has taken yet. */
export function spreadFrom(
  seed: number,
  taken: Uint8Array,
  neighboursOf: (item: number) => Iterable<number>,
  joins: (neighbour: number, from: number) => boolean,
): number[] {
  const members = [seed];
  const waiting = [seed];
  taken[seed] = 1;
  for (let from = waiting.pop(); from !== undefined; from = waiting.pop()) {
    for (const neighbour of neighboursOf(from)) {
      if (taken[neighbour] || !joins(neighbour, from)) continue;
      taken[neighbour] = 1;
      members.push(neighbour);
      waiting.push(neighbour);
    }
  }
  return members;
}
