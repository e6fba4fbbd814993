import { triangleCount, type IndexedMesh } from "../indexed-mesh.ts";
import { planarFaceRegions, type PlanarRegion } from "../planar-regions.ts";

import type { DetectedCylinder } from "./find-cylinders.ts";
import { extractCylinders } from "./remove-cylinders.ts";

/** What is left of a part without its round holes and bosses. */
export interface CylinderLayers {
  readonly mesh: IndexedMesh;
  /** Those of a layer show only once the former ones are gone. Their triangles are those of the whole part. */
  readonly layers: readonly (readonly DetectedCylinder[])[];
}

/** A post with a screw hole, a counterbore and a tube count as round only without the hole in their end. */
export function extractCylinderLayers(
  whole: IndexedMesh,
  regions: readonly PlanarRegion[],
  tolerant: boolean,
  isWanted?: (ring: DetectedCylinder) => boolean,
): CylinderLayers {
  const layers: DetectedCylinder[][] = [];
  let mesh = whole;
  let sources = Array.from({ length: triangleCount(whole) }, (_, triangle) => triangle);
  while (triangleCount(mesh) > 0) {
    const faces = mesh === whole ? regions : planarFaceRegions(mesh, tolerant);
    // A pot with twelve sides is meant to have them.
    const next = extractCylinders(mesh, faces, isWanted, layers.length > 0);
    if (next.cylinders.length === 0) break;
    const sourcesOf = (triangles: readonly number[]) => triangles.flatMap((triangle) => sources[triangle] ?? []);
    layers.push(next.cylinders.map((ring) => ({ ...ring, triangles: sourcesOf(ring.triangles) })));
    sources = sourcesOf(next.left);
    mesh = next.mesh;
  }
  return { mesh, layers };
}
