/*
 * Turns deviations into one value per vertex for colouring, and finds the vertices where one
 * surface parts from another. The rims come back as a tree, so that a later refinement can ask how
 * near a place is to one.
 */
import { cornersOf, pointOf, triangleCount, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { isNearTree } from "#foundation/geometry/triangles/tree/tree-closest.ts";
import { buildTriangleTree, type TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";

import { deviationAt, type Direction } from "./deviation-stats.ts";
import type { StageProgress } from "./stage-progress.ts";
import { triangleCentroids } from "./surface-points.ts";
import { weldExact } from "./weld-exact.ts";

/** One value for each vertex. */
export function vertexDeviation(mesh: IndexedMesh, direction: Direction, progress: StageProgress): Float32Array {
  // Vertices at the same place are measured once; `ids` then hands the value back to each of them.
  const { positions, ids } = weldExact(mesh.positions);
  const values = new Float32Array(positions.length / 3).map((_, place) => {
    progress(place, positions.length / 3);
    const at = 3 * place;
    return deviationAt(direction, positions[at] ?? 0, positions[at + 1] ?? 0, positions[at + 2] ?? 0);
  });
  return new Float32Array(ids.length).map((_, vertex) => values[ids[vertex] ?? 0] ?? 0);
}

/** The vertices at which a surface leaves the other one, such as around a hole that only it has; as a tree of points. */
export function departureRims(directions: readonly Direction[], tolerance: number): TriangleTree {
  // The tree takes triangles, so each point becomes one with three equal corners: two points give
  // the indices 0, 0, 0, 1, 1, 1.
  const positions = Float32Array.from(directions.flatMap((direction) => rimsOf(direction, tolerance)));
  return buildTriangleTree({
    positions,
    indices: new Uint32Array(positions.length).map((_, at) => Math.floor(at / 3)),
  });
}

function rimsOf({ source: { mesh }, target }: Direction, tolerance: number): readonly number[] {
  const areNear = (points: Float32Array | Float64Array): Uint8Array =>
    new Uint8Array(points.length / 3).map((_, at) =>
      Number(isNearTree(target.tree, points[3 * at] ?? 0, points[3 * at + 1] ?? 0, points[3 * at + 2] ?? 0, tolerance)),
    );
  // Corners alone are not enough: a triangle that closes a hole can have all three on the other
  // surface while its middle is far off.
  const [vertices, centroids] = [areNear(mesh.positions), areNear(triangleCentroids(mesh))];
  const rims = new Set<number>();
  for (let triangle = 0; triangle < triangleCount(mesh); triangle++) {
    const near = cornersOf(mesh, triangle).filter((vertex) => vertices[vertex] === 1);
    // Only the near corners of a departing triangle are rims; one with no near corner adds
    // nothing. The set keeps a vertex shared by several triangles from being listed twice.
    if (near.length < 3 || centroids[triangle] === 0) for (const vertex of near) rims.add(vertex);
  }
  return [...rims].flatMap((vertex) => pointOf(mesh, vertex));
}
