import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";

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

/** The bodies of a step's list, in its order. */
export function requireBodies(
  state: Pick<EvaluationState, "bodies">,
  bodyIds: readonly string[],
): readonly BodyRecord[] {
  if (bodyIds.length === 0) throw new FeatureError("Select at least one body");
  return listedBodies(state, bodyIds);
}

/** For steps that may work on other things alone. */
export const listedBodies = (
  state: Pick<EvaluationState, "bodies">,
  bodyIds: readonly string[],
): readonly BodyRecord[] => listedOnce(bodyIds, "body").map((id) => requireBody(state, id));

export function listedOnce<Item>(items: readonly Item[], what: string): readonly Item[] {
  if (new Set(items).size < items.length) throw new FeatureError(`A ${what} is listed twice`);
  return items;
}
