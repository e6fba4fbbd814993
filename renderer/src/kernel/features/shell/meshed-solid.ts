import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import { buildTriangleTree, type TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import { withArena } from "#kernel/library/arena.ts";
import { mergeFaceMeshes } from "#kernel/meshes/merge-face-meshes.ts";
import { meshTolerance, TESSELLATION_QUALITY } from "#kernel/meshes/mesh-tolerance.ts";
import { tessellateFaces } from "#kernel/meshes/tessellate-faces.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { unlessLibraryFails } from "#kernel/model/unless-it-fails.ts";
import type { EvaluationQuality } from "#kernel/protocol/messages.ts";

import type { Hollowing } from "./read-shell.ts";

export interface MeshedSolid {
  readonly skin: TriangleTree;
  /** Of each face that gets a wall. */
  readonly walled: readonly TriangleTree[];
  readonly allWalled: TriangleTree;
  readonly opened: TriangleTree;
  /** How far any of them may be from the exact faces, in millimetres. */
  readonly error: number;
}

/** Null where the mesh has gaps. */
export function meshSolid(
  context: KernelContext,
  { solid, openFaces }: Pick<Hollowing, "solid" | "openFaces">,
  quality: EvaluationQuality = "preview",
): MeshedSolid | null {
  const { oc, triangulate, topologyOf, diagonalOf } = context;
  const tolerance = meshTolerance(diagonalOf(solid.shape), TESSELLATION_QUALITY[quality]);
  const topology = topologyOf(solid.shape);
  return unlessLibraryFails(context, () => {
    const { meshes } = withArena(() => tessellateFaces(oc, triangulate, topology, solid.faces, [], tolerance));
    const whole = mergeFaceMeshes(meshes);
    if (!isClosedMesh(whole)) return null;
    const walled = meshes.filter((_, index) => !openFaces.has(index));
    return {
      skin: buildTriangleTree(whole),
      walled: walled.map((mesh) => buildTriangleTree(mesh)),
      allWalled: buildTriangleTree(mergeFaceMeshes(walled)),
      opened: buildTriangleTree(mergeFaceMeshes(meshes.filter((_, index) => openFaces.has(index)))),
      error: 2 * tolerance.linear,
    };
  });
}
