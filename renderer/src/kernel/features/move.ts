import type { MoveFeature } from "#foundation/model/feature-kinds/document/boolean-and-move.ts";

import type { EvaluationState } from "../model/evaluation-state.ts";
import type { KernelContext } from "../model/kernel-context.ts";
import { requireBody } from "../references/require-body.ts";

import { transformBodyInPlace } from "./transform-body.ts";

export function evaluateMove({ id, bodyId, dx, dy, dz }: MoveFeature, state: EvaluationState, context: KernelContext) {
  transformBodyInPlace(context, state, id, requireBody(state, bodyId), [{ kind: "translate", vector: [dx, dy, dz] }]);
}
