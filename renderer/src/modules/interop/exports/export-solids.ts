/*
 * Writes solids as STEP or IGES through the CAD kernel. Both exports remember their settings and
 * then share `chooseSolids`, which settles the document and picks bodies, features and a file
 * name. IGES makes one file; STEP makes one file, a file for each body or a ZIP of such files.
 */
import { zipNamedFiles, type NamedFile } from "#foundation/basics/bytes/zip/zip-named-files.ts";
import { fileStems } from "#foundation/basics/text/file-stem.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import { assemblyFolders } from "#interface/model-export/assembly-folders.ts";
import { bodiesInScope, type ExportScope } from "#interface/model-export/export-scope.ts";
import { saveExport, ZIP_FILE, type FileType } from "#interface/model-export/save-export.ts";
import { IGES_UNAVAILABLE_HINT } from "#kernel/exchange/iges-support.ts";
import type { AssemblyFolder } from "#kernel/protocol/export-options.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { settledDocument } from "#store/document/settled-document.ts";
import { itemsStore } from "#store/items-store.ts";

import { currentKernelCapabilities, interopKernel } from "../interop-kernel.ts";

import { exportStore, type IgesExportSettings, type StepExportSettings } from "./export-store.ts";

const STEP_FILE: FileType = { label: "STEP", extensions: ["step", "stp"], mediaType: "model/step" };
const IGES_FILE: FileType = { label: "IGES", extensions: ["igs", "iges"], mediaType: "model/iges" };

/**
 * Throws without a kernel or without bodies, so callers can count on at least one body.
 */
async function chooseSolids(scope: ExportScope) {
  const kernel = interopKernel();
  if (!kernel) throw new Error("The CAD kernel is not available.");
  const state = await settledDocument();
  const items = itemsStore.getState();
  const bodies = withItemNames(bodiesInScope(state, scope), items);
  // A single body lends the file its own name; two or more take the project's.
  const [only, another] = bodies;
  if (!only) throw new Error("No bodies to export.");
  return {
    kernel,
    state,
    items,
    bodies,
    bodyIds: bodies.map(({ id }) => id),
    features: activeFeatures(state.features, state.rollbackBefore),
    name: another ? state.projectName : only.name,
  };
}

/** Answers how many STEP files were saved: the first one that the user cancels is the last. */
export async function exportStep(settings: StepExportSettings, signal?: AbortSignal): Promise<number> {
  exportStore.setState({ stepExportSettings: settings });
  const { scope, structure, schema, unit } = settings;
  const { kernel, state, items, bodies, bodyIds, features, name } = await chooseSolids(scope);
  // Each call is a kernel export of its own for the given bodies. `assembly` is added only when
  // there are folders, and the signal is checked once more so that a cancelled result isn't saved.
  const write = async (ids: readonly string[], assembly?: AssemblyFolder) => {
    const options = { schema, unit, names: items.names, ...(assembly && { assembly }) };
    const file = await kernel.exportStep(features, ids, options, signal);
    signal?.throwIfAborted();
    return new Uint8Array(file);
  };

  // Both structures put all bodies in one file, and differ only in whether the folders of Items
  // are passed along.
  if (structure === "folders" || structure === "flat") {
    const folders =
      structure === "flat" ? undefined : assemblyFolders(state.projectName, bodyIds, items, state.features);
    return (await saveExport(await write(bodyIds, folders), name, STEP_FILE)) ? 1 : 0;
  }
  const files: NamedFile[] = [];
  // Bodies can have the same name: one file would replace the other.
  const stems = fileStems(
    bodies.map((body) => body.name),
    "Model",
  );
  // The index doubles as the count of files saved so far. With three loose files, giving up at the
  // second returns 1. For a ZIP the loop only collects, and nothing is saved until it ends.
  for (const [saved, body] of bodies.entries()) {
    /* oxlint-disable no-await-in-loop -- the user is asked for one place after the other, and may give up in between */
    const data = await write([body.id]);
    if (structure === "zip") files.push({ name: body.name, data });
    else if (!(await saveExport(data, stems[saved] ?? body.name, STEP_FILE))) return saved;
    /* oxlint-enable no-await-in-loop */
  }
  // A ZIP counts by the STEP files in it: four bodies give 4, a cancelled save gives 0.
  if (structure === "zip" && !(await saveExport(zipNamedFiles(files, "step"), state.projectName, ZIP_FILE))) return 0;
  return bodies.length;
}

/** Answers whether the file was saved. */
export async function exportIges(settings: IgesExportSettings, signal?: AbortSignal): Promise<boolean> {
  exportStore.setState({ igesExportSettings: settings });
  // The scope is settled here; the kernel gets only the unit and the mode.
  const { scope, ...options } = settings;
  const { kernel, features, bodyIds, name } = await chooseSolids(scope);
  // Comes after the choice of bodies, so a missing kernel or an empty scope is reported first.
  // Capabilities that aren't known count as no support.
  if (currentKernelCapabilities()?.igesWrite !== true) throw new Error(IGES_UNAVAILABLE_HINT);
  const file = await kernel.exportIges(features, bodyIds, options, signal);
  signal?.throwIfAborted();
  return saveExport(new Uint8Array(file), name, IGES_FILE);
}
