/*
 * Trims segments to the kept side of a plane, and reads segments out of flat arrays, six
 * coordinates for each.
 */
import { vecDot, vecMix, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { PlaneEquation } from "../section/section-plane.ts";

export type Segment = readonly [from: Vec3, to: Vec3];

/** What of the segment lies where p · normal isn't above the offset. */
export function clipSegment([from, to]: Segment, { normal, offset }: PlaneEquation): Segment | null {
  const start = vecDot(from, normal) - offset;
  const end = vecDot(to, normal) - offset;
  if (start > 0 && end > 0) return null;
  if (start <= 0 && end <= 0) return [from, to];
  // The ends lie on different sides here, so the divisor isn't zero: heights of -1 and 3 cut at a
  // share of 0.25.
  const cut = vecMix(from, to, start / (start - end));
  return start > 0 ? [cut, to] : [from, cut];
}

export function* segmentsOf(coordinates: Float32Array): Generator<Segment, void> {
  // Fewer than six numbers left over at the end are ignored.
  for (let at = 0; at + 6 <= coordinates.length; at += 6) {
    const [ax = 0, ay = 0, az = 0, bx = 0, by = 0, bz = 0] = coordinates.subarray(at, at + 6);
    yield [
      [ax, ay, az],
      [bx, by, bz],
    ];
  }
}
