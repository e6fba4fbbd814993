/*
 * Refines a triangle mesh by halving inner edges that are too long, in rounds. Each round finds
 * the edges shared by two triangles, picks a set of cuts that don't touch the same triangle, and
 * replaces both triangles of each cut by two halves. Nodes are only ever appended, so the numbers
 * of the given corners stay valid.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

interface Rules<Node> {
  /** Edges above 1 are too long. */
  readonly lengthOf: (a: Node, b: Node) => number;
  readonly midpoint: (a: Node, b: Node) => Node;
}

/**
 * An inner edge with the positions of its two triangles in the current list; they go stale as soon
 * as the round replaces that list.
 */
interface Cut {
  readonly ends: readonly [number, number];
  readonly triangles: readonly [number, number];
}

/** Each one halves the longest edges. */
const MAX_ROUNDS = 30;

/** Cuts the edges between two triangles until none is too long, and leaves those along the border as they are. */
export function splitInnerEdges<Node>(
  corners: readonly Node[],
  mesh: readonly Vec3[],
  { lengthOf, midpoint }: Rules<Node>,
): { readonly nodes: readonly Node[]; readonly triangles: readonly Vec3[] } {
  const nodes = [...corners];
  let triangles = [...mesh];
  for (let round = 0; round < MAX_ROUNDS; round += 1) {
    // A triangle is cut at most once a round, as a second cut would still refer to the whole one.
    // Its other long edges wait for the next round.
    const taken = new Set<number>();
    const long = innerEdges(triangles).flatMap((edge) => {
      const [from, to] = edge.ends.map((end) => nodes[end]);
      const length = from && to ? lengthOf(from, to) : 0;
      return length > 1 ? [{ ...edge, length }] : [];
    });
    // Longest first, so that where two edges compete for a triangle the longer one wins.
    const cuts = long
      .toSorted((a, b) => b.length - a.length)
      .filter(({ triangles: sides }) => {
        if (sides.some((side) => taken.has(side))) return false;
        for (const side of sides) taken.add(side);
        return true;
      });
    if (cuts.length === 0) break;
    const halves = cuts.flatMap(({ ends: [a, b], triangles: sides }) => {
      const [from, to] = [nodes[a], nodes[b]];
      if (!from || !to) return [];
      const middle = nodes.push(midpoint(from, to)) - 1;
      // Putting the middle in place of either end keeps the winding: [1, 2, 3] cut between 1 and 2
      // at node 9 becomes [9, 2, 3] and [1, 9, 3].
      return sides.flatMap((side) =>
        [a, b].map((end) => (triangles[side] ?? [0, 0, 0]).map((corner) => (corner === end ? middle : corner))),
      );
    });
    triangles = [
      ...triangles.filter((_, index) => !taken.has(index)),
      ...halves.map(([a = 0, b = 0, c = 0]): Vec3 => [a, b, c]),
    ];
  }
  return { nodes, triangles };
}

function innerEdges(triangles: readonly Vec3[]): readonly Cut[] {
  const open = new Map<string, number>();
  const inner: Cut[] = [];
  for (const [index, [a, b, c]] of triangles.entries()) {
    for (const [from, to] of [
      [a, b],
      [b, c],
      [c, a],
    ] as const) {
      // Neighbours with the same winding run along their common edge in opposite directions. What
      // finds no partner is border and is never reported.
      const other = open.get(`${to} ${from}`);
      if (other === undefined) open.set(`${from} ${to}`, index);
      else inner.push({ ends: [from, to], triangles: [other, index] });
    }
  }
  return inner;
}
