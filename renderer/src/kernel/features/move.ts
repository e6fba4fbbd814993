import type { MoveFeature } from "#foundation/model/feature-kinds/document/boolean-and-move.ts";

import type { EvaluationState } from "../model/evaluation-state.ts";
import type { KernelContext } from "../model/kernel-context.ts";
import { requireBody } from "../references/require-body.ts";

import { transformBodyInPlace } from "./transform-body.ts";

export function evaluateMove({ id, bodyId, dx, dy, dz }: MoveFeature, state: EvaluationState, context: KernelContext) {
  const { meshDerivedShapes } = context;
  const body = requireBody(state, bodyId);
  const isMeshDerived = meshDerivedShapes.has(body.shape);
  transformBodyInPlace(context, state, id, body, [{ kind: "translate", vector: [dx, dy, dz] }]);
  if (isMeshDerived) meshDerivedShapes.add(body.shape);
}
