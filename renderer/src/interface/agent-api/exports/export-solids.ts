/*
 * Turns the chosen solid bodies into STEP or IGES bytes and hands them to `deliver`. Both exports
 * take the same path: choose the bodies and refuse meshes, wait for the kernel, let it write from
 * the active steps, then join the answer of `deliver` with what `writtenBodies` tells of the
 * solids. STEP can also come as a ZIP with a file for each body, and takes names and folders from
 * the items store.
 */
import { zipNamedFiles, type NamedFile } from "#foundation/basics/bytes/zip/zip-named-files.ts";
import { isLengthUnit } from "#foundation/basics/text/display-units.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { assemblyFolders } from "#interface/model-export/assembly-folders.ts";
import { igesUnavailableMessage } from "#kernel/exchange/iges-support.ts";
import type { IgesExportOptions, StepExportOptions } from "#kernel/protocol/export-options.ts";
import { itemsStore } from "#store/items-store.ts";

import { ApiError } from "../errors/api-error.ts";
import { exportFailureError } from "../errors/error-makers.ts";
import type { ApiHandlerContext, ApiParams } from "../session/handler-context.ts";

import { chooseBodies, writtenBodies } from "./choose-bodies.ts";
import { deliver } from "./deliver.ts";

export async function exportStep(context: ApiHandlerContext, params: ApiParams) {
  const solids = await chooseSolids(context, params);
  await context.kernelReady();
  const { perItem, path } = params;
  // The catch covers one file and many alike, so a failed kernel call is told as a failed STEP
  // export. Errors of `deliver` come later and pass through unchanged.
  const file = await (perItem === true ? stepFiles(context, params, solids) : stepFile(context, params, solids)).catch(
    (error: unknown) => {
      throw exportFailureError("STEP export", error);
    },
  );
  const mediaType = perItem === true ? "application/zip" : "model/step";
  return { ...(await deliver(context.host, file, mediaType, path)), ...writtenBodies(solids) };
}

/**
 * All solids go into one file. Unless `structure` is exactly "folders", the spread adds nothing
 * and the kernel gets no `assembly`.
 */
function stepFile(context: ApiHandlerContext, params: ApiParams, solids: readonly ResultBody[]): Promise<Uint8Array> {
  const { projectName, features } = context.state();
  const bodyIds = solids.map(({ id }) => id);
  return context.kernel.exportStep(context.activeFeatures(params), bodyIds, {
    ...stepOptions(params),
    ...(params.structure === "folders" && {
      assembly: assemblyFolders(projectName, bodyIds, itemsStore.getState(), features),
    }),
  });
}

/** A ZIP with a file for each body. */
async function stepFiles(
  context: ApiHandlerContext,
  params: ApiParams,
  solids: readonly ResultBody[],
): Promise<Uint8Array> {
  // Read once before the loop, so each file is asked for with the same list of steps, although
  // other work may run between the awaits.
  const features = context.activeFeatures(params);
  const files: NamedFile[] = [];
  for (const { id, name } of solids) {
    // oxlint-disable-next-line no-await-in-loop -- whatever the user does meanwhile comes in between
    files.push({ name, data: await context.kernel.exportStep(features, [id], stepOptions(params)) });
  }
  return zipNamedFiles(files, "step");
}

/**
 * A schema or unit that is not recognised is left out, not passed on. The names are read at each
 * call, so with `perItem` a rename between two files reaches the later one.
 */
const stepOptions = ({ schema, unit }: ApiParams): StepExportOptions => ({
  ...((schema === "AP203" || schema === "AP214" || schema === "AP242") && { schema }),
  ...(isLengthUnit(unit) && { unit }),
  names: itemsStore.getState().names,
});

export async function exportIges(context: ApiHandlerContext, params: ApiParams) {
  const solids = await chooseSolids(context, params);
  await context.kernelReady();
  // Asked only after `kernelReady`. Capabilities that are still absent count as no IGES.
  if (context.capabilities()?.igesWrite !== true) {
    throw new ApiError("unsupported", igesUnavailableMessage, {
      hint: "interop.formats reports which formats the loaded kernel supports; use STEP instead.",
    });
  }
  const { unit, mode, path } = params;
  const bodyIds = solids.map(({ id }) => id);
  const options: IgesExportOptions = {
    ...(isLengthUnit(unit) && { unit }),
    ...((mode === "brep" || mode === "faces") && { mode }),
  };
  const file = await context.kernel
    .exportIges(context.activeFeatures(params), bodyIds, options)
    .catch((error: unknown) => {
      throw exportFailureError("IGES export", error);
    });
  return { ...(await deliver(context.host, file, "model/iges", path)), ...writtenBodies(solids) };
}

async function chooseSolids(context: ApiHandlerContext, params: ApiParams): Promise<readonly ResultBody[]> {
  const { solids, meshes } = await chooseBodies(context, params);
  // A single mesh among the chosen bodies refuses the whole request; the solids beside it are not
  // exported alone.
  if (meshes.length === 0) return solids;
  throw new ApiError("invalidParams", "Mesh bodies export only to mesh formats (STL, 3MF, OBJ, GLB, USDZ)", {
    hint: "STEP and IGES carry kernel bodies; convert a mesh with mesh.toSolid first.",
  });
}
