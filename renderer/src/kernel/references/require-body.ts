import { FeatureError } from "../library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "../model/evaluation-state.ts";

/** The body as it is now; the step fails when there is none. */
export function requireBody({ bodies }: Pick<EvaluationState, "bodies">, bodyId: string): BodyRecord {
  const body = bodies.get(bodyId);
  if (!body) throw new FeatureError(`Missing reference: body "${bodyId}"`);
  return body;
}

/** The body with that id, or without an id the one touched last; null when there is none at all. */
export function targetBodyOrLast(
  state: Pick<EvaluationState, "bodies" | "order">,
  bodyId: string | undefined,
): BodyRecord | null {
  const last = state.order.at(-1);
  if (bodyId !== undefined) return requireBody(state, bodyId);
  return (last !== undefined && state.bodies.get(last)) || null;
}
