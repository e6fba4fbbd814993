/*
 * Merges the meshes of single faces into one body mesh and mends it only as far as needed.
 * Triangles lying back to back go first. If the result is open although the shape is closed, torn
 * faces are mended and the remaining gaps filled. Either way, edges with four sides are parted at
 * the end.
 */
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";
import type { Triangulate } from "#kernel/library/mesh-library.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { mendTornFaces } from "./mend-torn-faces.ts";
import { mergeFaceMeshes } from "./merge-face-meshes.ts";
import type { FaceMeshes } from "./tessellate-faces.ts";
import { withoutFins } from "./without-fins.ts";
import { withoutGaps } from "./without-gaps.ts";
import { withoutSharedChords } from "./without-shared-chords.ts";

export interface MendingServices {
  readonly oc: Oc;
  readonly triangulate: Triangulate;
  readonly topologyOf: (shape: TopoDS_Shape) => TopologyIndex;
  /** Surfaces are open all along. */
  readonly isClosed: (shape: TopoDS_Shape) => boolean;
}

/** The mesh of all faces, without the gaps that the library leaves between them. */
export function wholeMesh(
  { oc, triangulate, topologyOf, isClosed }: MendingServices,
  { shape, faces }: { readonly shape: TopoDS_Shape; readonly faces: readonly FaceGeometry[] },
  { meshes, tolerance }: Pick<FaceMeshes, "meshes" | "tolerance">,
): BodyMesh {
  const mesh = withoutFins(mergeFaceMeshes(meshes));
  // An open shape has a border that is no gap, so its mesh is left open.
  if (isClosedMesh(mesh) || !isClosed(shape)) return withoutSharedChords(mesh);
  // Mending starts from the single face meshes, so merging and taking out fins are done anew. The
  // list of faces must follow the order of the meshes, as face numbers index it.
  const mended = withoutFins(mergeFaceMeshes(mendTornFaces(oc, triangulate, topologyOf(shape), faces, meshes)));
  // The two sides of a gap may each be off by the tolerance.
  return withoutSharedChords(withoutGaps(mended, 2 * tolerance.linear, (face) => faces[face]?.surface === "plane"));
}
