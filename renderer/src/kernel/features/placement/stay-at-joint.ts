import { vecAcross, vecAdd, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  inversePlacement,
  transformDirectionBy,
  transformPointBy,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import type { JointHold } from "#foundation/model/feature-kinds/modeling/transform.ts";
import { edgeSide, stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState, LastMove } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { resolveAxis } from "#kernel/references/resolve-axis-and-plane.ts";

import { axisOf } from "../maker/round-seats.ts";

const STILL: Vec3 = [0, 0, 0];

/** The joint was read from a mesh, so the axis lies where it lay if it is as near as this. */
const SAME_PLACE = 2e-3;

/** How much further than recorded a posed part has to go, since its joint or what carries it lies elsewhere now. */
export function shiftToJoint(
  context: KernelContext,
  state: EvaluationState,
  recorded: RigidTransform,
  { about, at, carrier }: JointHold,
): Vec3 {
  const carried = carrier && state.bodies.get(carrier.bodyId)?.lastMove;
  if (carrier?.stepId !== carried?.stepId) return STILL;
  const shift = about ? shiftOfAxis(context, state, about, at, carried) : STILL;
  const further = carried?.further ?? STILL;
  if (shift === STILL) return further;
  // Turned about the shifted axis, each point ends where it would have, plus the shift, less the turned shift.
  const turned = (placement: RigidTransform) => vecSub(transformPointBy(placement, shift), placement.t);
  return vecAdd(further, vecSub(carried ? turned(carried.recorded) : shift, turned(recorded)));
}

/** As before anything was posed. */
function shiftOfAxis(
  context: KernelContext,
  state: EvaluationState,
  about: NonNullable<JointHold["about"]>,
  at: Vec3,
  carried: LastMove | undefined,
): Vec3 {
  const body = state.bodies.get("face" in about ? about.face.bodyId : about.edge.bodyId);
  const found = body && lineOf(context, state, about);
  if (!found) return STILL;
  const isMoved = carried !== undefined && body.lastMove?.stepId === carried.stepId;
  // Faces of one name are counted by their places, and so may be counted otherwise now.
  if (isMoved && isCounted(about)) return STILL;
  const back = isMoved ? inversePlacement(carried.recorded) : null;
  const point = back ? transformPointBy(back, vecSub(found.point, carried?.further ?? STILL)) : found.point;
  const shift = vecAcross(vecSub(point, at), back ? transformDirectionBy(back, found.dir) : found.dir);
  return vecLength(shift) < SAME_PLACE ? STILL : shift;
}

const isCounted = (about: NonNullable<JointHold["about"]>): boolean =>
  "face" in about
    ? !about.face.signature.copies && stripDuplicateSuffix(about.face.key) !== about.face.key
    : edgeSide(about.edge.key) !== about.edge.key;

/** Null when the face or edge is gone: the part then stays where it was put. */
function lineOf(context: KernelContext, state: EvaluationState, about: NonNullable<JointHold["about"]>) {
  if ("face" in about) {
    const body = state.bodies.get(about.face.bodyId);
    const side = body && axisOf(context, body, about.face);
    return side ? { point: side.point, dir: side.axis } : null;
  }
  try {
    return resolveAxis(context, state, { kind: "edge", edge: about.edge });
  } catch (error) {
    if (error instanceof FeatureError) return null;
    throw error;
  }
}
