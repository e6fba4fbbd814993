import { addToList } from "#foundation/basics/values/lists-by-key.ts";

import { cornersOf, sidesOf, triangleCount, type IndexedMesh } from "./indexed-mesh.ts";

export interface Crossing {
  readonly from: number;
  readonly to: number;
  /** The other triangles at this edge. */
  readonly others: readonly number[];
}

/** Which triangles meet at the edges of a mesh. */
export class MeshEdges {
  private readonly mesh: IndexedMesh;
  private readonly triangles = new Map<number, number[]>();

  constructor(mesh: IndexedMesh) {
    this.mesh = mesh;
    for (let triangle = 0; triangle < triangleCount(mesh); triangle++) {
      for (const [from, to] of sidesOf(cornersOf(mesh, triangle))) {
        addToList(this.triangles, this.keyOf(from, to), triangle);
      }
    }
  }

  /** The three edges of the triangle. */
  around(triangle: number): readonly Crossing[] {
    return sidesOf(cornersOf(this.mesh, triangle)).map(([from, to]) => {
      const all = this.triangles.get(this.keyOf(from, to)) ?? [];
      return { from, to, others: all.filter((other) => other !== triangle) };
    });
  }

  neighboursOf(triangle: number): readonly number[] {
    return this.around(triangle).flatMap(({ others }) => others);
  }

  /** Whether exactly two triangles meet at every edge. */
  isClosedManifold(): boolean {
    return [...this.triangles.values()].every((meeting) => meeting.length === 2);
  }

  /** How many edges have only one triangle, and how many more than two. */
  countFaults(): { readonly open: number; readonly overused: number } {
    const uses = Array.from(this.triangles.values(), (meeting) => meeting.length);
    return { open: uses.filter((count) => count < 2).length, overused: uses.filter((count) => count > 2).length };
  }

  private keyOf(from: number, to: number): number {
    return Math.min(from, to) * (this.mesh.positions.length / 3) + Math.max(from, to);
  }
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
