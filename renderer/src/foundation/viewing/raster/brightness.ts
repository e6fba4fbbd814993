import { vecDot, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { GridCamera } from "./grid-camera.ts";

export const AMBIENT = 0.34;
export const KEY = 0.56;
export const HEADLIGHT = 0.14;
/** What is seen from behind, and so the inside of what a section cuts. */
export const BEHIND = 0.48;
export const BRIGHTEST = AMBIENT + KEY + HEADLIGHT;

/** Of a surface that is seen from its front; see `lightingAt`. */
export const frontBrightness = (lit: number, facing: number): number =>
  AMBIENT + KEY * Math.max(0, lit) + HEADLIGHT * Math.max(0, facing);

export const backBrightness = (lit: number, facing: number): number => BEHIND * frontBrightness(-lit, -facing);

/** The cosines between a surface's normal and the directions to the light and to the eye. */
export const lightingAt = (
  { light, eye, basis }: GridCamera,
  normal: Vec3,
  point: Vec3,
): readonly [lit: number, facing: number] => [
  vecDot(normal, light),
  vecDot(normal, eye ? vecNormalize(vecSub(eye, point)) : basis.back),
];
