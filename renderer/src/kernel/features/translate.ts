/*
 * Moves or copies the chosen bodies and sketches by the difference between two points, after
 * checking that the points are finite and something is chosen.
 */
import { vecSub } from "#foundation/basics/math/vec3.ts";
import { shiftSteps } from "#foundation/geometry/placement.ts";
import type { TranslateFeature } from "#foundation/model/feature-kinds/modeling/translate.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { moveItems } from "./placement/move-items.ts";
import { wayOfHold } from "./placement/way-of-hold.ts";

export function evaluateTranslate(feature: TranslateFeature, state: EvaluationState, context: KernelContext): void {
  const { bodyIds, sketchIds = [], from, to, copy } = feature;
  if (![...from, ...to].every(Number.isFinite)) throw new FeatureError("Translate needs a start and an end point");
  if (bodyIds.length + sketchIds.length === 0) throw new FeatureError("Select the bodies or sketches to move");
  // A copy ignores the hold.
  const further = copy ? [] : wayOfHold(context, state, feature);
  // From (1, 0, 0) to (4, 0, 2) gives the shift (3, 0, 2); the way of the hold acts after it.
  moveItems(context, state, feature, [...shiftSteps(vecSub(to, from)), ...further]);
}
