import { rigidTransformOf } from "#foundation/geometry/placement.ts";
import { isRigidPose } from "#foundation/geometry/rigid-pose.ts";

import type { TopoDS_Shape } from "../library/oc.ts";
import type { BodyRecord, EvaluationState } from "../model/evaluation-state.ts";
import type { KernelContext } from "../model/kernel-context.ts";
import { transformFaceRecord } from "../naming/move-face-records.ts";

import { isSamePart, type ImportedPart } from "./imported-part.ts";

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
  const placement = original && placementBetween(original.shape, shape);
  const described = placement
    ? original.faces.map((face) => transformFaceRecord(face, rigidTransformOf(placement)))
    : context.describeShape(shape);
  const names = described.map((_, index) => ({ key: `${prefix}:face:${index}`, aliases: [] }));
  const body = { id: `body:${prefix}`, name, createdBy: featureId, shape, faces: context.withKeys(described, names) };
  const copy = placement && { rigidCopy: { shape, sourceShape: original.shape, placement } };
  return context.addBody(state, { ...body, ...copy, ...(path.length > 0 && { itemPath: path }) }, color);
}

/** Column-major; none where a file scales or mirrors the part. */
function placementBetween(from: TopoDS_Shape, to: TopoDS_Shape): readonly number[] | undefined {
  const motion = to.Location().Multiplied(from.Location().Inverted()).Transformation();
  const matrix = [1, 2, 3, 4].flatMap((column) =>
    [1, 2, 3].map((row) => motion.Value(row, column)).concat(column === 4 ? 1 : 0),
  );
  return isRigidPose(matrix) ? matrix : undefined;
}
