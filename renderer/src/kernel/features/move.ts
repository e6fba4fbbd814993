/*
 * Moves one body in place by a translation followed in the list by the steps that wayOfHold gives
 * for the feature. Both parts go into a single transformation.
 */
import type { MoveFeature } from "#foundation/model/feature-kinds/document/boolean-and-move.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireBody } from "#kernel/references/require-body.ts";

import { wayOfHold } from "./placement/way-of-hold.ts";
import { transformBodyInPlace } from "./transform-body.ts";

export function evaluateMove(feature: MoveFeature, state: EvaluationState, context: KernelContext): void {
  const { id, bodyId, dx, dy, dz } = feature;
  // The hold is worked out while the body is still where it was before this move.
  const steps = [{ kind: "translate", vector: [dx, dy, dz] } as const, ...wayOfHold(context, state, feature)];
  transformBodyInPlace(context, state, id, requireBody(state, bodyId), steps);
}
