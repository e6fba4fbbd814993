import { buildTriangleTree, type TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import type { TriangleMesh } from "#foundation/geometry/triangles/weld-mesh.ts";

import type { BodyMesh, ResultFace } from "./result-body.ts";

const trees = new WeakMap<BodyMesh, Map<ResultFace | null, TriangleTree>>();

/** Of one face's triangles, or of all; built on first use, and kept for as long as the mesh lives. */
export function treeOfBody(mesh: BodyMesh, face: ResultFace | null = null): TriangleTree {
  const known = trees.get(mesh) ?? new Map<ResultFace | null, TriangleTree>();
  const tree = known.get(face) ?? buildTriangleTree(face ? trianglesOfFace(mesh, face) : mesh);
  trees.set(mesh, known.set(face, tree));
  return tree;
}

const trianglesOfFace = (
  { positions, indices }: BodyMesh,
  { triangleStart: start, triangleCount: count }: ResultFace,
): TriangleMesh => ({ positions, indices: indices.subarray(3 * start, 3 * (start + count)) });
