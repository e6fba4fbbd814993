import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Box3 } from "../../box3.ts";
import type { TriangleMesh } from "../weld-mesh.ts";

import type { Triangle } from "./triangle-distance.ts";

/**
 * Boxes in boxes, so that a search meets only the triangles near its place; in flat arrays, since there are millions.
 * Node 0 is the root. Without triangles there is no node.
 */
export interface TriangleTree {
  readonly triangleCount: number;
  /** Six for each node: the least x, y and z, then the greatest. */
  readonly bounds: Float64Array;
  /** A leaf's first triangle in `tri`; an inner node's first child, which the second follows. */
  readonly first: Uint32Array;
  /** A leaf's number of triangles; 0 for an inner node. */
  readonly count: Uint32Array;
  /** For each triangle of `tri`, its number in the mesh. */
  readonly triangleIds: Uint32Array;
  /** Nine coordinates for each triangle, leaf after leaf. */
  readonly tri: Float64Array;
  /** Room for the nodes that a search has yet to visit, so that it allocates nothing. */
  readonly stack: Uint32Array;
  /** The place of a triangle near the last point that was near any; the next point is often near it too. */
  readonly lastNear: Uint32Array;
}

const LEAF_SIZE = 4;

export function buildTriangleTree(mesh: TriangleMesh): TriangleTree {
  const { triangleIds, first, count, depth } = splitIntoNodes(centresOf(mesh));
  const { positions, indices } = mesh;
  const tri = new Float64Array(9 * triangleIds.length);
  for (let at = 0; at < triangleIds.length; at++) {
    const firstIndex = 3 * (triangleIds[at] ?? 0);
    for (let corner = 0; corner < 3; corner++) {
      const from = 3 * (indices[firstIndex + corner] ?? 0);
      const to = 9 * at + 3 * corner;
      tri[to] = positions[from] ?? 0;
      tri[to + 1] = positions[from + 1] ?? 0;
      tri[to + 2] = positions[from + 2] ?? 0;
    }
  }
  const bounds = boundsOf(first, count, tri);
  const stack = new Uint32Array(depth + 2);
  return {
    triangleCount: triangleIds.length,
    bounds,
    first,
    count,
    triangleIds,
    tri,
    stack,
    lastNear: new Uint32Array(1),
  };
}

const pointAt = (values: Float64Array, at: number): Vec3 => [values[at] ?? 0, values[at + 1] ?? 0, values[at + 2] ?? 0];

export const boxOfNode = ({ bounds }: TriangleTree, node: number): Box3 => [
  pointAt(bounds, 6 * node),
  pointAt(bounds, 6 * node + 3),
];

/** By its place in `tri`. */
export const triangleOfTree = ({ tri }: TriangleTree, at: number): Triangle => [
  pointAt(tri, 9 * at),
  pointAt(tri, 9 * at + 3),
  pointAt(tri, 9 * at + 6),
];

/** Twice the middle of each triangle's box. */
function centresOf({ positions, indices }: TriangleMesh): Float64Array {
  const centres = new Float64Array(indices.length - (indices.length % 3));
  for (let at = 0; at < centres.length; at += 3) {
    for (let axis = 0; axis < 3; axis++) {
      const a = positions[3 * (indices[at] ?? 0) + axis] ?? 0;
      const b = positions[3 * (indices[at + 1] ?? 0) + axis] ?? 0;
      const c = positions[3 * (indices[at + 2] ?? 0) + axis] ?? 0;
      centres[at + axis] = Math.min(a, b, c) + Math.max(a, b, c);
    }
  }
  return centres;
}

/** Every node begins as a leaf, and is split when its turn comes. */
function splitIntoNodes(centres: Float64Array) {
  const triangleIds = new Uint32Array(centres.length / 3).map((_, triangle) => triangle);
  const first = new Uint32Array(2 * triangleIds.length);
  const count = new Uint32Array(2 * triangleIds.length);
  let nodes = Math.min(1, triangleIds.length);
  count[0] = triangleIds.length;
  let depth = 0;
  for (let node = 0, endOfLevel = 1; node < nodes; node++) {
    if (node === endOfLevel) [depth, endOfLevel] = [depth + 1, nodes];
    const start = first[node] ?? 0;
    const end = start + (count[node] ?? 0);
    if (end - start <= LEAF_SIZE) continue;
    const middle = partition(centres, triangleIds, start, end);
    first[node] = nodes;
    count[node] = 0;
    first[nodes] = start;
    count[nodes++] = middle - start;
    first[nodes] = middle;
    count[nodes++] = end - middle;
  }
  return { triangleIds, first: first.slice(0, nodes), count: count.slice(0, nodes), depth };
}

/** Parts the triangles where their centres spread widest, and tells where the second part begins. */
function partition(centres: Float64Array, ids: Uint32Array, start: number, end: number): number {
  let axis = 0;
  let width = -1;
  let middle = 0;
  for (let each = 0; each < 3; each++) {
    let least = Infinity;
    let most = -Infinity;
    for (let at = 3 * start + each; at < 3 * end; at += 3) {
      const centre = centres[at] ?? 0;
      if (centre < least) least = centre;
      if (centre > most) most = centre;
    }
    if (most - least <= width) continue;
    axis = each;
    width = most - least;
    middle = (least + most) / 2;
  }
  let below = start;
  for (let at = start; at < end; at++) {
    if (!((centres[3 * at + axis] ?? 0) < middle)) continue;
    swap(ids, at, below);
    for (let each = 0; each < 3; each++) swap(centres, 3 * at + each, 3 * below + each);
    below++;
  }
  return below > start && below < end ? below : (start + end) >>> 1;
}

function swap(values: Float64Array | Uint32Array, i: number, j: number): void {
  const kept = values[i] ?? 0;
  values[i] = values[j] ?? 0;
  values[j] = kept;
}

/** From the last node to the first, since children come after their parent. */
function boundsOf(first: Uint32Array, count: Uint32Array, tri: Float64Array): Float64Array {
  const bounds = new Float64Array(6 * first.length);
  for (let node = first.length - 1; node >= 0; node--) {
    const start = first[node] ?? 0;
    const triangles = count[node] ?? 0;
    const points = triangles > 0 ? tri : bounds;
    const from = (triangles > 0 ? 9 : 6) * start;
    const to = from + (triangles > 0 ? 9 * triangles : 12);
    for (let axis = 0; axis < 3; axis++) {
      let least = Infinity;
      let most = -Infinity;
      for (let at = from + axis; at < to; at += 3) {
        const value = points[at] ?? 0;
        if (value < least) least = value;
        if (value > most) most = value;
      }
      bounds[6 * node + axis] = least;
      bounds[6 * node + 3 + axis] = most;
    }
  }
  return bounds;
}
