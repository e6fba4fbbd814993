import {
  vecAdd,
  vecCross,
  vecMidpoint,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

import type { Quad } from "./flat-shape.ts";

/** The two triangles of a line that is seen in its full width from the eye; the width is in millimetres. */
export function facingStrip(start: Vec3, end: Vec3, eye: Vec3, width: number): Float32Array {
  const middle = vecMidpoint(start, end);
  const side = vecScale(vecNormalize(vecCross(vecSub(end, start), vecSub(eye, middle))), width / 2);
  const [a, b, c, d] = [vecSub(start, side), vecAdd(start, side), vecAdd(end, side), vecSub(end, side)];
  return Float32Array.of(...a, ...b, ...c, ...a, ...c, ...d);
}

/** Two unit vectors across a direction. */
export function acrossDirection(direction: Vec3): { readonly u: Vec3; readonly v: Vec3 } {
  const u = vecNormalize(vecCross(Math.abs(direction[2]) >= 0.9 ? [1, 0, 0] : [0, 0, 1], direction));
  return { u, v: vecNormalize(vecCross(direction, u)) };
}

/** A square that faces the eye. */
export function facingSquare(center: Vec3, eye: Vec3, halfSize: number): Quad {
  const { u, v } = acrossDirection(vecNormalize(vecSub(eye, center)));
  const at = (a: number, b: number): Vec3 =>
    vecAdd(center, vecAdd(vecScale(u, a * halfSize), vecScale(v, b * halfSize)));
  return [at(-1, -1), at(1, -1), at(1, 1), at(-1, 1)];
}

export const quadTriangles = ([a, b, c, d]: Quad): Float32Array => Float32Array.of(...a, ...b, ...c, ...a, ...c, ...d);
