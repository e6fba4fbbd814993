/*
 * Writes bodies to a mesh file, or to a ZIP with one file per body. exportMeshFile moves the
 * bodies to their requested places, checks the request and hands it to the writer of its format.
 * The ZIP goes through the same function body by body, so placement and credits work alike in
 * both.
 */
import { zipNamedFiles } from "#foundation/basics/bytes/zip/zip-named-files.ts";
import { rigidTransformOf } from "#foundation/geometry/placement.ts";
import { moveMesh } from "#foundation/model/evaluation/move-mesh.ts";
import { bodyCredits, withProvenance } from "#foundation/model/provenance/body-credits.ts";
import { creditLines, remixCreditHeader } from "#foundation/model/provenance/credits.ts";

import { write3mf } from "../3mf/write-3mf.ts";
import { writeGlb } from "../gltf/write-glb.ts";
import { writeObjBytes } from "../obj/write-obj.ts";
import { stlBytes } from "../stl/write-stl.ts";
import { writeUsdz } from "../usd/write-usdz.ts";

import { exportBodiesWithMaterials } from "./export-material.ts";
import type { MeshExportRequest } from "./export-request.ts";
import { meshExportFormats, type MeshFormat } from "./mesh-formats.ts";
import { scaleMeshToUnit } from "./scale-mesh-to-unit.ts";

type MeshWriter = (request: MeshExportRequest) => Uint8Array<ArrayBuffer>;

/**
 * The record type demands a writer for each format, so a new one fails to compile until it is
 * added here. STL meshes are scaled to the unit here, whereas the OBJ and USDZ writers are handed
 * the unit. GLB gets none.
 */
const WRITERS: Readonly<Record<MeshFormat, MeshWriter>> = {
  stl: ({ bodies, unit = "mm", stlFormat, stlHeader, ...sources }) =>
    stlBytes(
      bodies.map(({ name, mesh }) => ({ name, mesh: scaleMeshToUnit(mesh, unit) })),
      stlFormat,
      remixCreditHeader(bodyCredits(bodies, sources)) ?? stlHeader,
    ),
  "3mf": (request) => write3mf(withProvenance(request.bodies, request), request),
  obj({ bodies, unit = "mm", ...sources }) {
    // Bodies without credits give an empty list, and the heading is then left out too.
    const credits = creditLines(bodyCredits(bodies, sources));
    return writeObjBytes(bodies, unit, credits.length > 0 ? ["Contains remixed models:", ...credits] : []);
  },
  glb: ({ bodies, features, title, animation }) =>
    writeGlb(exportBodiesWithMaterials(bodies, features), title, animation),
  usdz: ({ bodies, features, unit }) => writeUsdz(exportBodiesWithMaterials(bodies, features), unit),
};

/** One file of all bodies. Fails with a message for the user. */
export function exportMeshFile(request: MeshExportRequest): Uint8Array<ArrayBuffer> {
  const { format, transforms, animation } = request;
  const bodies = request.bodies.map((body) => {
    // Bodies without a matrix pass through unchanged; the others are copied, so the request keeps
    // its meshes.
    const matrix = transforms?.get(body.id);
    return matrix ? { ...body, mesh: moveMesh(body.mesh, rigidTransformOf(matrix)) } : body;
  });
  if (bodies.length === 0) throw new Error("There are no bodies to export.");
  if (animation && format !== "glb") {
    throw new Error("Only GLB carries an animation; export the others at one step instead.");
  }
  // The moved bodies must come after the spread, or the writer would get them at their old places.
  return WRITERS[format]({ ...request, bodies });
}

/** A ZIP with a file for each body, named after it. */
export function writePerItemZip(request: MeshExportRequest): Uint8Array<ArrayBuffer> {
  const { bodies, format, animation } = request;
  if (bodies.length === 0) throw new Error("There are no bodies to export.");
  // Has to be refused here: with GLB, exportMeshFile would accept it and repeat the animation in
  // each file.
  if (animation) throw new Error("An animation is written into one GLB, not per item.");
  // The request's transforms still apply, as they are looked up by body id. Credits are worked out
  // per file, so each names just the sources of its own body.
  const files = bodies.map((body) => ({
    name: body.name,
    data: exportMeshFile({ ...request, bodies: [body], title: body.name }),
  }));
  return zipNamedFiles(files, meshExportFormats[format].extension);
}
