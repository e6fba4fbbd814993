import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";

/** The smallest imported mesh. */
export const scannedTriangle: ReferenceMesh = {
  id: "scan",
  name: "Scan",
  fileName: "scan.stl",
  positions: Float32Array.of(0, 0, 0, 1, 0, 0, 0, 1, 0),
  normals: Float32Array.of(0, 0, 1, 0, 0, 1, 0, 0, 1),
  indices: Uint32Array.of(0, 1, 2),
  min: [0, 0, 0],
  max: [1, 1, 0],
  transform: { dx: 0, dy: 0, dz: 0 },
  hidden: false,
};
