/*
 * Finds the circle through three points in space from the two edges that leave the first point;
 * the centre is worked out as an offset from that point, whose length is the radius.
 */
import {
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

export interface CircleThroughPoints {
  readonly center: Vec3;
  /** Seen against it, the points run counter-clockwise. */
  readonly axis: Vec3;
  readonly radius: number;
}

/** Null for points on one line. */
export function circleThroughPoints(first: Vec3, second: Vec3, third: Vec3): CircleThroughPoints | null {
  const [a, b] = [vecSub(second, first), vecSub(third, first)];
  const axis = vecCross(a, b);
  const squared = vecDot(axis, axis);
  // The first test is relative to the edge lengths, so it judges the angle: its sine must exceed
  // about 1e-9.
  if (squared <= 1e-18 * vecDot(a, a) * vecDot(b, b) || squared < 1e-24) return null;
  const towards = vecAdd(vecScale(vecCross(axis, a), vecDot(b, b)), vecScale(vecCross(b, axis), vecDot(a, a)));
  const offset = vecScale(towards, 1 / (2 * squared));
  return { center: vecAdd(first, offset), axis: vecNormalize(axis), radius: vecLength(offset) };
}
