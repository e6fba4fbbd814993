import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { findBody, findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";

import { stepDependencies } from "../history/step-dependencies.ts";

import { findMissingReferences, type MissingReference } from "./missing-references.ts";
import { referenceRepairStore } from "./repair-store.ts";
import { setAtPath, validateReplacementPick } from "./replacement-pick.ts";

const TOOL_RUNS = "Finish the running tool first.";

/** Answers why it didn't start, or null. */
export function startReferenceRepair(featureId: string): string | null {
  const state = documentStore.getState();
  const { activeTool, features, evaluation } = state;
  if (activeTool) return TOOL_RUNS;
  const step = features.find(({ id }) => id === featureId);
  if (!step) return "That step no longer exists.";
  const all = missingOf(featureId);
  const [missing] = all;
  if (!missing) {
    const cause = stepDependencies(step, features).find(({ id }) => id in evaluation.errors);
    if (cause) return `Fix "${cause.name}" first: "${step.name}" is built on it.`;
    return featureId in evaluation.errors
      ? "No missing reference found; the step fails for another reason (see its message)."
      : "Every reference of this step resolves.";
  }
  state.clearSelection();
  referenceRepairStore.getState().start({ featureId, featureName: step.name, missing, total: all.length });
  showSketchOf(missing);
  return null;
}

/** The sketch that a step uses is hidden unless it is selected, and the replacement is most likely in there. */
function showSketchOf({ sketchId = "" }: MissingReference): void {
  const state = documentStore.getState();
  if (findSketch(state.evaluation, sketchId)) state.select({ kind: "sketchProfile", featureId: sketchId });
}

/** Writes the pick into the step, and goes on to what is still missing. Answers whether it was written. */
export async function applyReferenceRepair(item: SelectionItem): Promise<boolean> {
  const { session, setProblem } = referenceRepairStore.getState();
  if (!session) return false;
  const { featureId, missing } = session;
  // The step may have been edited since: a path that it no longer has must not be written.
  if (!missingOf(featureId).some(({ path }) => path.join() === missing.path.join())) {
    goOn(featureId);
    return false;
  }
  const state = documentStore.getState();
  const pick = validateReplacementPick(missing, item, state);
  if (!pick.ok) {
    setProblem(pick.reason);
    return false;
  }
  const later = laterMakerOf(item, featureId);
  if (later) {
    setProblem(`"${later.name}" comes after this step in the History: drag it before this one first.`);
    return false;
  }
  const features = state.features.map((step) =>
    step.id === featureId ? setAtPath(step, missing.path, pick.value) : step,
  );
  if (!state.commitDocumentChange(features, { keepRollback: true, selection: [] })) {
    setProblem(TOOL_RUNS);
    return false;
  }
  await state.whenSettled();
  return true;
}

/** The step that makes what was picked, should the one under repair come before it. */
function laterMakerOf(item: SelectionItem, featureId: string): FeatureRecord | undefined {
  const { features, evaluation } = documentStore.getState();
  const bodyId = "bodyId" in item ? item.bodyId : null;
  const makerId = "featureId" in item ? item.featureId : bodyId && findBody(evaluation, bodyId)?.createdBy;
  return features.slice(features.findIndex(({ id }) => id === featureId) + 1).find(({ id }) => id === makerId);
}

/**
 * A step that works misses nothing, although the model may lack what it names: a fillet uses up its own edges. Only a
 * sketch also works without the sources of its projected curves.
 */
function missingOf(featureId: string): readonly MissingReference[] {
  const { features, evaluation } = documentStore.getState();
  const step = features.find(({ id }) => id === featureId);
  const missing = step ? findMissingReferences(step, evaluation, features) : [];
  if (featureId in evaluation.errors) return missing;
  const projections = findSketch(evaluation, featureId)?.projections ?? [];
  return missing.filter(
    ({ path: [field, index] }) => field === "projections" && projections[Number(index)]?.status === "frozen",
  );
}

function goOn(featureId: string): void {
  const { session, start, end } = referenceRepairStore.getState();
  if (session?.featureId !== featureId) return;
  const [missing] = missingOf(featureId);
  if (!missing) return end();
  start({ ...session, missing });
  showSketchOf(missing);
}

// A pick may replace what was missing, and an undo may bring it back.
documentStore.subscribe(({ evaluation }, before) => {
  const { session } = referenceRepairStore.getState();
  if (session && evaluation !== before.evaluation) goOn(session.featureId);
});
