import {
  footOnLine,
  vecAcross,
  vecDot,
  vecLength,
  vecNegate,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import {
  inversePlacement,
  NO_PLACEMENT,
  placementProduct,
  rotationAboutPoint,
  transformDirectionBy,
  transformPointBy,
  turnBetween,
  UNIT_MATRIX,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import { sideSense } from "#foundation/model/assembly/axes/side-sense.ts";
import type { JointHold } from "#foundation/model/feature-kinds/modeling/transform.ts";
import { edgeSide, stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState, LastMove } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { resolveAxis } from "#kernel/references/resolve-axis-and-plane.ts";

import { axisOf } from "../maker/round-seats.ts";

/** The joint was read from a mesh, so the axis lies where it lay if it is as near as this. */
const SAME_PLACE = 2e-3;
const SAME_DIRECTION = 1e-4;

/** Where a posed part has to go from the recorded place, since its joint or what carries it lies elsewhere now. */
export function wayToJoint(
  context: KernelContext,
  state: EvaluationState,
  recorded: RigidTransform,
  hold: JointHold,
): RigidTransform {
  const { about, carrier } = hold;
  const carried = carrier && state.bodies.get(carrier.bodyId)?.lastMove;
  if (carrier?.stepId !== carried?.stepId) return NO_PLACEMENT;
  const way = about ? wayOfAxis(context, state, about, hold, carried) : NO_PLACEMENT;
  const further = carried?.further ?? NO_PLACEMENT;
  if (way === NO_PLACEMENT) return further;
  // The part goes back to where the axis lay, moves as recorded, and then goes the way of the axis.
  const there = carried ? seenAfter(carried.recorded, way) : way;
  return placementProduct(further, placementProduct(there, seenAfter(recorded, inversePlacement(way))));
}

const seenAfter = (placement: RigidTransform, motion: RigidTransform): RigidTransform =>
  placementProduct(placement, placementProduct(motion, inversePlacement(placement)));

/** As before anything was posed. */
function wayOfAxis(
  context: KernelContext,
  state: EvaluationState,
  about: NonNullable<JointHold["about"]>,
  { at, along, side }: JointHold,
  carried: LastMove | undefined,
): RigidTransform {
  const body = state.bodies.get("face" in about ? about.face.bodyId : about.edge.bodyId);
  const found = body && lineOf(context, state, about);
  if (!found) return NO_PLACEMENT;
  const isMoved = carried !== undefined && body.lastMove?.stepId === carried.stepId;
  // Faces of one name are counted by their places, and so may be counted otherwise now.
  if (isMoved && isCounted(about)) return NO_PLACEMENT;
  const back = isMoved ? inversePlacement(placementProduct(carried.further, carried.recorded)) : NO_PLACEMENT;
  const point = transformPointBy(back, found.point);
  const line = transformDirectionBy(back, found.dir);
  if (along) {
    const teller = body.faces.find(({ key, aliases }) => [key, ...aliases].includes(side ?? ""));
    const sense = teller ? sideSense(teller, { origin: found.point, direction: found.dir }) : vecDot(line, along);
    const direction = sense < 0 ? vecNegate(line) : line;
    if (vecLength(vecSub(direction, along)) > SAME_DIRECTION) {
      const turn = rotationAboutPoint(turnBetween(along, direction), at);
      return placementProduct(shiftBy(vecSub(footOnLine(at, point, line), at)), turn);
    }
  }
  const shift = vecAcross(vecSub(point, at), line);
  return vecLength(shift) < SAME_PLACE ? NO_PLACEMENT : shiftBy(shift);
}

const shiftBy = (t: Vec3): RigidTransform => ({ m: UNIT_MATRIX, t });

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
