/*
 * Supplies the data at both ends of a conversion: the loose triangles that the analysis reads, and
 * the feature that stores the prepared mesh as a base64 payload with notes on how it was made.
 */
import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { encodeMeshSolidPayload } from "#foundation/formats/mesh-solid/payload.ts";
import type { MeshSolidFeature } from "#foundation/model/feature-kinds/document/imports.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";

import type { MeshSolidPreparation } from "./preparation/mesh-solid-preparation.ts";
import { describeMeshRepair } from "./result-words.ts";

/** Nine numbers for each triangle, where the mesh stands. */
export function meshTriangleSoup({ positions, indices, transform }: ReferenceMesh): Float32Array {
  // Three numbers for each index: two triangles have 6 indices and give 18 numbers.
  const soup = new Float32Array(3 * indices.length);
  indices.forEach((vertex, at) => {
    // The transform is a mere shift, so adding it is enough. For vertex 4 at place 5, numbers 12
    // to 14 of the positions go to 15 to 17 of the soup.
    soup[3 * at] = (positions[3 * vertex] ?? 0) + transform.dx;
    soup[3 * at + 1] = (positions[3 * vertex + 1] ?? 0) + transform.dy;
    soup[3 * at + 2] = (positions[3 * vertex + 2] ?? 0) + transform.dz;
  });
  return soup;
}

export function createMeshSolidFeature(
  { id, name }: Pick<MeshSolidFeature, "id" | "name">,
  { name: fileName, provenance }: Pick<ReferenceMesh, "name" | "provenance">,
  { mesh, check, report, options }: MeshSolidPreparation,
): MeshSolidFeature {
  // An empty note is left out of the feature, as are options that were off, so a missing field
  // means "not used".
  const repairNote = describeMeshRepair(report.repair);
  return {
    id,
    name,
    suppressed: false,
    kind: "meshSolid",
    data: bytesToBase64(encodeMeshSolidPayload(mesh)),
    fileName,
    triangles: check.triangles,
    ...(options.planarTolerance !== null && { merge: "tolerant" }),
    ...(options.cylinders && { cylinders: true, nested: true }),
    ...(repairNote !== "" && { repairNote }),
    ...(provenance && { provenance }),
  };
}
