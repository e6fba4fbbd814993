import { FeatureError } from "../library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "../model/evaluation-state.ts";

/** The body as it is now; the step fails when there is none. */
export function requireBody({ bodies }: Pick<EvaluationState, "bodies">, bodyId: string): BodyRecord {
  const body = bodies.get(bodyId);
  if (!body) throw new FeatureError(`Missing reference: body "${bodyId}"`);
  return body;
}
