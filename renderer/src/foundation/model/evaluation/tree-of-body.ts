import { buildTriangleTree, type TriangleTree } from "#foundation/geometry/triangles/triangle-tree.ts";

import type { BodyMesh } from "./result-body.ts";

const trees = new WeakMap<BodyMesh, TriangleTree>();

/** Built on first use, and kept for as long as the mesh lives. */
export function treeOfBody(mesh: BodyMesh): TriangleTree {
  const tree = trees.get(mesh) ?? buildTriangleTree(mesh);
  trees.set(mesh, tree);
  return tree;
}
