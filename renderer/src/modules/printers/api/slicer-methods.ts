/*
 * Implements the agent API's methods for listing OrcaSlicer presets, slicing bodies and handing a
 * slice to Bambu Connect. Each handler first gets its access through orcaSlicingFor, then turns an
 * answer that is not ok into an ApiError. The id that slicing returns is what sending needs, so a
 * slice comes before a send.
 */
import { formatPrintTime } from "#foundation/basics/text/print-time.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { isMeshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { failedSteps } from "#interface/agent-api/exports/failed-steps.ts";
import { requireBody } from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { OrcaPresetInfo } from "#interface/host/slicer-bridge.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import { BAMBU_CONNECT_CHECKLIST } from "../bambu-checklist.ts";
import { bodiesAs3mf } from "../hand-off.ts";
import { presetMismatches, sliceSummaryLine } from "../slice-texts.ts";

import { orcaSlicingFor, requireOrcaSlicer } from "./require-orca.ts";
import { PRESETS_SPEC, SEND_SPEC, SLICE_SPEC } from "./slicer-specs.ts";

/**
 * The end of the log is kept, in characters; a shorter log is sent whole.
 */
const SENT_LOG = 1500;

async function handleSlicerPresets(context: ApiHandlerContext, params: ApiParams) {
  const access = await orcaSlicingFor(context, params);
  await requireOrcaSlicer(access);
  // Null asks for the printers, a name for the processes and filaments made for that printer.
  const answer = await access.presets(isString(params.printer) ? params.printer : null);
  if (!answer.ok) throw new ApiError("invalidParams", answer.error);
  // An empty text is part of every name, so without `match` nothing is filtered out. Case doesn't
  // matter: "pla" finds "Generic PLA".
  const match = isString(params.match) ? params.match.toLowerCase() : "";
  const matching = (presets: readonly OrcaPresetInfo[]) =>
    presets.filter(({ name }) => name.toLowerCase().includes(match));
  if ("printers" in answer) return { printers: matching(answer.printers) };
  const { printer, printerSystem, processes, filaments } = answer;
  return { printer, printerSystem, processes: matching(processes), filaments: matching(filaments) };
}

/** Never reference meshes. */
function bodiesToSlice(evaluation: EvaluationResult, params: ApiParams): readonly ResultBody[] {
  // Null means that no list was given and all bodies are meant. An empty list is different: it
  // selects nothing and ends in the error below.
  const asked = Array.isArray(params.bodyIds) ? params.bodyIds.filter(isString) : null;
  // An unknown id is reported rather than quietly left out. Ids of reference meshes skip this
  // check and are filtered out next.
  for (const id of asked ?? []) if (!isMeshBodyId(id)) requireBody({ evaluation }, id);
  const bodies = evaluation.bodies.filter(({ id }) => !isMeshBodyId(id) && (asked?.includes(id) ?? true));
  if (bodies.length > 0) return bodies;
  throw new ApiError("invalidParams", "There are no bodies to slice", {
    hint: "Create a body first (e.g. a sketch and an extrude).",
  });
}

async function handleSlicerSlice(context: ApiHandlerContext, params: ApiParams) {
  // Access and installation are checked before the model is read, so a call that can't succeed
  // fails early.
  const access = await orcaSlicingFor(context, params);
  await requireOrcaSlicer(access);
  const evaluation = await context.readEvaluation(params);
  const bodies = bodiesToSlice(evaluation, params);
  // Accepts one name or a list, and `filaments` wins over `filament`. "PLA" becomes ["PLA"], and a
  // missing value becomes an empty list.
  const filaments = [params.filaments ?? params.filament].flat().filter(isString);
  const [filament] = filaments;
  if (filament === undefined) {
    throw new ApiError("invalidParams", "Give a filament preset (filament or filaments)", {
      hint: "slicer.presets {printer} lists the filaments made for the printer.",
    });
  }
  // Both are required by the method's spec. String() would turn a missing one into the text
  // "undefined".
  const presets = { printer: String(params.printer), process: String(params.process) };
  // The features are those active for the call's parameters, which must fit the evaluation read
  // from the same parameters.
  const project = { ...context.state(), features: context.activeFeatures(params) };
  const answer = await access.slice(bodiesAs3mf(bodies, project), project.projectName, { ...presets, filaments });
  if (!answer.ok) {
    throw new ApiError("internal", answer.error, {
      hint: "Check the preset names with slicer.presets; the process and filament must be made for the printer.",
      ...(answer.log ? { details: { log: answer.log.slice(-SENT_LOG) } } : {}),
    });
  }
  const { sliceId, slicedName, summary, ms, slicedPath } = answer;
  // The print time can be null, and then the formatted time is null too. Mismatches are judged
  // against the first filament only, while all of them go to the slicer.
  const { printSeconds, filamentGrams, filamentType } = summary;
  return {
    sliceId,
    slicedName,
    line: sliceSummaryLine(summary),
    printSeconds,
    printTime: printSeconds === null ? null : formatPrintTime(printSeconds),
    filamentGrams,
    filamentType,
    summary,
    mismatches: presetMismatches(summary, { ...presets, filament }),
    ms,
    ...(slicedPath !== undefined && { slicedPath }),
    ...failedSteps(evaluation),
  };
}

/**
 * Needs the sliceId of an earlier slice, and doesn't ask for the installation status.
 */
async function handlePrinterSend(context: ApiHandlerContext, params: ApiParams) {
  if (params.target !== "bambuConnect") throw new ApiError("invalidParams", "target: bambuConnect");
  const access = await orcaSlicingFor(context, params);
  const answer = await access.bambuConnect(String(params.sliceId));
  if (!answer.ok) throw new ApiError("invalidParams", answer.error);
  // A host with its own slicing is headless: it returns the link unopened, so `opened` is false.
  // The checklist is copied, so a caller can't change the shared one.
  return { opened: !context.host.slicing, url: answer.url, checklist: [...BAMBU_CONNECT_CHECKLIST] };
}

export const SLICER_METHODS: Readonly<Record<string, ApiMethod>> = {
  "slicer.presets": { spec: PRESETS_SPEC, handler: handleSlicerPresets },
  "slicer.slice": { spec: SLICE_SPEC, handler: handleSlicerSlice },
  "printer.send": { spec: SEND_SPEC, handler: handlePrinterSend },
};
