/*
 * Turns a chosen face or a ranked orientation into a transform step at the end of the document's
 * work on a body. Both routes, the picked face and the applied candidate, pass through
 * onceUpToDate, which waits for a settled evaluation, and then through addPlacement, which adds
 * the step and starts the overlap check without waiting for it. The ranking lives in the orient
 * field of printStore: startAutoOrient fills it, previewOrientation and applyOrientation read it,
 * closeOrient empties it. Texts returned in place of a body or values are messages for the user.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { TurnAndShift } from "#foundation/geometry/placement.ts";
import type { TransformFeature } from "#foundation/model/feature-kinds/modeling/transform.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import { rememberProject } from "#store/document/remember-project.ts";
import { notify } from "#store/notices.ts";
import { TOOL_IS_ACTIVE } from "#store/tools/active-tool.ts";

import {
  ORIENT_FOR_PRINT,
  orientationInput,
  PLACE_ON_PLATE,
  placementBody,
  placeOnPlateValues,
  transformStep,
} from "../orientation/placement-steps.ts";
import { OFFERED_CANDIDATES } from "../orientation/rank-orientations.ts";
import { isIdentityTransformValues, placeFaceDown } from "../orientation/turn-down.ts";
import { printabilityClient } from "../worker/client.ts";

import { postponeAnalysis, resumeAnalysis } from "./analysis-runs.ts";
import { placedOverlaps } from "./placed-overlaps.ts";
import { setPrintMode } from "./print-mode.ts";
import { printStore, type OrientState } from "./print-store.ts";

/**
 * Values that move nothing add no step, so the history gets no empty transform; the user reads
 * whenInPlace instead.
 */
function addPlacement(bodyId: string, values: TurnAndShift, name: string, whenInPlace: string): void {
  if (isIdentityTransformValues(values)) return notify(whenInPlace);
  const document = documentStore.getState();
  const id = document.allocateFeatureId("transform");
  const step = transformStep(bodyId, values, id, nextFeatureName(name, document.features));
  document.addFeature(step, [{ kind: "body", bodyId }]);
  void warnOfOverlaps(step);
}

/** Unless the step is undone or changed meanwhile. */
async function warnOfOverlaps(step: TransformFeature): Promise<void> {
  // The state is read only after this wait, because the evaluation from before it doesn't contain
  // the moved body yet.
  await documentStore.getState().whenSettled();
  const { evaluation, features, rollbackBefore } = documentStore.getState();
  const { kernel } = printStore.getState();
  // The search is by identity, so a step that was edited into a new record counts as gone, just
  // like one that was undone.
  if (!kernel || !features.includes(step)) return;
  const steps = activeFeatures(features, rollbackBefore);
  const overlaps = await placedOverlaps(step.bodyId, evaluation, { kernel, features: steps });
  // The kernel takes its time, so the step is looked up once more before anything is said about
  // it.
  if (overlaps !== null && documentStore.getState().features.includes(step)) notify(overlaps, "warning");
}

/** Null ends the wait for a face. */
export const setPlacePicking = (placePicking: string | null): void => printStore.setState({ placePicking });

/** After an edit, the body that is seen isn't yet the one that will lie on the plate. */
function onceUpToDate(place: () => void): void {
  // Runs place at once when nothing is pending. Otherwise it waits and then starts over from the
  // top, since a tool may have been opened or another edit begun in the meantime; if the project
  // is no longer open by then, the request is dropped.
  const { activeTool, evaluationPending } = documentStore.getState();
  if (activeTool) return notify(TOOL_IS_ACTIVE, "warning");
  if (!evaluationPending) return place();
  const isStillOpen = rememberProject();
  void documentStore
    .getState()
    .whenSettled()
    .then(() => isStillOpen() && onceUpToDate(place));
}

/**
 * A face that can't be used leaves the picking on, so that another can be clicked; it ends only
 * once there are values to apply.
 */
export function placeOnPlate(bodyId: string, faceKey: string): void {
  onceUpToDate(() => {
    const values = placeOnPlateValues(documentStore.getState().evaluation, bodyId, faceKey);
    if (typeof values === "string") return notify(values, "warning");
    setPlacePicking(null);
    addPlacement(bodyId, values, PLACE_ON_PLATE, "The body already lies on that face.");
  });
}

/**
 * The analysis is postponed before the print mode is switched on, as switching it on schedules
 * one.
 */
export async function startAutoOrient(bodyId: string): Promise<void> {
  const { evaluation, features } = documentStore.getState();
  const body = placementBody(evaluation, bodyId);
  if (typeof body === "string") return notify(body, "warning");
  postponeAnalysis();
  // This very object marks the run: a later ranking, a close or the end of the mode puts something
  // else into the store, and the comparison below then drops the late answer.
  const running: OrientState = { bodyId, status: "running" };
  printStore.setState({ orient: running });
  // Its analysis waits for the ranking too.
  setPrintMode(true);
  const orient = await printabilityClient("panel")
    .orient(orientationInput(body, features), printStore.getState().settings.overhangAngleDeg)
    .then(
      (all): OrientState => ({ bodyId, status: "done", candidates: all.slice(0, OFFERED_CANDIDATES), preview: 0 }),
      (error: unknown): OrientState => ({ bodyId, status: "error", error: errorText(error) }),
    );
  // Whoever cancels a ranking has replaced its record.
  if (printStore.getState().orient === running) printStore.setState({ orient });
  // Runs after a failure too, because the rejection was already turned into an error state above.
  resumeAnalysis();
}

/**
 * Null shows no ghost. Without a finished ranking there is nothing to preview and the call does
 * nothing.
 */
export function previewOrientation(preview: number | null): void {
  const { orient } = printStore.getState();
  if (orient?.status === "done") printStore.setState({ orient: { ...orient, preview } });
}

/**
 * An index without a candidate does nothing. An active tool is reported before the card closes, so
 * the ranking isn't lost to it.
 */
export function applyOrientation(index: number): void {
  const { orient } = printStore.getState();
  const candidate = orient?.status === "done" ? orient.candidates[index] : undefined;
  if (!orient || !candidate) return;
  if (documentStore.getState().activeTool) return notify(TOOL_IS_ACTIVE, "warning");
  // Comes before the step is added: the step changes the body's mesh, and a ranking still in the
  // store would be started again for it. The candidate was taken out above.
  closeOrient();
  onceUpToDate(() => {
    // The body is looked up again, since waiting may have brought a new evaluation; only the
    // candidate's direction is kept from the ranking.
    const body = placementBody(documentStore.getState().evaluation, orient.bodyId);
    if (typeof body === "string") return notify(body, "warning");
    const values = placeFaceDown(body, candidate.down);
    addPlacement(body.id, values, ORIENT_FOR_PRINT, "The body is already in this orientation.");
  });
}

/**
 * Only a running ranking has work to cancel in the worker; a finished or failed one just leaves
 * the store.
 */
export function closeOrient(): void {
  if (printStore.getState().orient?.status === "running") printabilityClient("panel").cancel();
  printStore.setState({ orient: null });
}
