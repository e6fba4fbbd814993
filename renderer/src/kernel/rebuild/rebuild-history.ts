/*
 * Turns the list of steps into a model and replays only what no checkpoint covers. Each beginning
 * of the list has a hash; the longest one in the cache is restored, and the steps after it run
 * strictly one by one on the same rebuild state. A step may be answered from the stopped steps or
 * the step memory instead of being evaluated. Ordinary failures become entries in the errors and
 * the replay goes on from the state before the step, whereas a fatal kernel error ends the whole
 * rebuild. Present names are filled in last.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { withPresentReferences } from "#foundation/model/references/follow-references.ts";
import { closeArenaScope, openArenaScope, pinShape } from "#kernel/library/arena.ts";
import { describeKernelError, isFatalKernelError, isKernelBug } from "#kernel/library/describe-error.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { KernelProgress } from "#kernel/library/kernel-status.ts";
import type { Oc } from "#kernel/library/oc.ts";
import { kernelBugs } from "#kernel/library/report-kernel-bug.ts";
import type { StepWatch } from "#kernel/library/step-watch.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { timePhase } from "#kernel/model/phase-times.ts";
import type { ShapeInfos } from "#kernel/topology/shape-info.ts";

import type { CheckpointCache } from "./checkpoint-cache.ts";
import { captureCheckpoint, restoreCheckpoint, type Checkpoint, type RebuildState } from "./checkpoint.ts";
import { crashInStep } from "./crash-in-step.ts";
import { followPaintedFaces } from "./follow-painted-faces.ts";
import { featureDigest, featurePrefixHashes } from "./prefix-hashes.ts";
import type { StepMemory, StepToApply } from "./step-memory.ts";
import { fillInNames, withNameMark } from "./step-names.ts";
import type { StoppedSteps } from "./stopped-steps.ts";

/**
 * The cache, the memory and the stopped steps have to outlive a single rebuild, or there would be
 * nothing to reuse in the next one.
 */
export interface RebuildServices {
  readonly oc: Oc;
  readonly cache: CheckpointCache;
  readonly shapes: ShapeInfos;
  readonly topologyOf: KernelContext["topologyOf"];
  /** Hears of the steps that are about to be applied. */
  readonly prepareFor?: (features: readonly FeatureRecord[]) => void;
  readonly stoppedSteps: StoppedSteps;
  readonly watch: StepWatch;
  readonly memory: StepMemory;
  readonly evaluateFeature: (feature: FeatureRecord, state: EvaluationState) => void | Promise<void>;
}

export interface RebuildOptions {
  /** Whether the state after the last step is worth keeping: that of a preview is not. */
  readonly cacheTail: boolean;
  /**
   * Called before each step, with the number of steps already done: for three steps it hears 0, 1
   * and 2, never 3.
   */
  readonly onProgress?: ((progress: KernelProgress) => void) | undefined;
  /** Absent for mere questions to the model. Steps that ran out of time are tried again more readily in a trial. */
  readonly evaluation?: "document" | "trial";
}

export interface RebuildResult extends RebuildState {
  /** How many steps came from a checkpoint, and how many were applied after them. */
  readonly reused: number;
  /**
   * Counts suppressed, stopped and remembered steps too: of five steps with three reused it is 2.
   */
  readonly evaluated: number;
  readonly hashes: readonly string[];
}

/** Replays the steps after the longest beginning of the list whose result is still there. */
export async function rebuildHistory(
  features: readonly FeatureRecord[],
  { cacheTail, onProgress, evaluation }: RebuildOptions,
  services: RebuildServices,
): Promise<RebuildResult> {
  const { cache, stoppedSteps } = services;
  const hashes = timePhase("hash", () => featurePrefixHashes(features));
  if (evaluation) stoppedSteps.forgetOutdated(features, hashes, { isTrial: evaluation === "trial", cache });
  // Shorter beginnings may be absent from the cache. If only the third of five hashes is there,
  // this gives 3; if none is, findLastIndex gives -1 and all steps are replayed.
  const reused = hashes.findLastIndex((hash) => cache.has(hash)) + 1;
  // The whole beginning counts as used, so that it stays together.
  let checkpoint = hashes.slice(0, reused).reduce<Checkpoint | undefined>((_, hash) => cache.get(hash), undefined);
  // Maps each id to its index in the whole list, by which fillInNames later finds the step again.
  let rebuild = restoreCheckpoint(checkpoint, new Map(features.map(({ id }, index) => [id, index])));

  // Comes before the first step is applied, since what the memory worked out about the order of
  // steps held for the former list.
  services.memory.prune(rebuild.state.featureOrder);
  const rest = features.slice(reused);
  services.prepareFor?.(rest);
  try {
    for (const [done, feature] of rest.entries()) {
      onProgress?.({ phase: "model", done, total: rest.length, featureId: feature.id, featureName: feature.name });
      const [hash = "", before] = [hashes[reused + done], checkpoint];
      // oxlint-disable-next-line no-await-in-loop -- each step builds on the one before
      if (!feature.suppressed) rebuild = await applyUnlessCrashing(feature, hash, rebuild, before, services);
      // Suppressed steps get a checkpoint as well, so that the following step has a state to fall
      // back on.
      checkpoint = timePhase("checkpoint", () => captureCheckpoint(hash, rebuild, before));
      // For a preview with three steps left, the first two are cached and the last is not.
      if (cacheTail || done < rest.length - 1) cache.put(checkpoint);
    }
  } finally {
    services.watch.end();
  }
  // Not reached after a fatal error, which has left the loop by then.
  if (evaluation) stoppedSteps.note(features, hashes, rebuild.errors);
  // Has to follow the last capture: checkpoints keep the marks, so that they still hold after a
  // renaming.
  fillInNames(rebuild, features);
  return { ...rebuild, reused, evaluated: rest.length, hashes };
}

/**
 * Spares a step that was stopped before with the same steps ahead of it, and otherwise runs it
 * under the watch.
 */
async function applyUnlessCrashing(
  feature: FeatureRecord,
  hash: string,
  rebuild: RebuildState,
  before: Checkpoint | undefined,
  services: RebuildServices,
): Promise<RebuildState> {
  const { oc, stoppedSteps, watch } = services;
  // The hash covers all steps up to this one, so an earlier step with another effect gives this
  // one a new chance.
  const earlier = stoppedSteps.get(hash);
  if (earlier !== undefined) {
    rebuild.errors.set(feature.id, earlier);
    return rebuild;
  }
  watch.begin(hash);
  try {
    // The await is needed: a promise returned bare would reject outside this try, and a fatal
    // error would miss the catch.
    return await applyStep(withNameMark(feature), rebuild, before, services);
  } catch (error) {
    throw isFatalKernelError(oc, error) ? crashInStep(oc, error, hash, watch.advice) : error;
  }
}

/** Answers the model after the step; an ordinary failure of the step is one of the findings. */
async function applyStep(
  feature: FeatureRecord,
  rebuild: RebuildState,
  before: Checkpoint | undefined,
  { oc, shapes, topologyOf, memory, evaluateFeature }: RebuildServices,
): Promise<RebuildState> {
  let after = rebuild;
  const scope = openArenaScope();
  const step: StepToApply = {
    id: feature.id,
    key: featureDigest(feature),
    // The digest that the step will have once the document has taken over the moved references. By
    // it the memory knows the step again although its record has changed.
    keyWith: (moved) => featureDigest(withPresentReferences(feature, moved)),
  };
  try {
    rebuild.setCurrent(feature.id);
    await timePhase(`feature:${feature.kind}`, () =>
      memory.apply(step, rebuild, before, () => evaluateFeature(feature, rebuild.state)),
    );
  } catch (error) {
    // Nothing is undone here, as the rebuild is given up; the finally block still releases the
    // scope.
    if (isFatalKernelError(oc, error)) throw error;
    if (isKernelBug(error)) kernelBugs.report(error);
    // Comes before the error is noted, since the undone state replaces the old one and only the
    // warning is carried over.
    after = undoStep(feature, rebuild, before);
    after.errors.set(feature.id, error instanceof FeatureError ? error.message : describeKernelError(oc, error));
    if (error instanceof FeatureError && error.refs) after.errorRefs.set(feature.id, error.refs);
  } finally {
    timePhase("release", () => {
      for (const [id, body] of after.state.bodies) {
        const former = before?.bodies.get(id);
        // A body counts as changed when it holds another shape object than in the checkpoint
        // before; new bodies have no former shape and count too.
        if (body.shape !== former?.shape) {
          body.changedBy = feature.id;
          if (former) followPaintedFaces(topologyOf, former, body);
        }
        // Pinned before the scope closes, so that the shapes of the resulting bodies outlast it.
        pinShape(body.shape);
      }
      shapes.dropPassing();
      closeArenaScope(scope);
    });
  }
  for (const id of after.state.order) after.creationOrder.add(id);
  return after;
}

/** A step that failed half-way changes nothing; only its warnings stay. */
function undoStep(
  { id }: FeatureRecord,
  { state, warnings }: RebuildState,
  before: Checkpoint | undefined,
): RebuildState {
  // The order of the steps belongs to the present list and not to the checkpoint, so it is handed
  // on.
  const undone = restoreCheckpoint(before, state.featureOrder);
  const warning = warnings.get(id);
  if (warning !== undefined) undone.warnings.set(id, warning);
  return undone;
}
