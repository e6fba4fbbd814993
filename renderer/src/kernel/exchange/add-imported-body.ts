import type { BodyRecord, EvaluationState } from "../model/evaluation-state.ts";
import type { KernelContext } from "../model/kernel-context.ts";

import type { ImportedPart } from "./imported-part.ts";

/** Faces are named by their order as read: that is all that stays the same from one reading of a file to the next. */
export function addImportedBody(
  context: KernelContext,
  state: EvaluationState,
  featureId: string,
  { shape, name, color, path = [] }: ImportedPart,
  position = 0,
): BodyRecord {
  const prefix = position === 0 ? featureId : `${featureId}:${position}`;
  const described = context.describeShape(shape);
  const names = described.map((_, index) => ({ key: `${prefix}:face:${index}`, aliases: [] }));
  const body = { id: `body:${prefix}`, name, createdBy: featureId, shape, faces: context.withKeys(described, names) };
  return context.addBody(state, { ...body, ...(path.length > 0 && { itemPath: path }) }, color);
}
