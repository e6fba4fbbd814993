import { exportMeshFile, writePerItemZip } from "#foundation/formats/mesh-files/export-mesh-file.ts";
import type { MeshExportRequest } from "#foundation/formats/mesh-files/export-request.ts";
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";

export interface WriteWork {
  readonly request: MeshExportRequest;
  /** A ZIP with a file for each body. */
  readonly perItem: boolean;
}

export interface WrittenMeshes {
  readonly bytes: Uint8Array<ArrayBuffer>;
  /** The names of the bodies whose meshes have holes. */
  readonly open: readonly string[];
}

/** The same in the worker and where there is none. */
export const writeMeshes = ({ request, perItem }: WriteWork): WrittenMeshes => ({
  bytes: perItem ? writePerItemZip(request) : exportMeshFile(request),
  open: request.bodies.filter(({ mesh }) => !isClosedMesh(mesh)).map(({ name }) => name),
});
