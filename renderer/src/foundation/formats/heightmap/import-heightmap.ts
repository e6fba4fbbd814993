/*
 * Decodes a PNG, builds the relief and wraps it as a reference mesh, unmoved and visible. Both
 * results are returned and share the same vertex arrays, so a change to one shows in the other.
 */
import type { Provenance } from "#foundation/model/provenance/provenance.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";

import { decodePng } from "./read-png.ts";
import { buildHeightmapMesh, type HeightmapMesh, type ReliefParameters } from "./relief-mesh.ts";

/** A PNG as a relief, ready to join the document. */
export async function importHeightmap(
  bytes: Uint8Array,
  fileName: string,
  parameters: ReliefParameters,
  meshId: string,
  provenance: Provenance | null = null,
): Promise<{ readonly mesh: ReferenceMesh; readonly built: HeightmapMesh }> {
  // Failures of either step reach the caller unchanged.
  const built = buildHeightmapMesh(await decodePng(bytes), parameters);
  const { positions, normals, indices, min, max } = built;
  // The name loses its folders and last extension: "scans/relief.map.png" becomes "relief.map".
  const mesh: ReferenceMesh = {
    id: meshId,
    name: fileName.replace(/^.*[/\\]/su, "").replace(/\.[^.]*$/u, "") || "Heightmap",
    fileName,
    positions,
    normals,
    indices,
    min,
    max,
    transform: { dx: 0, dy: 0, dz: 0 },
    hidden: false,
    ...(provenance && { provenance }),
  };
  return { mesh, built };
}
