/*
 * Answers the print calls of the agent API, along with the mesh statistics for an export. The
 * reading calls pick bodies from the evaluation, hand them to the printability client and turn the
 * answer into a payload. The two placing calls add a transform step to the features through a
 * staged write, then check the new evaluation for overlaps. Settings that a call leaves out come
 * from the print store.
 */
import { vecLength } from "#foundation/basics/math/vec3.ts";
import { isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import { isMeshResolution } from "#foundation/formats/mesh-files/mesh-resolution.ts";
import { estimateStlSize } from "#foundation/formats/stl/stl-size.ts";
import { stlBytes } from "#foundation/formats/stl/write-stl.ts";
import type { TurnAndShift } from "#foundation/geometry/placement.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import { isMeshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { exportMeshes } from "#interface/agent-api/exports/export-meshes.ts";
import { failedSteps } from "#interface/agent-api/exports/failed-steps.ts";
import { featureParams } from "#interface/agent-api/references/descriptions.ts";
import { requireBody, resolveOneFace } from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { StagedWrite, StageWrite, WriteOutcome } from "#interface/agent-api/session/staged-write.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import { itemsStore } from "#store/items-store.ts";

import {
  ORIENT_FOR_PRINT,
  orientationInput,
  PLACE_ON_PLATE,
  placeOnPlateValues,
  transformStep,
} from "../orientation/placement-steps.ts";
import { OFFERED_CANDIDATES, type OrientationCandidate } from "../orientation/rank-orientations.ts";
import { placeFaceDown } from "../orientation/turn-down.ts";
import { printMaterialById } from "../settings/print-materials.ts";
import { isPrintProcess, printProcesses } from "../settings/print-processes.ts";
import {
  defaultPrintSettings,
  parsePrintSettings,
  withProcessThresholds,
  type PrintSettings,
} from "../settings/print-settings.ts";
import { placedOverlaps } from "../store/placed-overlaps.ts";
import { printStore } from "../store/print-store.ts";
import { wantsClearance, withClearance } from "../store/with-clearance.ts";
import { printabilityClient } from "../worker/client.ts";

import { candidateToApi, processPayload, reportPayload } from "./print-payloads.ts";
import {
  ANALYZE_SPEC,
  MESH_STATS_SPEC,
  ORIENT_SPEC,
  ORIENTATIONS_SPEC,
  PLACE_ON_PLATE_SPEC,
  PROCESSES_SPEC,
} from "./print-specs.ts";

/**
 * The handlers are function declarations further down, which are hoisted, so the table can name
 * them here.
 */
export const PRINT_METHODS: Readonly<Record<string, ApiMethod>> = {
  "print.analyze": { spec: ANALYZE_SPEC, handler: analyze },
  "print.processes": { spec: PROCESSES_SPEC, handler: () => printProcesses.map(processPayload) },
  "print.orientations": { spec: ORIENTATIONS_SPEC, handler: orientations },
  "print.placeOnPlate": { spec: PLACE_ON_PLATE_SPEC, handler: placeOnPlate },
  "print.orient": { spec: ORIENT_SPEC, handler: orient },
  "export.meshStats": { spec: MESH_STATS_SPEC, handler: meshStats },
};

/** What the call names wins over the thresholds of its process, and those over the user's settings. */
function resolvePrintSettings(params: ApiParams): PrintSettings {
  const given = isRecord(params.settings) ? params.settings : {};
  // The process named directly in the call comes before the one in its settings; a value that is
  // no known process is passed over.
  const process = [params.process, given.process].find(isPrintProcess);
  const { settings } = printStore.getState();
  // A material that isn't known falls back on the density and cost of the default settings.
  const { density, costPerKg } = printMaterialById(given.material) ?? defaultPrintSettings;
  // Later spreads win, so this order is the rule. A call that names a process and its own
  // `minWallMm` keeps that value over the one of the process. A material brings its density and
  // cost only when the call gives no density, and a cost in the call still wins.
  return parsePrintSettings({
    ...(process ? withProcessThresholds(settings, process) : settings),
    ...(isString(given.material) && given.density === undefined && { density, costPerKg }),
    ...given,
  });
}

/** In the order of the model, under the names that the user gave them. */
function requestedBodies(evaluation: EvaluationResult, { bodyIds }: ApiParams): readonly ResultBody[] {
  // Without a list all bodies are meant, while an empty list means none. The set holds the bodies
  // themselves, so an id given twice counts once.
  const asked = Array.isArray(bodyIds) ? new Set(bodyIds.map((id) => requireBody({ evaluation }, String(id)))) : null;
  return withItemNames(
    evaluation.bodies.filter((body) => asked?.has(body) ?? true),
    itemsStore.getState(),
  );
}

async function analyze(context: ApiHandlerContext, params: ApiParams) {
  const evaluation = await context.readEvaluation(params);
  const features = context.activeFeatures(params);
  const bodies = requestedBodies(evaluation, params);
  const settings = resolvePrintSettings(params);
  const { minClearanceMm } = settings;
  const measuresGaps = wantsClearance(settings, bodies);
  // Only the clearance check is handed the kernel, so a call without it doesn't wait for one.
  if (measuresGaps) await context.kernelReady();
  // Not awaited here: the clearance step takes the running analysis as a promise, and the wait
  // comes at the return.
  const analysis = printabilityClient("api").inTurn((client) => client.analyze(bodies, settings));
  const report = measuresGaps
    ? withClearance(analysis, evaluation, { kernel: context.kernel, features, bodies, minClearanceMm })
    : analysis;
  // The steps that failed are reported as well, since the bodies measured may lack what those
  // would have added.
  return { ...reportPayload(await report, printStore.getState().ignored), ...failedSteps(evaluation) };
}

function orientedBody(evaluation: EvaluationResult, params: ApiParams): ResultBody {
  const bodyId = String(params.bodyId);
  // Checked before the lookup, so that a reference mesh gets this message and not one about a
  // missing body.
  if (isMeshBodyId(bodyId)) throw new ApiError("invalidParams", "Reference meshes cannot be oriented");
  return requireBody({ evaluation }, bodyId);
}

function candidatesOf(
  body: ResultBody,
  features: readonly FeatureRecord[],
  { overhangAngleDeg }: ApiParams,
): Promise<readonly OrientationCandidate[]> {
  // An angle that is no finite number gives way to the one in the user's settings.
  const threshold = isFiniteNumber(overhangAngleDeg)
    ? overhangAngleDeg
    : printStore.getState().settings.overhangAngleDeg;
  return printabilityClient("api").inTurn((client) => client.orient(orientationInput(body, features), threshold));
}

async function orientations(context: ApiHandlerContext, params: ApiParams) {
  const body = orientedBody(await context.readEvaluation(params), params);
  const candidates = await candidatesOf(body, context.readFeatures(params), params);
  // The limit only shortens the answer; all candidates are ranked in any case.
  return candidates.slice(0, isFiniteNumber(params.limit) ? params.limit : OFFERED_CANDIDATES).map(candidateToApi);
}

interface PlacementResult {
  readonly featureId: string;
  readonly bodyId: string;
  readonly transform: object;
}

interface Placement {
  readonly bodyId: string;
  readonly values: TurnAndShift;
  /** Unless the call gives one. */
  readonly name: string;
  /**
   * Extra fields for the answer, such as the candidate that was chosen.
   */
  readonly told?: object;
}

/** Unlike the window it adds the step also where that moves nothing. */
function stagePlacement(
  context: ApiHandlerContext,
  params: ApiParams,
  features: readonly FeatureRecord[],
  { bodyId, values, name, told }: Placement,
): StagedWrite<PlacementResult> {
  // The id is needed before the step is built, as the step, the touched list and the result all
  // carry it.
  const featureId = context.allocateFeatureId("transform");
  const step = transformStep(
    bodyId,
    values,
    featureId,
    isString(params.name) ? params.name : nextFeatureName(name, features),
  );
  // The step goes at the end, so it acts on the body as all earlier steps leave it. The given list
  // is copied, not changed.
  return {
    features: [...features, step],
    touched: [featureId],
    selection: [{ kind: "body", bodyId }],
    result: { featureId, bodyId, transform: featureParams(step), ...told },
  };
}

/** Warns of the bodies that the placed one runs into, as the window does. */
async function writePlacement(
  context: ApiHandlerContext,
  method: string,
  stage: StageWrite<PlacementResult>,
): Promise<PlacementResult & WriteOutcome> {
  // The write has to come first: the evaluation read below must already hold the placed body for
  // the overlaps to be those of its new position.
  const outcome = await context.write(method, stage);
  const { featureId, bodyId, warnings } = outcome;
  const { kernel } = context;
  const evaluation = await context.readEvaluation({});
  const overlaps = await placedOverlaps(bodyId, evaluation, { kernel, features: context.activeFeatures({}) });
  // The overlaps are filed under the id of the new step, beside the warnings of other features.
  // They don't undo the placement.
  return overlaps === null ? outcome : { ...outcome, warnings: { ...warnings, [featureId]: overlaps } };
}

function placeOnPlate(context: ApiHandlerContext, params: ApiParams, method: string) {
  return writePlacement(context, method, (features, evaluation) => {
    // The face is looked up in the evaluation that the write hands over, so that the reference and
    // the features staged with it belong together.
    const { bodyId, key } = resolveOneFace(params.face, { evaluation, features }, "face");
    const values = placeOnPlateValues(evaluation, bodyId, key);
    // A string is the reason why the face can't be laid on the plate; it becomes the message of
    // the error, and nothing is staged.
    if (isString(values)) {
      const hint = 'Use a planar face ("%PLANE" selector, or faces.list with surface "plane").';
      throw new ApiError("invalidParams", values, { hint });
    }
    return stagePlacement(context, params, features, { bodyId, values, name: PLACE_ON_PLATE });
  });
}

function orient(context: ApiHandlerContext, params: ApiParams, method: string) {
  return writePlacement(context, method, async (features, evaluation) => {
    const body = orientedBody(evaluation, params);
    const stage = (values: TurnAndShift, told = {}): StagedWrite<PlacementResult> =>
      stagePlacement(context, params, features, { bodyId: body.id, values, name: ORIENT_FOR_PRINT, told });
    // A direction wins over a rank and needs no ranking, so the worker isn't asked.
    if (isVec3(params.down)) {
      // A vector this short has no usable direction to turn down.
      if (vecLength(params.down) < 1e-9) throw new ApiError("invalidParams", "down: must not be the zero vector");
      return stage(placeFaceDown(body, params.down));
    }
    const rank = Number(params.rank);
    const candidates = await candidatesOf(body, features, params);
    // Ranks count from 1, so rank 1 is the first candidate. With 0, a fraction or a number beyond
    // the list nothing is found, and the call fails with the number of candidates there are.
    const candidate = candidates[rank - 1];
    if (!candidate) throw new ApiError("invalidParams", `rank ${rank}: there are ${candidates.length} candidates`);
    // The candidate goes into the answer too, so that the caller sees what was picked without a
    // second call.
    return stage(candidate.transform, { candidate: candidateToApi(candidate) });
  });
}

/**
 * The binary size follows from the number of triangles alone. The ASCII size depends on how the
 * numbers are written, so that file is built in full just to take its length, which costs time and
 * memory on large meshes.
 */
async function meshStats(context: ApiHandlerContext, params: ApiParams) {
  const chosen = requestedBodies(await context.readEvaluation(params), params);
  if (chosen.length === 0) {
    throw new ApiError("invalidParams", "There are no bodies", {
      hint: "Create a body first (e.g. a sketch and an extrude).",
    });
  }
  const meshes = await exportMeshes(context, params, chosen);
  // Three indices make a triangle: a box with 36 indices has 12.
  const bodies = meshes.map(({ id, name, mesh }) => ({ id, name, triangles: mesh.indices.length / 3 }));
  const triangles = bodies.reduce((sum, body) => sum + body.triangles, 0);
  return {
    resolution: isMeshResolution(params.resolution) ? params.resolution : "current",
    bodies,
    triangles,
    stlBinaryBytes: estimateStlSize(triangles, "binary"),
    stlAsciiBytes: stlBytes(meshes, "ascii").length,
  };
}
