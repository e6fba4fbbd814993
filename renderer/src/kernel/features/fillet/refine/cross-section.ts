import {
  vecAdd,
  vecDistance,
  vecDot,
  vecLength,
  vecMidpoint,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

/** Where a fillet meets its two faces, with the unit directions in which it leaves them. */
export interface CrossSection {
  readonly start: Vec3;
  readonly startDirection: Vec3;
  readonly end: Vec3;
  readonly endDirection: Vec3;
}

/** How near the inner poles come to the corner, as fractions of the way there. */
const INNER_POLES = [0.3, 0.6];

/** Where the two directions meet, which is where the edge was; halfway between them when they pass each other. */
export function cornerOf({ start, startDirection, end, endDirection }: CrossSection): Vec3 {
  const gap = vecSub(end, start);
  const [alongStart, alongEnd] = [vecDot(gap, startDirection), vecDot(gap, endDirection)];
  const cosine = vecDot(startDirection, endDirection);
  const determinant = 1 - cosine ** 2;
  const half = vecLength(gap) / 2;
  const [a, b] =
    determinant <= 1e-12
      ? [half, half]
      : [(alongStart - cosine * alongEnd) / determinant, (cosine * alongStart - alongEnd) / determinant];
  const onStart = vecAdd(start, vecScale(startDirection, a));
  const onEnd = vecAdd(end, vecScale(endDirection, b));
  return vecMidpoint(onStart, onEnd);
}

/** The poles of a Bézier curve that leaves both faces without bending, so that light runs over the borders evenly. */
export function evenlyBentPoles(section: CrossSection): readonly Vec3[] {
  const { start, startDirection, end, endDirection } = section;
  const corner = cornerOf(section);
  const [fromStart, fromEnd] = [vecDistance(corner, start), vecDistance(corner, end)];
  const startPoles = INNER_POLES.map((part) => vecAdd(start, vecScale(startDirection, part * fromStart)));
  const endPoles = INNER_POLES.map((part) => vecAdd(end, vecScale(endDirection, part * fromEnd)));
  return [start, ...startPoles, ...endPoles.toReversed(), end];
}
