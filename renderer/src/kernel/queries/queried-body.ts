/*
 * Looks up a body by id in a rebuilt model, and throws if there is none.
 */
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { RebuiltModel } from "#kernel/session/model-operations.ts";

export function queriedBody({ state }: RebuiltModel, bodyId: string): BodyRecord {
  const body = state.bodies.get(bodyId);
  if (!body) throw new Error(`Missing body "${bodyId}"`);
  return body;
}
