import { buildAssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { bodyItemKey, meshItemKey, sketchItemKey, type ItemKey } from "#foundation/model/items/item-keys.ts";
import { foldersAround, withItemNames } from "#foundation/model/items/items-meta.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import { isToolRunning } from "#store/commands/command-availability.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { OTHER_PROJECT, rememberProject } from "#store/document/remember-project.ts";
import type { StoreSliceContext } from "#store/document/store-slice.ts";
import { leaseBlocksEdits, leaseBusyMessage } from "#store/edit-lease.ts";
import { itemsStore } from "#store/items-store.ts";
import { consumedSketchIds, isSketchShown } from "#view/scene/sketch-visibility.ts";

import { evaluateSteps, exportBodies } from "./ask-kernel.ts";
import { followAssembly, type AssemblyMove } from "./follow-assembly.ts";
import { followRecord } from "./follow-data.ts";
import { matchMergedBodies, type MergedBody } from "./match-bodies.ts";
import { MergeRefusal } from "./merge-refusal.ts";
import { buildMergedHistory, mergedImportStep, type MergeOptions } from "./merged-history.ts";
import { repeatableIds } from "./repeatable-ids.ts";
import { withParameterValues } from "./study-values.ts";

export interface HistoryMerge {
  /** The step that holds the bodies; null when there were none. */
  readonly mergedFeatureId: string | null;
  /** From the old ids of the bodies to the new ones. */
  readonly bodyMap: Readonly<Record<string, string>>;
  readonly keptSketchIds: readonly string[];
  readonly removedSteps: number;
  readonly keptVariables: number;
}

/** Folds the History into one step that holds the bodies as they are; one step of undo. */
export async function mergeHistory(context: StoreSliceContext, options: MergeOptions): Promise<HistoryMerge> {
  const { getState } = context;
  const isStillOpen = rememberProject(context);
  /** After each long step, which another project cuts short; the next would keep the kernel from that one. */
  const refuseIfReplaced = (): void => {
    if (!isStillOpen()) throw new MergeRefusal(OTHER_PROJECT);
  };
  refuseIfLocked();
  if (isToolRunning(getState())) throw new MergeRefusal("Finish or cancel the running tool first.");
  if (getState().rollbackBefore !== null) {
    throw new MergeRefusal("Move the History rollback bar to the end first: Merge History keeps the whole model.");
  }
  const kernel = context.kernel();
  if (!kernel) throw new MergeRefusal("The CAD kernel is not available.");

  await getState().whenSettled();
  refuseIfReplaced();
  const { features, parameters } = getState();
  if (features.length === 0) throw new MergeRefusal("The History is empty: there is nothing to merge.");
  // What is shown may belong to older steps, if the evaluation of these ran out of time.
  const evaluation = await evaluateSteps(
    context,
    features,
    (message) => `Fix the failing steps first (${message}).`,
  ).finally(refuseIfReplaced);
  const oldBodies = withItemNames(evaluation.bodies, itemsStore.getState());
  const data = await exportBodies(kernel, features, oldBodies).finally(refuseIfReplaced);

  const beginIds = repeatableIds(features, (kind, taken) => getState().allocateFeatureId(kind, taken));
  const importStep = data === null ? null : mergedImportStep(beginIds()("import"), data);
  const build = (bodies: readonly MergedBody[]) =>
    buildMergedHistory({ features, parameters, evaluation, options, importStep, bodies, allocateId: beginIds() });
  const evaluateMerged = (steps: readonly FeatureRecord[]) =>
    evaluateSteps(context, steps, (message) => `The merged model does not rebuild: ${message}`).finally(
      refuseIfReplaced,
    );

  // How the bodies come back from the file decides what they still lack.
  const draft = build([]);
  const drafted = await evaluateMerged(draft.features);
  const newBodies = drafted.bodies.filter(({ createdBy }) => createdBy === importStep?.id);
  const bodies = matchMergedBodies(oldBodies, newBodies);
  if (bodies.length < oldBodies.length) {
    throw new MergeRefusal("The bodies could not be kept: some did not come back from the file.");
  }
  const merged = build(bodies);
  const isDraft = merged.features.length === draft.features.length;
  const result = isDraft ? drafted : await evaluateMerged(merged.features);

  const before = getState();
  const isSame = before.features === features && before.parameters === parameters && before.rollbackBefore === null;
  if (!isSame || isToolRunning(before)) throw new MergeRefusal("The document changed meanwhile; try again.");
  refuseIfLocked();
  const bodyMap = new Map(bodies.map((body) => [body.old.id, body.merged.id]));
  const otherItems = [
    ...merged.keptSketchIds.map(sketchItemKey),
    ...before.referenceMeshes.map(({ id }) => meshItemKey(id)),
  ];
  moveItems(bodyMap, otherItems);
  const lostParameters = options.keepVariables ? [] : parameters;
  const dependents = followDocument(before, evaluation, lostParameters, {
    bodies: new Map(bodies.map((body) => [body.old.id, body])),
    keptSketchIds: merged.keptSketchIds,
    makeFolder: (name, bodyIds) =>
      itemsStore.getState().createFolder({
        name,
        keys: bodyIds.map(bodyItemKey),
        ...(importStep && { featureId: importStep.id }),
      }),
  });
  context.seedEvaluation(merged.features, result);
  context.commitDocument({ features: merged.features, parameters: merged.parameters, dependents, selection: [] });
  moveVisibility(before, bodyMap);
  keepSketchesHidden(before, merged.keptSketchIds);
  return {
    mergedFeatureId: importStep?.id ?? null,
    bodyMap: Object.fromEntries(bodyMap),
    keptSketchIds: merged.keptSketchIds,
    removedSteps: features.length,
    keptVariables: merged.parameters.length,
  };
}

/** Checks, joints, motion studies and exploded views go on with the merged bodies. */
function followDocument(
  { features, checks, assemblyDocument }: DocumentState,
  evaluation: EvaluationResult,
  lostParameters: readonly Parameter[],
  move: Omit<AssemblyMove, "scene">,
) {
  const scene = buildAssemblyScene(assemblyDocument.assembly, features, evaluation, itemsStore.getState());
  const motionStudies = withParameterValues(assemblyDocument.motionStudies, lostParameters);
  return {
    checks: checks.map((check) => ({ ...check, params: followRecord(check.params, move.bodies) })),
    assemblyDocument: followAssembly({ ...assemblyDocument, motionStudies }, { ...move, scene }),
  };
}

/** The store would drop the change without a word to its caller. */
function refuseIfLocked(): void {
  if (leaseBlocksEdits()) throw new MergeRefusal(leaseBusyMessage());
}

type BodyMap = ReadonlyMap<string, string>;

/** The user's names and folders follow the bodies; the old entries stay for whoever undoes the merge. */
function moveItems(bodyMap: BodyMap, otherItems: readonly ItemKey[]): void {
  const items = itemsStore.getState();
  const { names, folders, parent } = items;
  const newNames = { ...names };
  const newParent = { ...parent };
  for (const [oldId, newId] of bodyMap) {
    const name = names[oldId];
    const folderId = parent[bodyItemKey(oldId)];
    if (name !== undefined) newNames[newId] = name;
    if (folderId !== undefined) newParent[bodyItemKey(newId)] = folderId;
  }
  const needed = new Set<string>();
  for (const key of [...bodyMap.values()].map(bodyItemKey).concat(otherItems)) {
    for (const folderId of foldersAround(key, { parent: newParent })) needed.add(folderId);
  }
  // A folder that came with a step would vanish with it, which it may when nothing is left in it.
  const kept = folders.map((folder) => {
    const { id, name, collapsed } = folder;
    return needed.has(id) ? { id, name, collapsed } : folder;
  });
  items.setItemsMeta({ names: newNames, folders: kept, parent: newParent });
}

function moveVisibility(before: DocumentState, bodyMap: BodyMap): void {
  const moved = (ids: readonly string[]): readonly string[] => ids.flatMap((id) => bodyMap.get(id) ?? []);
  before.hideBodies(moved(before.hiddenBodyIds));
  const isolated = moved(before.isolatedBodyIds ?? []);
  if (isolated.length > 0) before.setIsolatedBodyIds(isolated);
}

/** No step is made of them any more, which would bring them all back into view. */
function keepSketchesHidden(before: DocumentState, keptIds: readonly string[]): void {
  const consumed = consumedSketchIds(before.features, before.evaluation.sketches);
  for (const id of keptIds) {
    if (!isSketchShown(id, consumed, before.sketchVisibility)) before.setSketchVisible(id, false);
  }
}
