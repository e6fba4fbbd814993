/*
 * Meshes the faces of a solid and builds triangle trees over its whole skin, over the faces that
 * get a wall and over the open ones. Given a source that was meshed before, meshSolid has
 * sharedMeshes look up the faces that both solids have, and hands their meshes to tessellateFaces
 * as already known. Positions tie it all together: meshes, face records and openFaces count the
 * faces in the same order.
 */
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import { buildTriangleTree, type TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import { withArena } from "#kernel/library/arena.ts";
import type { FaceMesh } from "#kernel/meshes/face-mesh.ts";
import { mergeFaceMeshes } from "#kernel/meshes/merge-face-meshes.ts";
import { meshTolerance, TESSELLATION_QUALITY, type MeshQuality } from "#kernel/meshes/mesh-tolerance.ts";
import { tessellateFaces } from "#kernel/meshes/tessellate-faces.ts";
import { wholeMesh } from "#kernel/meshes/whole-mesh.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { unlessLibraryFails } from "#kernel/model/unless-it-fails.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import type { Hollowing } from "./read-shell.ts";

export interface MeshedSolid {
  /**
   * One for each face of the solid, in its order; when this result serves as a source later,
   * meshes are picked from here by face index.
   */
  readonly faces: readonly FaceMesh[];
  readonly skin: TriangleTree;
  /** All faces that get a wall. */
  readonly walled: TriangleTree;
  readonly opened: TriangleTree;
  /** How far any of them may be from the exact faces, in millimetres. */
  readonly error: number;
}

/** Null where the mesh has gaps. */
export function meshSolid(
  context: KernelContext,
  { solid, openFaces }: Pick<Hollowing, "solid" | "openFaces">,
  quality: MeshQuality = TESSELLATION_QUALITY.preview,
  /** What the solid was made of: the faces that both have keep their meshes. */
  source?: Pick<MeshedSolid, "faces"> & Pick<Hollowing, "solid">,
): MeshedSolid | null {
  const { oc, triangulate, topologyOf, diagonalOf, isSolidValid } = context;
  const tolerance = meshTolerance(diagonalOf(solid.shape), quality);
  const topology = topologyOf(solid.shape);
  const known = source ? sharedMeshes(topology, topologyOf(source.solid.shape), source.faces) : [];
  return unlessLibraryFails(context, () => {
    const made = withArena(() => tessellateFaces(oc, triangulate, topology, solid.faces, known, tolerance));
    const { meshes } = made;
    const whole = wholeMesh({ oc, triangulate, topologyOf, isClosed: isSolidValid }, solid, made);
    if (!isClosedMesh(whole)) return null;
    const skin = buildTriangleTree(whole);
    // Splits the meshes by position: with openFaces {2} on a solid of six faces, treeOf(true) gets
    // mesh 2 and treeOf(false) the other five.
    const treeOf = (areOpen: boolean) =>
      buildTriangleTree(mergeFaceMeshes(meshes.filter((_, index) => openFaces.has(index) === areOpen)));
    // Without open faces, `walled` is the same tree object as `skin`, and `opened` is built from
    // no meshes.
    return {
      faces: meshes,
      skin,
      walled: openFaces.size === 0 ? skin : treeOf(false),
      opened: treeOf(true),
      error: 2 * tolerance.linear,
    };
  });
}

const sharedMeshes = (
  { faces }: TopologyIndex,
  source: TopologyIndex,
  meshes: readonly FaceMesh[],
): readonly (FaceMesh | undefined)[] =>
  faces.map((face) => {
    const index = source.faceIndexOf(face);
    // A face that the source lacks, or has with the opposite orientation, yields undefined. The
    // entry still keeps its slot, so that the list stays in step with the faces.
    return source.faces[index]?.Orientation() === face.Orientation() ? meshes[index] : undefined;
  });
