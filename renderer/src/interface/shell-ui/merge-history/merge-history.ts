/*
 * Replaces the whole History by the steps that planMerge prepared and carries everything that
 * refers to the old bodies over to the new ones. The slow part, planning with the kernel, comes
 * first and changes nothing here; then the conditions are tested again, and the changes follow in
 * one synchronous run. Items move before the commit and visibility after it. Each refusal is
 * thrown as a MergeRefusal before the first change.
 */
import { buildAssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { bodyItemKey, meshItemKey, sketchItemKey } from "#foundation/model/items/item-keys.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { isToolRunning } from "#store/commands/command-availability.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import type { StoreSliceContext } from "#store/document/store-slice.ts";
import { leaseBlocksEdits, leaseBusyMessage } from "#store/edit-lease.ts";
import { itemsStore } from "#store/items-store.ts";

import { followAssembly, type AssemblyMove } from "./follow-assembly.ts";
import { followRecord } from "./follow-data.ts";
import { keepSketchesHidden, moveItems, moveVisibility } from "./follow-items.ts";
import { MergeRefusal } from "./merge-refusal.ts";
import type { MergeOptions } from "./merged-history.ts";
import { planMerge } from "./plan-merge.ts";
import { withParameterValues } from "./study-values.ts";

export interface HistoryMerge {
  /** The step that holds the bodies; null when there were none. */
  readonly mergedFeatureId: string | null;
  /** From the old ids of the bodies to the new ones. */
  readonly bodyMap: Readonly<Record<string, string>>;
  /**
   * Kept sketches keep their ids, so they need no map.
   */
  readonly keptSketchIds: readonly string[];
  /**
   * Length of the old History, kept sketches included: a sketch, two extrudes and an appearance
   * give 4 even if the sketch stays.
   */
  readonly removedSteps: number;
  readonly keptVariables: number;
}

/** Folds the History into one step that holds the bodies as they are; one step of undo. */
export async function mergeHistory(context: StoreSliceContext, options: MergeOptions): Promise<HistoryMerge> {
  // The argument is evaluated first, so a refusal in kernelForMerge comes before any planning.
  const plan = await planMerge(context, kernelForMerge(context), options);
  const { features, parameters, evaluation, merged, bodies, importStepId } = plan;
  const before = context.getState();
  // Compared by identity: an edit during the wait puts other arrays in the state, and the plan
  // would overwrite it.
  const isSame = before.features === features && before.parameters === parameters && before.rollbackBefore === null;
  if (!isSame || isToolRunning(before)) throw new MergeRefusal("The document changed meanwhile; try again.");
  // Another writer may have taken the lease during the wait. No await follows, so nothing can come
  // between this test and the commit.
  refuseIfLocked();
  const bodyMap = new Map(bodies.map((body) => [body.old.id, body.merged.id]));
  const otherItems = [
    ...merged.keptSketchIds.map(sketchItemKey),
    ...before.referenceMeshes.map(({ id }) => meshItemKey(id)),
  ];
  moveItems(bodyMap, otherItems, importStepId);
  // Variables that stay can still be read; the others must leave their values behind in the motion
  // studies.
  const lostParameters = options.keepVariables ? [] : parameters;
  const dependents = followDocument(before, evaluation, lostParameters, {
    bodies: new Map(bodies.map((body) => [body.old.id, body])),
    keptSketchIds: merged.keptSketchIds,
    // A new folder is tied to the import step, if there is one, as its bodies come from that step.
    makeFolder: (name, bodyIds) =>
      itemsStore.getState().createFolder({
        name,
        keys: bodyIds.map(bodyItemKey),
        ...(importStepId !== null && { featureId: importStepId }),
      }),
  });
  // Hands over the result that the plan already has for these very features, before they are
  // committed.
  context.seedEvaluation(merged.features, plan.result);
  context.commitDocument({ features: merged.features, parameters: merged.parameters, dependents, selection: [] });
  // Takes the state from before the commit, which still tells by the old ids what was hidden.
  moveVisibility(before, bodyMap);
  keepSketchesHidden(before, merged.keptSketchIds);
  return {
    mergedFeatureId: importStepId,
    bodyMap: Object.fromEntries(bodyMap),
    keptSketchIds: merged.keptSketchIds,
    removedSteps: features.length,
    keptVariables: merged.parameters.length,
  };
}

/** Refuses where the History can't be merged now. */
function kernelForMerge({ getState, kernel }: StoreSliceContext): KernelClient {
  // The order decides which message the user sees when several reasons hold at once.
  refuseIfLocked();
  if (isToolRunning(getState())) throw new MergeRefusal("Finish or cancel the running tool first.");
  if (getState().rollbackBefore !== null) {
    throw new MergeRefusal("Move the History rollback bar to the end first: Merge History keeps the whole model.");
  }
  const client = kernel();
  if (!client) throw new MergeRefusal("The CAD kernel is not available.");
  return client;
}

/** Checks, joints, motion studies and exploded views go on with the merged bodies. */
function followDocument(
  { features, checks, assemblyDocument }: DocumentState,
  evaluation: EvaluationResult,
  lostParameters: readonly Parameter[],
  move: Omit<AssemblyMove, "scene">,
) {
  // Built from the old features and evaluation, since the assembly still names the old bodies
  // here.
  const scene = buildAssemblyScene(assemblyDocument.assembly, features, evaluation, itemsStore.getState());
  const motionStudies = withParameterValues(assemblyDocument.motionStudies, lostParameters);
  return {
    checks: checks.map((check) => ({ ...check, params: followRecord(check.params, move.bodies) })),
    assemblyDocument: followAssembly({ ...assemblyDocument, motionStudies }, { ...move, scene }),
  };
}

/** The store would drop the change without a word to its caller. */
function refuseIfLocked(): void {
  // Tested before planning, to spare the kernel the work, and again just before the changes.
  if (leaseBlocksEdits()) throw new MergeRefusal(leaseBusyMessage());
}
