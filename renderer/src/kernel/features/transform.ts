import { composePlacements, rotationSteps, shiftSteps } from "#foundation/geometry/placement.ts";
import { transformCopyId, type TransformFeature } from "#foundation/model/feature-kinds/modeling/transform.ts";

import { FeatureError } from "../library/kernel-errors.ts";
import type { EvaluationState } from "../model/evaluation-state.ts";
import type { KernelContext } from "../model/kernel-context.ts";
import { requireBodies } from "../references/require-body.ts";

import { moveBody } from "./placement/move-items.ts";
import { shiftToJoint } from "./placement/stay-at-joint.ts";

export function evaluateTransform(feature: TransformFeature, state: EvaluationState, context: KernelContext): void {
  const { bodyId, bodyIds = [], dx, dy, dz, rx, ry, rz, pivot, copy, hold } = feature;
  if (![dx, dy, dz, rx, ry, rz, ...pivot].every(Number.isFinite)) {
    throw new FeatureError("Move/Rotate values must be numbers");
  }
  const recorded = composePlacements(rotationSteps(feature));
  const further = hold && !copy ? shiftToJoint(context, state, recorded, hold) : ([0, 0, 0] as const);
  const steps = [...rotationSteps(feature), ...shiftSteps(further)];
  for (const [index, body] of requireBodies(state, [bodyId, ...bodyIds]).entries()) {
    moveBody(context, state, feature, body, steps, copy ? transformCopyId(feature, body.id, index) : undefined);
    if (!copy) body.lastMove = { stepId: feature.id, recorded, further };
  }
}
