/*
 * Finds the outline of a set of triangles. A directed side belongs to the outline when no chosen
 * triangle runs along it the other way, which relies on neighbours being wound alike. These sides
 * are then chained from vertex to vertex into loops, and places where the way on is missing or
 * ambiguous are counted instead.
 */
import { addToList } from "#foundation/basics/values/lists-by-key.ts";

import { cornersOf, type IndexedMesh } from "./indexed-mesh.ts";

export interface Boundary {
  /** Vertices, in the direction in which the triangles run along them. */
  readonly loops: readonly (readonly number[])[];
  /** How often the boundary touches itself or doesn't close. */
  readonly pinched: number;
}

/** Where some triangles of a mesh end. */
export function findBoundaryLoops(mesh: IndexedMesh, triangles: readonly number[]): Boundary {
  const vertexCount = mesh.positions.length / 3;
  const sides: number[] = [];
  for (const triangle of triangles) {
    const [a, b, c] = cornersOf(mesh, triangle);
    // Packs a directed side into one number: with 100 vertices, 3 to 7 is 307 and its reverse 703.
    sides.push(a * vertexCount + b, b * vertexCount + c, c * vertexCount + a);
  }
  const present = new Set(sides);
  const ends = new Map<number, number[]>();
  for (const side of sides) {
    const [from, to] = [Math.floor(side / vertexCount), side % vertexCount];
    if (!present.has(to * vertexCount + from)) addToList(ends, from, to);
  }

  const used = new Set<number>();
  function trace(start: number): readonly number[] | null {
    const loop: number[] = [];
    let vertex = start;
    do {
      const [next, second] = ends.get(vertex) ?? [];
      // Gives up at a dead end, at a fork, or on running into a vertex already passed. Vertices
      // passed so far stay used, so they start no further trace.
      if (next === undefined || second !== undefined || used.has(vertex)) return null;
      used.add(vertex);
      loop.push(vertex);
      vertex = next;
    } while (vertex !== start);
    return loop.length >= 3 ? loop : null;
  }

  const loops: (readonly number[])[] = [];
  let pinched = 0;
  for (const start of ends.keys()) {
    if (used.has(start)) continue;
    const loop = trace(start);
    if (loop) loops.push(loop);
    else pinched += 1;
  }
  return { loops, pinched };
}

/** Null unless the boundary is a set of simple loops. */
export function regionBoundaryLoops(mesh: IndexedMesh, triangles: readonly number[]): Boundary["loops"] | null {
  const [only, second] = triangles;
  if (only !== undefined && second === undefined) return [cornersOf(mesh, only)];
  const { loops, pinched } = findBoundaryLoops(mesh, triangles);
  // A closed surface has no outline and gives null too.
  return pinched === 0 && loops.length > 0 ? loops : null;
}
