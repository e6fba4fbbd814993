/*
 * Edits a step whose parameters may choose faces and edges by selectors. These are resolved
 * against the finished model first. If that finds nothing, or something the step could not see,
 * they are resolved again against the model as it is just before the step.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt, faceRefAt } from "#foundation/model/evaluation/find-topology.ts";

import { ApiError } from "../errors/api-error.ts";

import { editFeatureFromParams, type FeatureEdit } from "./edit-feature.ts";
import { keptReferencesOf, referencesOf } from "./kept-references.ts";
import type { TranslatedFeature } from "./translate-params.ts";

type Evaluate = (features: readonly FeatureRecord[]) => Promise<EvaluationResult>;

/**
 * Selectors mean the finished model, which the client sees. But the step sees only what the steps before it make: where
 * the finished model gives nothing, or something that came later, they mean that.
 */
export async function editInPlace(edit: FeatureEdit, evaluate: Evaluate): Promise<TranslatedFeature> {
  const { existing, params, features } = edit;
  // Without a selector there is nothing to resolve twice, which spares evaluating the earlier
  // steps.
  if (!hasSelector(params)) return editFeatureFromParams(edit);
  const edited = unlessNotFound(() => editFeatureFromParams(edit));
  // `existing` must be the very object in `features`, as `indexOf` compares by identity. For the
  // third step the index is 2, so the first two are evaluated.
  const before = await evaluate(features.slice(0, features.indexOf(existing)));
  if (edited && seesAll(existing, edited.feature, before)) return edited;
  // Not wrapped this time: if the earlier model lacks it too, the error reaches the client.
  return editFeatureFromParams({ ...edit, evaluation: before });
}

function hasSelector(value: unknown): boolean {
  if (Array.isArray(value)) return value.some(hasSelector);
  return isRecord(value) && ("select" in value || Object.values(value).some(hasSelector));
}

function unlessNotFound(edit: () => TranslatedFeature): TranslatedFeature | undefined {
  try {
    return edit();
  } catch (error) {
    // Only a missing reference allows a second try; other errors would not go away with another
    // model.
    if (error instanceof ApiError && (error.code === "referenceNotFound" || error.code === "notFound"))
      return undefined;
    throw error;
  }
}

function seesAll(existing: FeatureRecord, edited: FeatureRecord, before: EvaluationResult): boolean {
  // References the step held before also count as seen, even where the earlier model does not list
  // them.
  const kept = keptReferencesOf(existing);
  const { faces, edges } = referencesOf(edited);
  return (
    faces.every(({ bodyId, key }) => faceRefAt(before, bodyId, key) ?? kept.face(bodyId, key)) &&
    edges.every(({ bodyId, key }) => edgeRefAt(before, bodyId, key) ?? kept.edge(bodyId, key))
  );
}
