import type { BodyRecord } from "../model/evaluation-state.ts";
import type { RebuiltModel } from "../session/model-operations.ts";

export function queriedBody({ state }: RebuiltModel, bodyId: string): BodyRecord {
  const body = state.bodies.get(bodyId);
  if (!body) throw new Error(`Missing body "${bodyId}"`);
  return body;
}
