/*
 * Carries out an align step: it checks the two ends and the numbers, works out the motion that
 * brings the moved end onto the target, and applies it to the listed bodies and sketches. Both
 * ends are resolved before anything moves, and the checks here come first, so a step they refuse
 * leaves the model as it was.
 */
import { alignEnds, type AlignFeature } from "#foundation/model/feature-kinds/modeling/align.ts";
import { bodyIdsOf } from "#foundation/model/feature-kinds/modeling/listed-items.ts";
import { referenceOwner, type ReferenceOwner } from "#foundation/model/references/align-reference.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { listedBodies } from "#kernel/references/require-body.ts";

import { moveItems } from "../placement/move-items.ts";

import { alignElementOf } from "./element.ts";
import { alignSteps } from "./steps.ts";

export function evaluateAlign(feature: AlignFeature, state: EvaluationState, context: KernelContext): void {
  const { id, center, offset, shift = [0, 0], turn = 0 } = feature;
  const { from, to } = alignEnds(feature);
  if (!from || !to) throw new FeatureError("Align needs a reference on the moved body and a target");
  const moved = movedItems(state, feature, referenceOwner(from));
  const target = referenceOwner(to);
  // A target that belongs to a moved item would travel along with it, and the two ends would never
  // meet.
  if (target && (target.kind === "body" ? moved.bodyIds : moved.sketchIds).includes(target.id)) {
    throw new FeatureError(`Pick the target ${to.kind === "face" ? "face" : "reference"} on another body`);
  }
  if (!shift.every(Number.isFinite)) throw new FeatureError("The slide must be two numbers");
  if (!Number.isFinite(offset)) throw new FeatureError("Align offset must be a number");
  // The negated comparison refuses NaN too, since a comparison with NaN is false.
  if (!(Math.abs(turn) <= 360)) throw new FeatureError("The turn must be between -360° and 360°");

  // A profile lies on its target, where a face stands against it.
  const flip = feature.flip !== (from.kind === "sketch");
  const options = { flip, center, offset, shift, turn };
  const steps = alignSteps(alignElementOf(context, state, from), alignElementOf(context, state, to), options);
  if (steps.length > 0) moveItems(context, state, { id, ...moved, copy: false }, steps);
}

function movedItems(
  state: EvaluationState,
  feature: AlignFeature,
  owner: ReferenceOwner | undefined,
): Readonly<Record<"bodyIds" | "sketchIds", readonly string[]>> {
  const wanted = "The moved reference must be a face or an edge of the moved body";
  if (!owner) throw new FeatureError(`${wanted}, or a sketch profile`);
  // The reference has to be on the main body: a face of a body that merely comes along is refused.
  if (owner.kind === "body" && owner.id !== feature.bodyId) throw new FeatureError(wanted);
  // The id is empty when a sketch moves without a body.
  const bodyIds = bodyIdsOf(feature).filter((bodyId) => bodyId !== "");
  listedBodies(state, bodyIds);
  // The set keeps a sketch from being listed twice when it owns the reference and stands in
  // sketchIds as well.
  const sketchIds = [...new Set([...(owner.kind === "sketch" ? [owner.id] : []), ...(feature.sketchIds ?? [])])];
  if (bodyIds.length + sketchIds.length === 0) throw new FeatureError("Align needs something to move");
  return { bodyIds, sketchIds };
}
