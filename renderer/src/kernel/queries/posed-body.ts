/*
 * Pairs a body with the pose it is queried in, and builds its shape there: NO_PLACEMENT, compared
 * by identity, hands back the very same shape object, any other pose a new one.
 */
import { NO_PLACEMENT, type RigidTransform } from "#foundation/geometry/placement.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { transformation } from "#kernel/library/transformation.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";

export interface PosedBody {
  readonly body: BodyRecord;
  readonly pose: RigidTransform;
}

/** Shares all geometry with the shape itself. */
export const posedShape = (oc: Oc, shape: TopoDS_Shape, pose: RigidTransform): TopoDS_Shape =>
  pose === NO_PLACEMENT
    ? shape
    : new oc.BRepBuilderAPI_Transform(shape, transformation(oc, pose), false, false).Shape();
