/*
 * Exports an assembly as a sidecar with its STEP file, imports such a sidecar, and produces the
 * bill of materials. An export builds the STEP bytes first and derives the sidecar from them, then
 * delivers whichever files were given a path. An import goes the other way, from object, text or
 * file to an edit of the assembly. The bill of materials is read from the committed state and
 * returned as rows, or delivered as text as well.
 */
import { isString } from "#foundation/basics/values/value-tests.ts";
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import { exportFailureError } from "#interface/agent-api/errors/error-makers.ts";
import { deliver } from "#interface/agent-api/exports/deliver.ts";
import { failedSteps } from "#interface/agent-api/exports/failed-steps.ts";
import type { ApiHandler, ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { readInputFile } from "#interface/agent-api/session/host-files.ts";
import { itemsStore } from "#store/items-store.ts";

import { bomCsv, bomMarkdown } from "../bom/bom-text.ts";
import { currentBom } from "../bom/current-bom.ts";
import { applySidecarImport } from "../sidecar/apply-sidecar.ts";
import { readSidecar } from "../sidecar/read-sidecar.ts";
import { unclearLabelNotes } from "../sidecar/unclear-labels.ts";
import { sidecarStepNames, sidecarText, writeSidecar } from "../sidecar/write-sidecar.ts";

import { assemblyEdit, committedAssemblyScene } from "./assembly-edit.ts";

const utf8 = (text: string): Uint8Array => new TextEncoder().encode(text);

/**
 * The sidecar itself is in the answer even when no path was given; the file entries appear only
 * for the files that were delivered.
 */
async function exportSidecar(context: ApiHandlerContext, params: ApiParams) {
  const { path, stepPath } = params;
  const scene = await committedAssemblyScene(context);
  const names = sidecarStepNames(scene, itemsStore.getState().names);
  const file = context.kernel.exportStep(context.activeFeatures(params), undefined, { names });
  // Only a rejected export is reported as a STEP failure; errors from the scene or the sidecar
  // pass through unchanged.
  const step = await file.catch((error: unknown) => {
    throw exportFailureError("STEP export", error);
  });
  // Takes the very bytes that are delivered below, so both files come from a single export.
  const sidecar = await writeSidecar(scene, step);
  // First, so that no sidecar is left without the file that it belongs to.
  const stepFile = isString(stepPath) && (await deliver(context.host, step, "model/step", stepPath));
  const sidecarFile =
    isString(path) && (await deliver(context.host, utf8(sidecarText(sidecar)), "application/json", path));
  const notes = unclearLabelNotes(scene.assembly);
  return {
    sidecar,
    ...(sidecarFile && { sidecarFile }),
    ...(stepFile && { stepFile }),
    ...(notes.length > 0 && { notes }),
  };
}

/**
 * Tried in order: `sidecar`, then `path` or `data`. Only undefined counts as absent, so a null
 * `sidecar` is passed on to `readSidecar`.
 */
async function givenSidecar({ host }: ApiHandlerContext, params: ApiParams): Promise<unknown> {
  const { sidecar, path, data } = params;
  if (sidecar !== undefined) return sidecar;
  if (path === undefined && data === undefined) refuseEdit("Give sidecar, path or data");
  return new TextDecoder().decode((await readInputFile(host, params, "sidecar.step.json")).bytes);
}

async function getBom(context: ApiHandlerContext, { format, path }: ApiParams) {
  const failed = failedSteps(await context.committedEvaluation());
  // Read after the evaluation has been awaited, so the rows reflect the state at that point.
  const state = context.state();
  const rows = currentBom(state);
  // Any other format, or none, gives plain lines and delivers no file.
  if (format !== "csv" && format !== "markdown") return { rows, lines: rows.map(({ line }) => line), ...failed };
  const text = format === "csv" ? bomCsv(rows) : bomMarkdown(rows, `${state.projectName} — bill of materials`);
  return { rows, ...(await deliver(context.host, utf8(text), `text/${format}`, path)), ...failed };
}

export const FILE_HANDLERS = {
  "assembly.exportSidecar": exportSidecar,
  "assembly.importSidecar": assemblyEdit(async (params, context) => {
    // Read before the evaluation is awaited, so input that cannot be read fails without that wait.
    const sidecar = readSidecar(await givenSidecar(context, params));
    await context.committedEvaluation();
    return applySidecarImport(sidecar);
  }),
  "bom.get": getBom,
} satisfies Record<string, ApiHandler>;
