import {
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

/** A corner of an outline, and how far the side that begins there is to move away from the face. */
export interface OutlineCorner {
  readonly at: Vec3;
  readonly shift: number;
}

/** In millimetres. */
const SAME_PLACE = 1e-6;
const STRAIGHT = 1e-6;

/**
 * The outline with each straight side moved on its own. Seen from where the normal points to, the face is on its left.
 * Null when a side would turn round, as where a narrow hole closes.
 */
export function widenOutline(corners: readonly OutlineCorner[], normal: Vec3): readonly Vec3[] | null {
  const sides = corners.map(({ at, shift }, index) => {
    const end = (corners[index + 1] ?? corners[0])?.at ?? at;
    const direction = vecNormalize(vecSub(end, at));
    const away = vecScale(vecCross(direction, normal), shift);
    return { start: vecAdd(at, away), end: vecAdd(end, away), direction };
  });
  const joints = sides.map(({ start, direction }, index): readonly [end: Vec3, start: Vec3] => {
    const before = sides.at(index - 1);
    const turn = before ? vecDot(vecCross(before.direction, direction), normal) : 0;
    if (!before || Math.abs(turn) < STRAIGHT) return [before?.end ?? start, start];
    const along = vecDot(vecCross(vecSub(start, before.start), before.direction), normal) / turn;
    const meeting = vecAdd(start, vecScale(direction, along));
    return [meeting, meeting];
  });
  const turnsRound = sides.some(({ direction }, index) => {
    const [start, end] = [joints[index]?.[1], (joints[index + 1] ?? joints[0])?.[0]];
    return !start || !end || vecDot(vecSub(end, start), direction) < SAME_PLACE;
  });
  if (turnsRound) return null;
  const points = joints.flat();
  return points.filter((point, index) => vecDistance(point, points.at(index - 1) ?? point) > SAME_PLACE);
}
