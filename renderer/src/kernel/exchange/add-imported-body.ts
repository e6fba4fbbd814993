import { rigidTransformOf } from "#foundation/geometry/placement.ts";
import { featureBodyId } from "#foundation/model/document/project-document.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { transformFaceRecord } from "#kernel/naming/move-face-records.ts";

import { isSamePart, motionBetween, type ImportedPart } from "./imported-part.ts";

/** Faces are named by their order as read: that is all that stays the same from one reading of a file to the next. */
export function addImportedBody(
  context: KernelContext,
  state: EvaluationState,
  featureId: string,
  { shape, name, color, path = [] }: ImportedPart,
  position = 0,
  /** From the same file: a part that an assembly uses several times is measured and meshed once. */
  earlier: readonly BodyRecord[] = [],
): BodyRecord {
  const prefix = position === 0 ? featureId : `${featureId}:${position}`;
  const original = earlier.find((other) => isSamePart(other.shape, shape));
  const placement = original && motionBetween(original.shape, shape)?.placement;
  const described = placement
    ? original.faces.map((face) => transformFaceRecord(face, rigidTransformOf(placement)))
    : context.describeShape(shape);
  const names = described.map((_, index) => ({ key: `${prefix}:face:${index}`, aliases: [] }));
  const faces = context.withKeys(described, names);
  const body = { id: featureBodyId(prefix), name, createdBy: featureId, shape, faces };
  const copy = placement && { rigidCopy: { shape, sourceShape: original.shape, placement } };
  return context.addBody(state, { ...body, ...copy, ...(path.length > 0 && { itemPath: path }) }, color);
}
