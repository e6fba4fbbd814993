/*
 * Turns one step's angles, shift and hold into a single list of placement steps, and applies it to
 * each body that the step names, in place or as a copy. A body moved in place also records which
 * part of the way came from the step's values and which from the joint.
 */
import {
  columnMatrixOf,
  composePlacements,
  NO_PLACEMENT,
  rotationSteps,
  type PlacementStep,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import { rotationAnglesOf, roundStepValue } from "#foundation/geometry/rotation-angles.ts";
import { transformCopyId, type TransformFeature } from "#foundation/model/feature-kinds/modeling/transform.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireBodies } from "#kernel/references/require-body.ts";

import { moveBody } from "./placement/move-items.ts";
import { wayOfHold } from "./placement/way-of-hold.ts";
import { wayToJoint } from "./placement/way-to-joint.ts";

export function evaluateTransform(feature: TransformFeature, state: EvaluationState, context: KernelContext): void {
  const { bodyId, bodyIds = [], dx, dy, dz, rx, ry, rz, pivot, copy, hold } = feature;
  // Checked before any body is touched, so a NaN or infinite value can't leave some of them moved.
  if (![dx, dy, dz, rx, ry, rz, ...pivot].every(Number.isFinite)) {
    throw new FeatureError("Move/Rotate values must be numbers");
  }
  const recorded = composePlacements(rotationSteps(feature));
  const further = hold && !copy ? wayToJoint(context, state, recorded, hold) : NO_PLACEMENT;
  // The order counts, as the first step acts first: wayToJoint starts from where the recorded
  // values have put the part. A copy takes nothing from the hold.
  const steps = [...rotationSteps(feature), ...stepsOf(further), ...(copy ? [] : wayOfHold(context, state, feature))];
  const listed = [bodyId, ...bodyIds];
  // A posed part does without what has been taken off it since, such as a screw.
  const present = hold ? listed.filter((id) => state.bodies.has(id)) : [];
  // With a, b and c listed and b gone, a held step moves a and c. If none is left, the full list
  // goes to requireBodies.
  for (const [index, body] of requireBodies(state, present.length > 0 ? present : listed).entries()) {
    moveBody(context, state, feature, body, steps, copy ? transformCopyId(feature, body.id, index) : undefined);
    if (!copy) body.lastMove = { stepId: feature.id, recorded, further };
  }
}

/** None for a mere rounding error. */
function stepsOf(placement: RigidTransform): readonly PlacementStep[] {
  // The pivot below can be the origin because t already holds what another pivot adds: a quarter
  // turn about z round (10, 0, 0) has t = (10, -10, 0).
  const { rx, ry, rz } = rotationAnglesOf(columnMatrixOf(placement));
  const [dx, dy, dz] = placement.t;
  return rotationSteps({
    rx: roundStepValue(rx),
    ry: roundStepValue(ry),
    rz: roundStepValue(rz),
    pivot: [0, 0, 0],
    dx: roundStepValue(dx),
    dy: roundStepValue(dy),
    dz: roundStepValue(dz),
  });
}
