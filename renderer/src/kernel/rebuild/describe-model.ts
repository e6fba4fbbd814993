/*
 * Assembles the answer for a rebuilt model: the bodies with their meshes, the sketches, datums and
 * placements, and the errors and warnings by step. The rebuild's findings are copied first; the
 * pass over the bodies then meshes each one, judges whether it is a valid solid and writes what it
 * finds into those copies. Only after that are the messages reworded and the moved references
 * filtered, since both depend on the complete errors. A fatal library error ends the whole
 * description, while other failures cost just the body concerned.
 */
import { quotedNames } from "#foundation/basics/text/quoted-names.ts";
import { isBooleanResult } from "#foundation/model/document/feature-kinds.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult, EvaluationStats } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { withoutStandIns } from "#foundation/model/references/follow-references.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { describeKernelError, isFatalKernelError, isKernelBug } from "#kernel/library/describe-error.ts";
import type { KernelProgress } from "#kernel/library/kernel-status.ts";
import type { Oc } from "#kernel/library/oc.ts";
import { kernelBugs } from "#kernel/library/report-kernel-bug.ts";
import type { StepWatch } from "#kernel/library/step-watch.ts";
import type { ShapeMeasures } from "#kernel/measures/shape-measures.ts";
import type { BodyResults } from "#kernel/meshes/body-results.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { EvaluationQuality } from "#kernel/protocol/messages.ts";
import { rewordErrors } from "#kernel/references/missing-reference-words.ts";

import type { CheckpointCache } from "./checkpoint-cache.ts";
import { addWarning } from "./checkpoint.ts";
import { crashInStep } from "./crash-in-step.ts";
import { featureDigest } from "./prefix-hashes.ts";
import type { RebuildResult } from "./rebuild-history.ts";
import { withPresentTexts } from "./step-names.ts";

export interface DescribingServices {
  readonly oc: Oc;
  readonly cache: CheckpointCache;
  readonly measures: ShapeMeasures;
  readonly results: BodyResults;
  readonly watch: StepWatch;
}

export interface DescribingOptions {
  readonly quality: EvaluationQuality;
  /** Steps that count as failed when a body of theirs is no valid solid. */
  readonly commitCheck: readonly string[];
  readonly onProgress: ((progress: KernelProgress) => void) | undefined;
}

export type ModelDescription = Omit<EvaluationResult, "stats"> & {
  readonly stats: Pick<Required<EvaluationStats>, "triangles" | "reusedBodies" | "tessellatedBodies">;
};

const PROGRESS_INTERVAL_MS = 500;

/**
 * Turns a rebuilt model into what the window gets. Errors and warnings found on the way belong to this answer alone: the
 * checkpoints know only those of the steps themselves.
 */
export function describeModel(
  features: readonly FeatureRecord[],
  rebuild: RebuildResult,
  options: DescribingOptions,
  services: DescribingServices,
): ModelDescription {
  const { state } = rebuild;
  const errors = new Map(rebuild.errors);
  const warnings = new Map(rebuild.warnings);
  // Has to come before the lines below: it adds to both maps, and they read them.
  const { bodies, reusedBodies } = describeBodies(features, rebuild, options, services, { errors, warnings });
  const edited = editedSketches(features, state.sketchFeatures);
  // Includes steps whose only error was found while describing the bodies.
  const absent = new Set(features.filter(({ id, suppressed }) => suppressed || errors.has(id)).map(idOf));
  return {
    bodies,
    sketches: [...state.sketches.values()],
    ...(state.datums.size > 0 && { datums: [...state.datums.values()] }),
    ...(state.placements.size > 0 && { placements: Object.fromEntries(state.placements) }),
    ...(edited.length > 0 && { editedSketches: Object.fromEntries(edited) }),
    errors: rewordErrors(Object.fromEntries(errors), features),
    warnings: Object.fromEntries(warnings),
    ...(rebuild.errorRefs.size > 0 && { errorRefs: Object.fromEntries(rebuild.errorRefs) }),
    ...(rebuild.movedReferences.size > 0 && { movedReferences: withoutStandIns(rebuild.movedReferences, absent) }),
    stats: {
      triangles: bodies.reduce((sum, { mesh }) => sum + mesh.indices.length / 3, 0),
      reusedBodies,
      tessellatedBodies: bodies.length - reusedBodies,
    },
  };
}

/** Adds what is wrong with the bodies to the findings of the steps that made them so. */
function describeBodies(
  features: readonly FeatureRecord[],
  { state, reused, evaluated, creationOrder, hashes }: RebuildResult,
  { quality, commitCheck, onProgress }: DescribingOptions,
  { oc, cache, measures, results, watch }: DescribingServices,
  { errors, warnings }: Pick<RebuildResult, "errors" | "warnings">,
): { readonly bodies: readonly ResultBody[]; readonly reusedBodies: number } {
  const committed = commitLabels(features, commitCheck);
  // Slicing from Infinity gives an empty list, so below final quality no step is suspected here.
  // At final quality with 7 of 10 steps reused, the last three are looked at.
  const changed = features.slice(quality === "final" ? reused : Infinity);
  const suspects = new Set(changed.filter(isBooleanResult).map(idOf));
  // Hashes run parallel to the features, index by index; a step without one gets an empty text.
  const hashOf = new Map(features.map(({ id }, index) => [id, hashes[index] ?? ""]));

  const bodies: ResultBody[] = [];
  /** Names of bodies, by the steps that made them so. */
  const invalid = new Map<string, readonly string[]>();
  // An invalid body fails a step under the commit check, with a wording that depends on whether
  // the shape touches itself. For other steps the names are collected for a warning.
  const blame = (step: string, { name, shape }: BodyRecord): void => {
    const label = committed.get(step);
    if (label === undefined) invalid.set(step, [...(invalid.get(step) ?? []), name]);
    else errors.set(step, `${label} ${measures.touchesItself(shape) ? REFUSED_TOUCH : REFUSED_RESULT}`);
  };
  let reusedBodies = 0;
  const reportProgress = progressReporter(evaluated, onProgress);
  reportProgress();
  // This order also lists bodies that are gone from the state; those are skipped.
  for (const id of creationOrder) {
    const body = state.bodies.get(id);
    if (!body) continue;
    reportProgress();
    // The last step to change the body answers for its validity, or the creating step if none
    // changed it.
    const step = body.changedBy ?? body.createdBy;
    const hash = hashOf.get(step) ?? "";
    watch.beginShowing([hash, hashOf.get(body.createdBy) ?? ""]);
    try {
      // A step that already has an error is not checked again, so a second bad body of the same
      // step costs no further check.
      const isSuspect = !errors.has(step) && (committed.has(step) || suspects.has(step));
      // Before the meshing, which is content with a lighter check and takes over the verdict of this one.
      const verdict = isSuspect ? measures.isSolidValid(body.shape) : undefined;
      const isKept = cache.holds(body.shape);
      const { body: result, reused: isKnown } = results.resultOf(body, quality, state.bodies, isKept);
      // Only undefined falls back to the result's own flag; a verdict of false stands.
      const valid = verdict ?? result.valid;
      // Keeps an earlier error of the step from being overwritten or joined by a warning.
      if (!valid && !errors.has(step)) blame(step, body);
      bodies.push({ ...result, valid });
      if (isKnown) reusedBodies += 1;
    } catch (error) {
      // Tested first, because a fatal error must leave the loop; the thrown failure carries the
      // hash of the step that last changed the body.
      if (isFatalKernelError(oc, error)) throw crashInStep(oc, error, hash, watch.advice);
      if (isKernelBug(error)) kernelBugs.report(error);
      // The body is left out of the answer, and the loop goes on with the next one.
      errors.set(body.createdBy, `Tessellation failed: ${describeKernelError(oc, error)}`);
    }
  }
  watch.end();
  // Done after the loop, so that a step with several invalid bodies gets one sentence naming them
  // all.
  for (const [step, names] of invalid) addWarning(warnings, step, invalidSolids(names));
  return { bodies, reusedBodies };
}

const REFUSED_TOUCH =
  "failed: parts of the result would only touch in a line, so it is no solid; nothing was changed. Let them overlap, or move them apart";
const REFUSED_RESULT =
  "failed: the result is not a valid solid (self-intersecting, non-manifold, open or inside out); nothing was changed. Try other values or references";

/** One sentence for all: a file may hold hundreds of open surfaces. */
function invalidSolids(names: readonly string[]): string {
  const [areNot, they] = names.length === 1 ? ["is not a valid solid", "it"] : ["are not valid solids", "they"];
  return `${quotedNames(names)} ${areNot} after this step (self-intersecting, open, non-manifold or inside out); ${they} may not export or print correctly`;
}

const idOf = ({ id }: FeatureRecord): string => id;

const BOOLEAN_LABELS: ReadonlyMap<unknown, string> = new Map([
  ["union", "Union"],
  ["subtract", "Subtract"],
  ["intersect", "Intersect"],
]);

/** What the checked steps are called in a refusal; steps that only add bodies are not refused. */
function commitLabels(features: readonly FeatureRecord[], checked: readonly string[]): ReadonlyMap<string, string> {
  // The filter drops suppressed steps as well as those that are no boolean result, so invalid
  // bodies of theirs lead to a warning instead of an error.
  const steps = features.filter((step) => checked.includes(step.id) && !step.suppressed && isBooleanResult(step));
  return new Map(
    steps.map(({ id, kind, operation }) => {
      // A boolean step is called by its operation, such as "Subtract". With an operation not in
      // the table it falls back to its capitalised kind, "Boolean".
      const label = kind === "boolean" ? BOOLEAN_LABELS.get(operation) : undefined;
      return [id, label ?? kind.charAt(0).toUpperCase() + kind.slice(1)];
    }),
  );
}

/** The sketches that later steps moved. */
const editedSketches = (
  features: readonly FeatureRecord[],
  current: ReadonlyMap<string, SketchFeature>,
): readonly (readonly [string, SketchFeature])[] =>
  features.flatMap((feature) => {
    const sketch = current.get(feature.id);
    // Digests are compared instead of objects, so a sketch counts as edited only if its digest
    // differs from that of the recorded feature.
    return sketch && isSketchFeature(feature) && featureDigest(sketch) !== featureDigest(feature)
      ? [[feature.id, withPresentTexts(sketch, feature)]]
      : [];
  });

/** Reports at once, and from then on only after a while. */
function progressReporter(total: number, onProgress: DescribingOptions["onProgress"]): () => void {
  // Lets the first call through whatever the clock says.
  let reportedAt = -Infinity;
  return () => {
    // After a report at 0 ms, a call at 400 ms is dropped and one at 501 ms goes out. Dropped
    // calls are not made up for later.
    if (!onProgress || performance.now() - reportedAt <= PROGRESS_INTERVAL_MS) return;
    reportedAt = performance.now();
    // The steps are all done by this phase, so done equals total throughout and does not count
    // bodies.
    onProgress({ phase: "tessellate", done: total, total, featureId: null, featureName: null });
  };
}
