/*
 * Meshes a shape's faces at the final quality, merges them and tells whether the mesh is closed.
 */
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import { withArena } from "#kernel/library/arena.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { mergeFaceMeshes } from "#kernel/meshes/merge-face-meshes.ts";
import { meshTolerance, TESSELLATION_QUALITY } from "#kernel/meshes/mesh-tolerance.ts";
import { tessellateFaces } from "#kernel/meshes/tessellate-faces.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

/** Where edges cross within a large tolerance, the library finds a solid sound whose faces it can't mesh. */
export function hasClosedMesh(
  { oc, triangulate, topologyOf, diagonalOf, describeShape, isFailure }: KernelContext,
  shape: TopoDS_Shape,
): boolean {
  // The tolerance goes by the shape's own diagonal.
  const tolerance = meshTolerance(diagonalOf(shape), TESSELLATION_QUALITY.final);
  try {
    const faces = describeShape(shape);
    const { meshes } = withArena(() => tessellateFaces(oc, triangulate, topologyOf(shape), faces, [], tolerance));
    return isClosedMesh(mergeFaceMeshes(meshes));
  } catch (error) {
    // Errors that `isFailure` picks out must reach the caller; any other one raised while
    // describing, meshing or merging just means that there is no closed mesh.
    if (isFailure(error)) throw error;
    return false;
  }
}
