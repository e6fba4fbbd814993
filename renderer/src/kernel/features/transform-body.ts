import { vecCross, vecDot } from "#foundation/basics/math/vec3.ts";
import { composePlacements, type PlacementStep, type RigidTransform } from "#foundation/geometry/placement.ts";

import { FeatureError } from "../library/kernel-errors.ts";
import type { TopoDS_Shape } from "../library/oc.ts";
import { transformation } from "../library/transformation.ts";
import type { BodyRecord, EvaluationState } from "../model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "../model/kernel-context.ts";
import { transformFaceRecord } from "../naming/move-face-records.ts";
import { nameFacesByIdentity } from "../naming/name-faces.ts";

/** Moves, turns or mirrors a body; its faces keep their names. */
export function transformBodyInPlace(
  context: KernelContext,
  state: Pick<EvaluationState, "featureOrder" | "touch">,
  featureId: string,
  body: BodyRecord,
  steps: readonly PlacementStep[],
): void {
  const { shape, faces } = transformedBody(context, state, featureId, body, steps);
  body.shape = shape;
  body.faces = faces;
  state.touch(body.id);
}

/** The body as it looks after the steps, the first of which acts first. */
function transformedBody(
  { oc, isFailure, describeError, describeShape, withKeys }: KernelContext,
  { featureOrder }: Pick<EvaluationState, "featureOrder">,
  featureId: string,
  { shape, faces }: NamedShape,
  steps: readonly PlacementStep[],
): NamedShape {
  const placement = composePlacements(steps);
  const mirrored = isMirror(placement);
  let moved: TopoDS_Shape;
  try {
    const maker = new oc.BRepBuilderAPI_Transform(shape, transformation(oc, placement), mirrored, false);
    moved = maker.Shape();
  } catch (error) {
    if (isFailure(error)) throw error;
    throw new FeatureError(`Transform failed: ${describeError(error)}`);
  }
  const carried = faces.map((face) => transformFaceRecord(face, placement));
  // A motion leaves the order of the faces; a mirror image is built anew.
  const described = mirrored ? describeShape(moved) : carried;
  const names = nameFacesByIdentity(described, carried, featureOrder, () => `${featureId}:new`);
  return { shape: moved, faces: withKeys(described, names) };
}

const isMirror = ({ m: [xx, xy, xz, yx, yy, yz, zx, zy, zz] }: RigidTransform): boolean =>
  vecDot(vecCross([xx, xy, xz], [yx, yy, yz]), [zx, zy, zz]) < 0;
