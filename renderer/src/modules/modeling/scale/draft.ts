/*
 * Holds the draft of a scaling and the functions that start it, change it by a click and turn it
 * into a step. A draft begins with the selected bodies at factor 1 about their base. Body clicks
 * then change the list, and clicks on faces or edges move the centre.
 */
import { roundPoint } from "#foundation/basics/math/round3.ts";
import { vecMidpoint, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { toggleKeepingOne } from "#foundation/basics/values/toggle-item.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { bodiesBounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ScaleFeature } from "#foundation/model/feature-kinds/modeling/scale.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftCreation, DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";
import { pointOnBody } from "#store/tools/point-on-body.ts";
import { selectedBodyIds } from "#store/tools/selected-references.ts";

export interface ScaleDraft
  extends FeatureDraft, Pick<ScaleFeature, "bodyIds" | "factor" | "factors" | "center" | "copy"> {
  readonly kind: "scale";
}

/** The points that bodies are usually scaled about; about its base a part stays on the bed. */
export function scaleCentres(
  evaluation: EvaluationResult,
  bodyIds: readonly string[],
): Readonly<Record<"base" | "middle" | "origin", Vec3>> {
  const origin: Vec3 = [0, 0, 0];
  // Without bounds all three centres fall back to the world origin.
  const { min, max } = bodiesBounds(evaluation, bodyIds) ?? { min: origin, max: origin };
  // Rounded to 6 decimals, like a clicked centre. For a box from [0, 0, 5] to [20, 30, 15] the
  // middle is [10, 15, 10] and the base [10, 15, 5].
  const middle = roundPoint(vecMidpoint(min, max), 6);
  return { base: roundPoint([middle[0], middle[1], min[2]], 6), middle, origin };
}

export function createScaleDraft({ selection, evaluation }: DraftSource): DraftCreation<ScaleDraft> {
  const bodyIds = selectedBodyIds(selection);
  if (bodyIds.length === 0) return { ok: false, reason: "Select the bodies to scale." };
  const center = scaleCentres(evaluation, bodyIds).base;
  return { ok: true, draft: { kind: "scale", bodyIds, factor: 1, center, copy: false } };
}

/**
 * The last body cannot be clicked away. A face or edge pick for which no point is found leaves the
 * draft as it is.
 */
export function acceptScalePick(draft: ScaleDraft, pick: DraftPick, evaluation: EvaluationResult): ScaleDraft {
  if (pick.kind === "body") return withFields(draft, { bodyIds: toggleKeepingOne(draft.bodyIds, pick.bodyId) });
  const found = pick.kind === "face" || pick.kind === "edge" ? pointOnBody(evaluation, pick) : null;
  return found ? withFields(draft, { center: roundPoint(found.point, 6) }) : draft;
}

/**
 * Factors are left out when unset, since their presence is what marks a scaling as per axis.
 */
export const scaleFeature = (
  { kind, bodyIds, factor, factors, center, copy }: ScaleDraft,
  { id, name }: StepIdentity,
): ScaleFeature => ({ id, name, suppressed: false, kind, bodyIds, factor, ...(factors && { factors }), center, copy });
