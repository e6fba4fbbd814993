/*
 * Works out where a part that was put on a face of a body sits now, and reports a new seat through
 * `state.noteMoved` when the recorded one no longer fits. A remembered hole or post is tried
 * first, then the round faces about the centre; the centre is where the axis found meets the
 * plane. Without such an axis the centre belongs to the open face, and `onOpenFace` later carries
 * it along with the body's motion.
 */
import { roundPoint } from "#foundation/basics/math/round3.ts";
import { vecAdd, vecDistance, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { inversePlacement, NO_PLACEMENT, transformPointBy } from "#foundation/geometry/placement.ts";
import type { GeneratorPlacement } from "#foundation/model/feature-kinds/maker/placement.ts";
import { isSameRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { isRoundSeat, type PartSeat } from "#foundation/model/references/part-seat.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireBody } from "#kernel/references/require-body.ts";

import { axisOf, isCopyGone, isOnAxis, roundSeatsAbout } from "./round-seats.ts";

/** Centres are rounded to three decimals. */
const SAME_PLACE = 2e-3;

interface SeatedCenter {
  readonly center: Vec3;
  /** The hole or post that it was put on. */
  readonly seat?: FaceRef;
  /** It goes along with that. */
  readonly isSeated: boolean;
}

/**
 * The centre of a part that was put on a face. In the middle of a hole or a post it stays there, wherever that has gone
 * since; anywhere else it is where it was put on the body, also when a hole comes by later.
 */
export function seatedCenter(
  context: KernelContext,
  state: EvaluationState,
  { plane, center, seat }: GeneratorPlacement,
  { point, normal }: PointAndNormal,
): SeatedCenter {
  const inTheOpen = { center, isSeated: false };
  if (plane.kind !== "face") return inTheOpen;
  const body = requireBody(state, plane.face.bodyId);
  // The recorded seat counts only while its body and centre still match the part's. After a change
  // of either the search starts anew; a seat that isn't round must also name the plane's own face.
  const isThere =
    seat?.face.bodyId === body.id &&
    sameContent(seat.center, center) &&
    (isRoundSeat(seat) || isSameRef(seat.face, plane.face));
  // The former seat goes before the one standing in for it, so the part returns to it once its
  // axis can be found again.
  const first = isThere ? (seat.former ?? seat.face) : null;
  const known = isThere && first && !axisOf(context, body, first) ? seat.face : first;
  if (known && seat && !isRoundSeat(seat)) return onOpenFace(state, body, seat);
  if (known && seat?.isLeft) return { ...inTheOpen, seat: known };
  const recorded = { recordedCenter: center, ...(seat && { recordedSeat: seat }) };
  const knownAxis = known && axisOf(context, body, known);
  // While a copy is gone, no other round face is searched for: the part keeps its seat and its
  // place instead of taking a neighbour's.
  const isWaiting = known !== null && isCopyGone(body, known);
  const others = knownAxis || isWaiting ? [] : roundSeatsAbout(context, [body], center, { point, normal });
  const face = knownAxis ? known : others[0]?.face;
  const axis = knownAxis ?? (face && axisOf(context, body, face));
  // Near zero the axis runs along the plane and has no usable crossing with it; the division by
  // the slope below relies on this check.
  const slope = axis ? vecDot(axis.axis, normal) : 0;
  if (!face || !axis || Math.abs(slope) < 1e-6) {
    if (known) {
      state.warn(`The hole or post on "${body.name}" that it was put on is gone; it stays where that was`);
      return { ...inTheOpen, seat: known };
    }
    const onBody = transformPointBy(inversePlacement(body.motion ?? NO_PLACEMENT), center);
    state.noteMoved({ ...recorded, seat: { face: plane.face, center, onBody } });
    return inTheOpen;
  }
  // The crossing of axis and plane: an axis through (3, 4, 0) along z and a plane at z = 10 give
  // (3, 4, 10).
  const present = vecAdd(axis.point, vecScale(axis.axis, vecDot(vecSub(point, axis.point), normal) / slope));
  const isInPlace = isOnAxis(axis, center);
  if (face !== seat?.face || !isInPlace) {
    const former = known && face !== known ? { former: known } : {};
    const standsIn = first && face !== first ? { former: first } : {};
    const now = { face, center: isInPlace ? center : roundPoint(present), ...standsIn };
    state.noteMoved({ ...recorded, seat: now, ...former });
  }
  return { center: present, seat: face, isSeated: true };
}

function onOpenFace(state: EvaluationState, { motion = NO_PLACEMENT }: BodyRecord, seat: PartSeat): SeatedCenter {
  const { center, onBody, isLeft } = seat;
  const present = onBody && !isLeft ? transformPointBy(motion, onBody) : center;
  // Rounding to three decimals shifts a point by less than 0.0009, so a rounded centre still
  // counts as in place and isn't recorded again.
  const isInPlace = vecDistance(present, center) < SAME_PLACE;
  if (isInPlace && onBody) return { center, isSeated: false };
  const now = {
    ...seat,
    center: isInPlace ? center : roundPoint(present),
    onBody: onBody ?? transformPointBy(inversePlacement(motion), center),
  };
  state.noteMoved({ recordedCenter: center, recordedSeat: seat, seat: now });
  return { center: now.center, isSeated: false };
}
