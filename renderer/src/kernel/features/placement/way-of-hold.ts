/*
 * Compares a recorded hold with the model as it is now and returns the extra shift for the parts
 * it carries. A round side is found again by its axis, a flat side by a point kept in the
 * coordinates of its body. Sideways travel and travel along the axis are worked out apart, then
 * joined into one shift. Unless nothing changed, the refreshed hold is also noted on the state.
 */
import {
  footOnLine,
  vecAcross,
  vecAdd,
  vecDot,
  vecLength,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import {
  inversePlacement,
  NO_PLACEMENT,
  shiftSteps,
  transformPointBy,
  type PlacementStep,
} from "#foundation/geometry/placement.ts";
import { roundStepValue } from "#foundation/geometry/rotation-angles.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { HoldsParts, PartHold } from "#foundation/model/references/part-hold.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { axisOf } from "../maker/round-seats.ts";

/** The axis was read from a mesh, so it lies where it lay if it is as near as this. */
const SAME_PLACE = 2e-3;
/** Of the area. */
const SAME_SHARE = 1e-4;

/** How much further moved parts go with the hole, the post or the flat side that holds them. */
export function wayOfHold(
  context: KernelContext,
  state: EvaluationState,
  { heldBy }: HoldsParts,
): readonly PlacementStep[] {
  // Without a hold, with one marked as left, or with its body gone, the parts get no further
  // shift.
  const holder = heldBy && !heldBy.isLeft && state.bodies.get(heldBy.face.bodyId);
  if (!holder) return [];
  const { along, floor } = heldBy;
  const height = floor && heightOf(context, holder, floor.face, along);
  const present =
    heldBy.face.signature.surface === "plane" ? onFlatSide(holder, heldBy) : atRoundSide(context, holder, heldBy);
  if (!present) return [];
  const { at, area } = present;
  // On a round side that became longer, the middle moves although the hole or post did not.
  const isAsLong = Math.abs(area - heldBy.area) < SAME_SHARE * heldBy.area;
  const way = vecSub(at, heldBy.at);
  // The floor decides the rise if its height is still found. Otherwise the middle counts, but only
  // at equal area: a hole deepened from 10 to 14 shifts its middle by 2, which must not lift the
  // parts.
  const rise = height === undefined || !floor ? (isAsLong ? vecDot(way, along) : 0) : height - floor.height;
  const [x, y, z] = vecAdd(vecAcross(way, along), vecScale(along, rise));
  const exact: Vec3 = [roundStepValue(x), roundStepValue(y), roundStepValue(z)];
  const further: Vec3 = vecLength(exact) < SAME_PLACE ? [0, 0, 0] : exact;
  // A flat side recorded without a point on its body goes on to be noted even when nothing moved,
  // so that later motion can be measured.
  const isKnown = heldBy.onBody !== undefined || present.onBody === undefined;
  if (isKnown && isAsLong && vecLength(way) < SAME_PLACE && Math.abs(rise) < SAME_PLACE) return [];
  const hold = { ...heldBy, ...present, ...(floor && height !== undefined && { floor: { ...floor, height } }) };
  state.noteMoved({ recordedHold: heldBy, hold, further });
  return shiftSteps(further);
}

type Place = Pick<PartHold, "at" | "area" | "onBody">;

function atRoundSide(context: KernelContext, holder: BodyRecord, { face }: PartHold): Place | null {
  // The axis found is the identity object of a face, so comparing by reference finds its record.
  const axis = axisOf(context, holder, face);
  const side = holder.faces.find(({ id }) => id === axis);
  return axis && side ? { at: footOnLine(side.centroid, axis.point, axis.axis), area: side.area } : null;
}

/** It takes the parts sideways only with its whole body. */
function onFlatSide({ motion = NO_PLACEMENT }: BodyRecord, { at, area, onBody }: PartHold): Place {
  return onBody
    ? { at: transformPointBy(motion, onBody), area, onBody }
    : { at, area, onBody: transformPointBy(inversePlacement(motion), at) };
}

/** Undefined when the side is gone, or no longer lies across the axis. */
function heightOf({ resolveFace }: KernelContext, holder: BodyRecord, face: FaceRef, along: Vec3): number | undefined {
  try {
    const { id } = resolveFace(holder, face, () => {}).geom;
    const slope = id.type === "plane" ? vecDot(id.normal, along) : 0;
    // With the normal against the axis, slope is -1: a plane of offset -5 then lies at height 5.
    return id.type === "plane" && Math.abs(slope) > 1 - 1e-6 ? id.offset / slope : undefined;
  } catch (error) {
    if (error instanceof FeatureError) return undefined;
    throw error;
  }
}
