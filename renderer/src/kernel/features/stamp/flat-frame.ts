import { directionAt } from "#foundation/basics/math/direction.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecCross, vecDot, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** Space seen along an axis: every point has a place in the plane across the axis, and a height. */
export interface FlatFrame {
  readonly axis: Vec3;
  readonly flat: (point: Vec3) => Vec2;
  readonly height: (point: Vec3) => number;
  readonly at: (place: Vec2, height: number) => Vec3;
}

/** Aslant, so that a line along one of its axes meets no corner of a part that someone has drawn. */
const SKEW = directionAt(0.6437);

export function frameAlong(axis: Vec3): FlatFrame {
  const side = vecNormalize(vecCross(axis, Math.abs(axis[0]) < 0.7 ? [1, 0, 0] : [0, 1, 0]));
  const u = vecAdd(vecScale(side, SKEW[0]), vecScale(vecCross(axis, side), SKEW[1]));
  const v = vecCross(axis, u);
  return {
    axis,
    flat: (point) => [vecDot(u, point), vecDot(v, point)],
    height: (point) => vecDot(axis, point),
    at: ([x, y], height) => vecAdd(vecAdd(vecScale(u, x), vecScale(v, y)), vecScale(axis, height)),
  };
}
