import { zipNamedFiles } from "#foundation/basics/bytes/zip/zip-named-files.ts";
import { bodyCredits } from "#foundation/model/provenance/body-credits.ts";
import { remixCreditHeader } from "#foundation/model/provenance/credits.ts";

import { stlBytes } from "../stl/write-stl.ts";

import type { MeshExportRequest } from "./export-request.ts";
import { meshExportFormats, type MeshFormat } from "./mesh-formats.ts";
import { placeMesh, scaleMeshToUnit } from "./move-mesh.ts";

type MeshWriter = (request: MeshExportRequest) => Uint8Array<ArrayBuffer>;

/** A new format takes a line here. */
const WRITERS: Partial<Record<MeshFormat, MeshWriter>> = {
  stl: ({ bodies, unit = "mm", stlFormat, ...sources }) =>
    stlBytes(
      bodies.map(({ name, mesh }) => ({ name, mesh: scaleMeshToUnit(mesh, unit) })),
      stlFormat,
      remixCreditHeader(bodyCredits(bodies, sources)),
    ),
};

export const canWriteMeshFile = (format: MeshFormat): boolean => WRITERS[format] !== undefined;

/** One file of all bodies. Fails with a message for the user. */
export function exportMeshFile(request: MeshExportRequest): Uint8Array<ArrayBuffer> {
  const { format, transforms } = request;
  const bodies = request.bodies.map((body) => {
    const matrix = transforms?.get(body.id);
    return matrix ? { ...body, mesh: placeMesh(body.mesh, matrix) } : body;
  });
  if (bodies.length === 0) throw new Error("There are no bodies to export.");
  const write = WRITERS[format];
  if (!write) throw new Error(`This build can't write ${meshExportFormats[format].label} files.`);
  return write({ ...request, bodies });
}

/** A ZIP with a file for each body, named after it. */
export function writePerItemZip(request: MeshExportRequest): Uint8Array<ArrayBuffer> {
  const { bodies, format } = request;
  if (bodies.length === 0) throw new Error("There are no bodies to export.");
  const files = bodies.map((body) => ({
    name: body.name,
    data: exportMeshFile({ ...request, bodies: [body], title: body.name }),
  }));
  return zipNamedFiles(files, meshExportFormats[format].extension);
}
