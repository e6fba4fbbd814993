import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { Relief } from "#modules/relief/relief.ts";

/** In the plane XY from the origin on, a sample each millimetre, without outline. */
export const reliefOf = (
  nx: number,
  ny: number,
  height: (i: number, j: number) => number,
  more: Partial<Relief> = {},
): Relief => ({
  frame: principalPlaneFrame("XY", 0),
  outline: [],
  base: 4,
  nx,
  ny,
  px: 1,
  u0: 0,
  v0: 0,
  heights: new Float32Array(nx * ny).map((_, k) => height(k % nx, Math.floor(k / nx))),
  log: [],
  ...more,
});

export const roundLoop = (u: number, v: number, radius: number, corners = 64): readonly Vec2[] =>
  Array.from({ length: corners }, (_, k) => [
    u + radius * Math.cos((2 * Math.PI * k) / corners),
    v + radius * Math.sin((2 * Math.PI * k) / corners),
  ]);

/** As a parameter of the agent API, with a corner at (from, from) and the opposite one at (to, to). */
export const square = (from: number, to: number) => ({
  polygons: [
    [
      [from, from],
      [to, from],
      [to, to],
      [from, to],
    ],
  ],
});
