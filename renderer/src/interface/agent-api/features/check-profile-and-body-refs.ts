/*
 * Checks that the sketch and the bodies a step's parameters name exist, and otherwise throws
 * `referenceNotFound` with the ids that could be meant. Sketches are looked up in the steps and
 * the evaluation, bodies in the evaluation alone. Nothing is returned or changed.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";

import { ApiError } from "../errors/api-error.ts";

import type { FeatureParams } from "./feature-params.ts";

interface Model {
  readonly evaluation: EvaluationResult;
  readonly features: readonly FeatureRecord[];
}

/** Refuses sketches and bodies that are not there, before the kernel would say so in its own words. */
export function checkProfileAndBodyRefs(params: FeatureParams, model: Model): void {
  const { profile } = params;
  // Other kinds of profile, such as a face, are not looked at here.
  if (isRecord(profile) && profile.kind === "sketch" && isString(profile.featureId)) {
    checkSketch(profile.featureId, model);
  }
  for (const name of ["targetBodyId", "targetBodyIds", "toolBodyIds"]) {
    // `flat` lets a parameter hold one id or a list of them. A missing parameter becomes a list
    // with undefined, which the filter drops, so it passes.
    for (const bodyId of [params[name]].flat().filter(isString)) checkBody(name, bodyId, model);
  }
}

function checkSketch(sketchId: string, { evaluation, features }: Model): void {
  const sketches = features.filter(isSketchFeature);
  // Being in either list is enough. A sketch step counts even if the evaluation has no result for
  // it.
  if ([...sketches.map(({ id }) => id), ...evaluation.sketches.map(({ featureId }) => featureId)].includes(sketchId)) {
    return;
  }
  throw new ApiError("referenceNotFound", `params.profile.featureId: no sketch "${sketchId}"`, {
    hint: "Use the featureId that feature.create returned for the sketch; sketches.list lists every sketch.",
    details: { candidates: sketches.map(({ id: featureId, name }) => ({ featureId, name })) },
  });
}

function checkBody(param: string, bodyId: string, { evaluation }: Model): void {
  const candidates = evaluation.bodies.map(({ id }) => id);
  if (candidates.includes(bodyId)) return;
  throw new ApiError("referenceNotFound", `params.${param}: no body "${bodyId}"`, {
    hint: "bodies.list lists the current bodies; a body is named body:<id of the step that created it>.",
    details: { candidates },
  });
}
