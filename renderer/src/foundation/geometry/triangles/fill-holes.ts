/*
 * Closes openings by finding the boundary loops and covering each with triangles between its own
 * vertices, or with a fan round a new centre where that fails. Original vertices and triangles
 * keep their numbers, because additions are appended to fresh arrays and the input stays as it is.
 * Loops that cannot be filled are left open and counted.
 */
import { vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";

import { findBoundaryLoops } from "./boundary-loops.ts";
import { cornersOf, pointOf, sidesOf, triangleCount, type IndexedMesh } from "./indexed-mesh.ts";
import { triangulateHoleLoop } from "./triangulate-loop.ts";

export const maxHoleEdges = 4000;

export interface HoleCounts {
  readonly holesFilled: number;
  /** Those that touch another, or are too long. */
  readonly holesLeft: number;
  /** In edges. */
  readonly largestHole: number;
  readonly addedTriangles: number;
  readonly addedVertices: number;
}

/** Closes the holes of an oriented mesh. What is added comes last; no vertex moves. */
export function fillHoles(mesh: IndexedMesh): { readonly mesh: IndexedMesh; readonly counts: HoleCounts } {
  const { loops, pinched } = findBoundaryLoops(mesh, [...Array.from({ length: triangleCount(mesh) }).keys()]);
  const fillable = loops.filter((loop) => loop.length <= maxHoleEdges);
  // Lets the triangulation ask which pairs of loop vertices the mesh already joins; edges to other
  // vertices are left out.
  const isEdge = edgeTest(mesh, new Set(fillable.flat()));
  const centres: number[] = [];
  const added = fillable.flatMap((boundary) => {
    // Against the boundary, to agree with the triangles around.
    const loop = boundary.toReversed();
    const flat = triangulateHoleLoop(mesh, loop, isEdge);
    if (flat) return flat;
    // The number that the new vertex will have: with 12 coordinates and no centre yet it is 4, and
    // the next one is 5. It must be taken before the push.
    const centre = (mesh.positions.length + centres.length) / 3;
    centres.push(
      ...vecScale(
        loop.map((vertex) => pointOf(mesh, vertex)).reduce((a, b) => vecAdd(a, b)),
        1 / loop.length,
      ),
    );
    // One triangle for each side, so a loop of 5 edges gets 5.
    return sidesOf(loop).flatMap(([from, to]) => [from, to, centre]);
  });
  return {
    mesh: {
      positions: followedBy(new Float32Array(mesh.positions.length + centres.length), mesh.positions, centres),
      indices: followedBy(new Uint32Array(mesh.indices.length + added.length), mesh.indices, added),
    },
    counts: {
      holesFilled: fillable.length,
      holesLeft: pinched + loops.length - fillable.length,
      largestHole: fillable.reduce((largest, loop) => Math.max(largest, loop.length), 0),
      addedTriangles: added.length / 3,
      addedVertices: centres.length / 3,
    },
  };
}

/** Whether the mesh has an edge between two of the given vertices. */
function edgeTest(mesh: IndexedMesh, vertices: ReadonlySet<number>): (from: number, to: number) => boolean {
  // The same both ways, and unique since the larger number stays below the vertex count: with 8
  // vertices, 2 and 5 give 2 * 8 + 5 = 21.
  const keyOf = (a: number, b: number): number => Math.min(a, b) * (mesh.positions.length / 3) + Math.max(a, b);
  const edges = new Set<number>();
  for (let triangle = 0; triangle < triangleCount(mesh); triangle++) {
    for (const [from, to] of sidesOf(cornersOf(mesh, triangle))) {
      if (vertices.has(from) && vertices.has(to)) edges.add(keyOf(from, to));
    }
  }
  return (from, to) => edges.has(keyOf(from, to));
}

function followedBy<Numbers extends Float32Array | Uint32Array>(
  both: Numbers,
  first: Numbers,
  second: readonly number[],
): Numbers {
  both.set(first);
  both.set(second, first.length);
  return both;
}
