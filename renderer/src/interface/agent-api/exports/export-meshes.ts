/*
 * Produces the triangle-based export files. The bodies are chosen first, the solids get meshes of
 * the wanted resolution, and the arrangement completes one request, from which either a single
 * file or a zip with a file per item is written. The answer joins where the file went with what a
 * client may want to check, such as bodies whose mesh is not closed.
 */
import { isLengthUnit } from "#foundation/basics/text/display-units.ts";
import { exportMeshFile, writePerItemZip } from "#foundation/formats/mesh-files/export-mesh-file.ts";
import type { MeshExportRequest } from "#foundation/formats/mesh-files/export-request.ts";
import { meshExportFormats, type MeshFormat } from "#foundation/formats/mesh-files/mesh-formats.ts";
import { isMeshResolution } from "#foundation/formats/mesh-files/mesh-resolution.ts";
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { withResolution } from "#interface/model-export/with-resolution.ts";

import { ApiError } from "../errors/api-error.ts";
import { exportFailureError } from "../errors/error-makers.ts";
import type { ApiHandlerContext, ApiParams } from "../session/handler-context.ts";

import { chooseBodies, writtenBodies } from "./choose-bodies.ts";
import { deliver } from "./deliver.ts";
import { exportArrangement } from "./export-arrangement.ts";

/** The bodies with the meshes that the parameter `resolution` asks for. */
export async function exportMeshes(
  context: ApiHandlerContext,
  params: ApiParams,
  bodies: readonly ResultBody[],
): Promise<readonly ResultBody[]> {
  const { resolution } = params;
  // Without a known resolution the bodies keep the meshes they have, and the kernel is not waited
  // for.
  if (!isMeshResolution(resolution) || resolution === "current") return bodies;
  await context.kernelReady();
  try {
    // The `await` is needed here: a promise returned as it is would reject outside the try, and
    // the failure would miss `exportFailureError`.
    return await withResolution(bodies, resolution, context.activeFeatures(params), context.kernel);
  } catch (error) {
    throw exportFailureError("Tessellation", error);
  }
}

/** Serves the export methods of all formats that hold triangles. */
export async function exportMeshFormat(context: ApiHandlerContext, params: ApiParams, format: MeshFormat) {
  const { mediaType } = meshExportFormats[format];
  const { solids, meshes, failed } = await chooseBodies(context, params);
  // Only solids are meshed anew; reference meshes are added afterwards with the triangles they
  // have.
  const bodies = [...(await exportMeshes(context, params, solids)), ...meshes];
  const { projectName, referenceMeshes } = context.state();
  // An unknown unit falls back to "mm", and any `params.format` but "ascii" gives a binary STL.
  // That parameter is separate from the argument `format`, which names the kind of file.
  const request: MeshExportRequest = {
    format,
    bodies,
    features: context.activeFeatures(params),
    referenceMeshes,
    unit: isLengthUnit(params.unit) ? params.unit : "mm",
    stlFormat: params.format === "ascii" ? "ascii" : "binary",
    title: projectName,
    ...(await exportArrangement(context, params)),
  };
  const perItem = params.perItem === true;
  if (perItem && request.animation) {
    throw new ApiError("invalidParams", "An animation is written into one GLB, not per item", {
      hint: "Leave out `perItem`, or `animation`.",
    });
  }
  let file: Uint8Array;
  try {
    file = perItem ? writePerItemZip(request) : exportMeshFile(request);
  } catch (error) {
    throw exportFailureError(`${format.toUpperCase()} export`, error);
  }
  // Open meshes do not stop the export; their ids are reported instead.
  const openBodyIds = bodies.filter(({ mesh }) => !isClosedMesh(mesh)).map(({ id }) => id);
  // Three indices make a triangle, so a body with 36 indices adds 12 to the count. The media type
  // is that of the zip when there is a file per item.
  return {
    ...(await deliver(context.host, file, perItem ? "application/zip" : mediaType, params.path)),
    ...writtenBodies(bodies),
    ...(openBodyIds.length > 0 && { openBodyIds }),
    ...failed,
    triangles: bodies.reduce((sum, { mesh }) => sum + mesh.indices.length / 3, 0),
  };
}
