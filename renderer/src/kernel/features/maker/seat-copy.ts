import { roundPoint } from "#foundation/basics/math/round3.ts";
import { footOnLine, vecDistance, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import {
  composePlacements,
  transformDirectionBy,
  transformPointBy,
  type PlacementStep,
} from "#foundation/geometry/placement.ts";
import { isSameRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { CopySeat, SeatName } from "#foundation/model/references/part-seat.ts";
import type { BodyRecord, EvaluationState, PartStand } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { axisOf, isCopyGone, roundSeatsAbout } from "./round-seats.ts";

/** Of places that are rounded to three decimals. */
const SAME_PLACE = 2e-3;

interface PartCopy extends Pick<BodyRecord, "id" | "name"> {
  readonly featureId: string;
  /** As the step knows it from before. */
  readonly seat: CopySeat | undefined;
}

/**
 * Where a copy of a library part stands, and how far that is from where its step alone would bring it. One that was put
 * into a hole stays in that, wherever the original goes with its own.
 */
export function seatCopy(
  context: KernelContext,
  state: EvaluationState,
  copy: PartCopy,
  original: PartStand,
  steps: readonly PlacementStep[],
): { readonly stand: PartStand; readonly shift: Vec3 } {
  const placement = composePlacements(steps);
  const arrival = transformPointBy(placement, original.at);
  const axis = transformDirectionBy(placement, original.axis);
  const { seat } = copy;
  // The original may have gone with its hole, which its step records only later, but not have been put elsewhere.
  const isAsBefore =
    seat !== undefined &&
    vecDistance(transformPointBy(placement, seat.from), seat.to) < SAME_PLACE &&
    (isSameSeat(seat.original, original.seat) ||
      [original.at, original.recorded].some((place) => distanceAcross(seat.from, place, original.axis) < SAME_PLACE));
  const known = isAsBefore ? seat : undefined;

  const { face, center, former } = placeOf(context, state, { ...copy, seat: known }, arrival, axis);
  const from = roundPoint(original.at);
  const first = known && (known.former ?? known.face);
  const now: CopySeat = {
    ...(face && { face }),
    ...(first && face !== first && { former: first }),
    from,
    to: roundPoint(transformPointBy(placement, from)),
    center: roundPoint(center),
    axis,
    ...(original.seat && { original: { bodyId: original.seat.bodyId, key: original.seat.key } }),
    ...(known?.isLeft && { isLeft: true }),
  };
  if (!sameContent(now, seat)) state.noteMoved({ copyId: copy.id, copySeat: now, ...(former && { former }) });
  const stand = {
    at: center,
    recorded: known?.center ?? arrival,
    axis,
    isSeated: face !== undefined && !known?.isLeft,
    seat: face,
  };
  return { stand, shift: vecSub(center, arrival) };
}

const isSameSeat = (a: SeatName | undefined, b: SeatName | undefined): boolean =>
  a !== undefined && b !== undefined && isSameRef(a, b);

const distanceAcross = (point: Vec3, origin: Vec3, axis: Vec3): number =>
  vecDistance(point, footOnLine(point, origin, axis));

function placeOf(
  context: KernelContext,
  state: EvaluationState,
  { name, featureId, seat }: PartCopy,
  arrival: Vec3,
  axis: Vec3,
): { readonly center: Vec3; readonly face?: FaceRef | undefined; readonly former?: FaceRef } {
  const face = seat?.former && isFound(context, state, seat.former) ? seat.former : seat?.face;
  if (seat && !face) return { center: arrival };
  const stayed = seat && { center: footOnLine(arrival, seat.center, axis), face };
  if (stayed && seat.isLeft) return stayed;
  const host = face && state.bodies.get(face.bodyId);
  const line = host && axisOf(context, host, face);
  if (line) return { center: onLine(arrival, line.point, line.axis), face };

  const point = stayed?.center ?? arrival;
  // What is copied along by the same step keeps its place beside it anyway.
  const hosts = face
    ? host && !isCopyGone(host, face)
      ? [host]
      : []
    : [...state.bodies.values()].filter((body) => !body.stand && body.createdBy !== featureId);
  const [found] = roundSeatsAbout(context, hosts, point, { point, normal: axis });
  const around = found?.isNear && state.bodies.get(found.face.bodyId);
  // Resolving it also tells of which copy of a pattern it is, as its counter changes with their number.
  if (around && axisOf(context, around, found.face)) {
    return { center: point, face: found.face, ...(face && { former: face }) };
  }
  if (!stayed) return { center: arrival };
  state.warn(`The hole or post that "${name}" was put on is gone; it stays where that was`);
  return stayed;
}

function isFound(context: KernelContext, { bodies }: EvaluationState, face: FaceRef): boolean {
  const host = bodies.get(face.bodyId);
  return host !== undefined && axisOf(context, host, face) !== null;
}

/** Places within the rounding stay as they are. */
function onLine(point: Vec3, origin: Vec3, direction: Vec3): Vec3 {
  const foot = footOnLine(point, origin, direction);
  return vecDistance(foot, point) < SAME_PLACE ? point : foot;
}
