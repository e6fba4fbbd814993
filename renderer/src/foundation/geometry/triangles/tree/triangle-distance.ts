/*
 * Measures single triangles exactly: the point of one nearest to a given point, where a segment
 * pierces one, and where two come nearest. The last builds on the others: it first looks for a
 * side of either triangle that pierces the other, and only then compares sides with sides and
 * corners with faces. Lengths too small to divide by give a share of 0, which picks the start of a
 * segment.
 */
import {
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecMix,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

export type Triangle = readonly [Vec3, Vec3, Vec3];
type Segment = readonly [from: Vec3, to: Vec3];

export interface NearestPoints {
  readonly distance: number;
  readonly pointA: Vec3;
  readonly pointB: Vec3;
}

/** Of squared lengths. */
const DEGENERATE = 1e-18;

const clamped = (share: number): number => Math.min(1, Math.max(0, share));
const shareOf = (part: number, whole: number): number => (whole > DEGENERATE ? clamped(part / whole) : 0);

/**
 * All run the same way round, which `segmentTriangleHit` needs, and each starts at a different
 * corner, which `triangleDistance` uses to go through the corners.
 */
export const sidesOfTriangle = ([a, b, c]: Triangle): readonly Segment[] => [
  [a, b],
  [b, c],
  [c, a],
];

/** (b − a) · (d − c) */
const dotOfSpans = (a: Vec3, b: Vec3, c: Vec3, d: Vec3): number =>
  (b[0] - a[0]) * (d[0] - c[0]) + (b[1] - a[1]) * (d[1] - c[1]) + (b[2] - a[2]) * (d[2] - c[2]);

/** By the region that the point lies over: a corner, a side or the inside. */
export function closestPointOnTriangle(point: Vec3, triangle: Triangle): Vec3 {
  // Searches call this by the hundred thousand, so it makes no lists on its way.
  const a = triangle[0];
  const b = triangle[1];
  const c = triangle[2];
  // How far the point lies along ab and ac, measured from a, then from b, then from c; the signs
  // tell the region.
  const d1 = dotOfSpans(a, b, a, point);
  const d2 = dotOfSpans(a, c, a, point);
  const d3 = dotOfSpans(a, b, b, point);
  const d4 = dotOfSpans(a, c, b, point);
  const d5 = dotOfSpans(a, b, c, point);
  const d6 = dotOfSpans(a, c, c, point);
  if (d1 <= 0 && d2 <= 0) return a;
  if (d3 >= 0 && d4 <= d3) return b;
  if (d6 >= 0 && d5 <= d6) return c;
  const weightA = d3 * d6 - d5 * d4;
  const weightB = d5 * d2 - d1 * d6;
  const weightC = d1 * d4 - d3 * d2;
  // Over side ab. With a (0, 0, 0), b (4, 0, 0), c (0, 4, 0) and the point (1, -2, 0), d1 is 4, d3
  // is -12 and `weightC` is -128, so the share is 4 / 16 and the answer (1, 0, 0).
  if (weightC <= 0 && d1 >= 0 && d3 <= 0 && d1 > d3) return vecMix(a, b, shareOf(d1, d1 - d3));
  if (weightB <= 0 && d2 >= 0 && d6 <= 0 && d2 > d6) return vecMix(a, c, shareOf(d2, d2 - d6));
  if (weightA <= 0 && d4 >= d3 && d5 >= d6) return vecMix(b, c, shareOf(d4 - d3, d4 - d3 + d5 - d6));
  const sum = weightA + weightB + weightC;
  return sum > 0 ? vecAdd(a, vecAdd(vecScale(vecSub(b, a), weightB / sum), vecScale(vecSub(c, a), weightC / sum))) : a;
}

function closestSegmentPoints([p1, q1]: Segment, [p2, q2]: Segment): readonly [Vec3, Vec3] {
  const [d1, d2, between] = [vecSub(q1, p1), vecSub(q2, p2), vecSub(p1, p2)];
  const [a, b, c, e, f] = [vecDot(d1, d1), vecDot(d1, d2), vecDot(d1, between), vecDot(d2, d2), vecDot(d2, between)];
  // The inner share is the nearest place on the first segment to the second's line, or 0 when they
  // are parallel. The second's share follows from it, and the first's is then worked out again,
  // since clamping the second may have moved it.
  const onSecond = shareOf(b * shareOf(b * f - c * e, a * e - b * b) + f, e);
  return [vecMix(p1, q1, shareOf(b * onSecond - c, a)), vecMix(p2, q2, onSecond)];
}

/** The border of the triangle counts; a segment in its plane doesn't. */
export function segmentTriangleHit([from, to]: Segment, triangle: Triangle): Vec3 | null {
  const [a, b, c] = triangle;
  const normal = vecCross(vecSub(b, a), vecSub(c, a));
  const [start, end] = [vecDot(normal, vecSub(from, a)), vecDot(normal, vecSub(to, a))];
  // Both are heights over the plane, scaled alike. The same sign means no crossing; equal ones
  // that get this far are both 0, as in the plane or for a triangle without area, and would divide
  // by 0 below.
  if (start * end > 0 || start === end) return null;
  // Heights of 3 and -1 put the crossing 3 / 4 of the way along.
  const point = vecMix(from, to, start / (start - end));
  const isInside = sidesOfTriangle(triangle).every(
    ([p, q]) => vecDot(vecCross(vecSub(q, p), vecSub(point, p)), normal) >= 0,
  );
  return isInside ? point : null;
}

export function triangleDistance(a: Triangle, b: Triangle): NearestPoints {
  const [sidesA, sidesB] = [sidesOfTriangle(a), sidesOfTriangle(b)];
  // Must come first: where one triangle pierces the other, their sides and corners may all be some
  // way apart, though the distance is 0.
  for (const [sides, other] of [
    [sidesA, b],
    [sidesB, a],
  ] as const) {
    for (const side of sides) {
      const hit = segmentTriangleHit(side, other);
      if (hit) return { distance: 0, pointA: hit, pointB: hit };
    }
  }
  let best: NearestPoints = { distance: Infinity, pointA: a[0], pointB: b[0] };
  const consider = (pointA: Vec3, pointB: Vec3): void => {
    const distance = vecDistance(pointA, pointB);
    if (distance < best.distance) best = { distance, pointA, pointB };
  };
  // Triangles that don't pierce each other are nearest between two sides or between a corner and a
  // face. This also finds 0 for overlapping ones in a common plane.
  for (const side of sidesA) {
    for (const other of sidesB) consider(...closestSegmentPoints(side, other));
    consider(side[0], closestPointOnTriangle(side[0], b));
  }
  for (const corner of b) consider(closestPointOnTriangle(corner, a), corner);
  return best;
}
