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
import type { Rgb } from "#view/render/frame.ts";

import { acrossDirection } from "./facing-shapes.ts";
import { FlatShape, type Quad } from "./flat-shape.ts";

/** The sides stay darker than the base, which has the full colour: any light would show the two alike from somewhere. */
const DARKEST = 0.5;
const BRIGHTEST = 0.88;

/** Its faces differ in brightness, and come in an order that needs no depth test. */
export function shadedPyramid(tip: Vec3, base: Quad, eye: Vec3, [red, green, blue]: Rgb): FlatShape {
  const [a, b, c, d] = base;
  const inside = vecScale(vecAdd(tip, vecAdd(a, c)), 1 / 3);
  const toEye = vecNormalize(vecSub(eye, inside));
  // From beside the pyramid as the eye sees it, so that its left and right differ wherever it points.
  const beside = vecCross(vecSub(tip, inside), toEye);
  const side = vecLength(beside) > 1e-6 ? vecNormalize(beside) : acrossDirection(toEye).u;
  const light = vecNormalize(vecAdd(toEye, vecScale(side, 0.8)));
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
    const brightness = first === tip ? DARKEST + (BRIGHTEST - DARKEST) * Math.max(0, vecDot(outwards, light)) : 1;
    return { corners, facing: vecDot(outwards, vecSub(eye, first)), brightness };
  });
  const shape = new FlatShape();
  for (const { corners, brightness } of faces.toSorted((one, other) => one.facing - other.facing)) {
    shape.add(corners, [red * brightness, green * brightness, blue * brightness], 1);
  }
  return shape;
}
