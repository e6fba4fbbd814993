import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { rememberFoundRegions } from "#foundation/model/profiles/region-memory.ts";
import {
  countAsWritten,
  isMadeByAny,
  mapFromEdit,
  withPresentReferences,
} from "#foundation/model/references/follow-references.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import type { Sketch, SketchFeature } from "#foundation/model/sketch/sketch.ts";

import { followSources } from "./follow-sources.ts";

/** The document before an edit, or what stands in for it. */
interface EvaluatedSteps {
  readonly features: readonly FeatureRecord[];
  readonly evaluation: EvaluationResult;
}

/**
 * The edited steps, which know faces, edges and projected curves as they were just before the edit: it alone can then
 * take them out of sight, and not all edits since they were picked. Steps before the edit stay as they are, for they
 * will find what they found.
 */
export const followModel = (edited: readonly FeatureRecord[], before: EvaluatedSteps): readonly FeatureRecord[] =>
  mapFromEdit(edited, before.features, (step) =>
    withPresentReferences(
      isSketchFeature(step) ? withPresentCurves(step, before) : step,
      before.evaluation.movedReferences?.[step.id],
    ),
  );

/** While a value is dragged, the same sketches come again and again, and the kernel knows a step by its record. */
const followed = new WeakMap<Sketch, SketchFeature>();

function withPresentCurves(step: SketchFeature, { features, evaluation }: EvaluatedSteps): SketchFeature {
  const moved = findSketch(evaluation, step.id)?.projectedEntities;
  if (!moved || !step.projections) return step;
  const former = features.find(({ id }) => id === step.id);
  const isSameDrawing = sameContent([step.plane, step.projections], [former?.["plane"], former?.["projections"]]);
  // Once a source is back, its outline is to be found as it was, and not from what stood in for it.
  const absent = new Set(features.flatMap(({ id, suppressed }) => (suppressed || evaluation.errors[id] ? [id] : [])));
  if (!isSameDrawing || step.projections.some(({ source }) => isMadeByAny(source.ref, absent))) return step;

  const { sketch, isSolved } = followSources(step, moved);
  if (!isSolved || sketch === step) return step;
  const known = followed.get(sketch);
  if (known) return known;
  const { entities, dimensions, regionMemory } = rememberFoundRegions(sketch, step);
  const present = { ...step, entities, dimensions, ...(regionMemory && { regionMemory }) };
  followed.set(sketch, present);
  countAsWritten(present, step);
  return present;
}
