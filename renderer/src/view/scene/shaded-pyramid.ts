import { vecAdd, vecCross, vecDot, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Rgb } from "../render/frame.ts";

import { acrossDirection } from "./facing-shapes.ts";
import { FlatShape, type Quad } from "./flat-shape.ts";

const DARKEST = 0.5;

/** Its faces differ in brightness, and come in an order that needs no depth test. */
export function shadedPyramid(tip: Vec3, base: Quad, eye: Vec3, [red, green, blue]: Rgb): FlatShape {
  const [a, b, c, d] = base;
  const inside = vecScale(vecAdd(tip, vecAdd(a, c)), 1 / 3);
  const toEye = vecNormalize(vecSub(eye, inside));
  // From beside the eye, so that two faces which it sees alike still differ.
  const light = vecNormalize(vecAdd(toEye, vecScale(acrossDirection(toEye).u, 0.8)));
  const triangles = [
    [tip, a, b],
    [tip, b, c],
    [tip, c, d],
    [tip, d, a],
    [a, b, c],
    [a, c, d],
  ] as const;
  const faces = triangles.map((corners) => {
    const [first, second, third] = corners;
    const normal = vecNormalize(vecCross(vecSub(second, first), vecSub(third, first)));
    const outwards = vecScale(normal, Math.sign(vecDot(normal, vecSub(first, inside))));
    return { corners, facing: vecDot(outwards, vecSub(eye, first)), lit: Math.max(0, vecDot(outwards, light)) };
  });
  const shape = new FlatShape();
  for (const { corners, lit } of faces.toSorted((one, other) => one.facing - other.facing)) {
    const brightness = DARKEST + (1 - DARKEST) * lit;
    shape.add(corners, [red * brightness, green * brightness, blue * brightness], 1);
  }
  return shape;
}
