/*
 * Compares two evaluated states of a document and lists which features, bodies and faces differ.
 * Features are compared first, because the ids found there decide which faces count as changed on
 * bodies that already existed. The resulting review then tells whether there is anything to show,
 * and its added ids serve as the stops for scrubbing the rollback bar.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { isFaceMadeBy } from "#foundation/model/evaluation/face-origin.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";

import type { TurnReview } from "../assistant-state.ts";

import { addedSince, changedSince } from "./assistant-turn.ts";

interface EvaluatedDocument {
  readonly features: readonly FeatureRecord[];
  readonly evaluation: Pick<EvaluationResult, "bodies">;
}

/** What became of the document since `base`. */
export function computeTurnReview(base: EvaluatedDocument, { features, evaluation }: EvaluatedDocument): TurnReview {
  const addedFeatureIds = addedSince(features, base.features).map(({ id }) => id);
  const changedFeatureIds = changedSince(features, base.features).map(({ id }) => id);
  const touched = new Set([...addedFeatureIds, ...changedFeatureIds]);
  const formerBodies = new Map(base.evaluation.bodies.map((body) => [body.id, body]));
  const newBodyIds: string[] = [];
  const changedBodyIds: string[] = [];
  const faces: { readonly bodyId: string; readonly faceKeys: readonly string[] }[] = [];
  for (const body of evaluation.bodies) {
    const former = formerBodies.get(body.id);
    // A body that is new counts with all its faces; one that was there counts with its changed
    // faces alone.
    const changed = former ? changedFaces(body, former, touched) : body.faces;
    if (!former) newBodyIds.push(body.id);
    else if (changed.length > 0 || isOtherMesh(body, former)) changedBodyIds.push(body.id);
    // A body can be in `changedBodyIds` and have no entry here, when its mesh differs but no face
    // does.
    if (changed.length > 0) faces.push({ bodyId: body.id, faceKeys: changed.map(({ key }) => key) });
  }
  return {
    addedFeatureIds,
    changedFeatureIds,
    removedFeatureCount: addedSince(base.features, features).length,
    newBodyIds,
    changedBodyIds,
    removedBodyIds: addedSince(base.evaluation.bodies, evaluation.bodies).map(({ id }) => id),
    faces,
    faceCount: faces.reduce((count, { faceKeys }) => count + faceKeys.length, 0),
  };
}

/**
 * A body without a `meshId` gives no evidence of a new mesh, so it isn't reported as changed on
 * that ground.
 */
const isOtherMesh = (body: ResultBody, former: ResultBody): boolean =>
  body.meshId !== undefined && body.meshId !== former.meshId;

/**
 * Former aliases count as known keys, so a face that now goes by one of them isn't taken for a new
 * one. A face with a known key still counts when a touched feature made it.
 */
function changedFaces(body: ResultBody, former: ResultBody, touched: ReadonlySet<string>): readonly ResultFace[] {
  const formerKeys = new Set(former.faces.flatMap(({ key, aliases }) => [key, ...aliases]));
  return body.faces.filter((face) => !formerKeys.has(face.key) || isFaceMadeBy(face, touched));
}

export const reviewHasChanges = (review: TurnReview): boolean =>
  review.addedFeatureIds.length +
    review.changedFeatureIds.length +
    review.removedFeatureCount +
    review.removedBodyIds.length >
  0;

/** Where the rollback bar stands after so many of the turn's new steps; null at the end of the History. */
export function scrubRollbackTarget(
  { addedFeatureIds }: Pick<TurnReview, "addedFeatureIds">,
  features: readonly FeatureRecord[],
  position: number,
): string | null {
  const added = new Set(addedFeatureIds);
  // The stops follow the order of `features`. With two added steps, positions 0 and 1 give their
  // ids and 2 gives null; a negative position is taken as 0.
  return features.filter(({ id }) => added.has(id))[Math.max(0, position)]?.id ?? null;
}
