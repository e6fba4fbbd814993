import { clamp } from "#foundation/basics/math/clamp.ts";

import type { CurvatureRange, Rgb } from "./frame.ts";

interface CurvatureHue {
  readonly middle: Rgb;
  /** For the tightest radius, and all below. */
  readonly strong: Rgb;
}

/** Warm where the surface bulges outwards, cold where it is hollow. */
export const CURVATURE_COLOURS: { readonly flat: Rgb } & Readonly<Record<"convex" | "concave", CurvatureHue>> = {
  flat: [0.55, 0.62, 0.55],
  convex: { middle: [0.95, 0.85, 0.25], strong: [0.9, 0.2, 0.15] },
  concave: { middle: [0.25, 0.8, 0.9], strong: [0.15, 0.3, 0.9] },
};

/** For a model whose box has this diagonal. */
export function curvatureRange(size: number): CurvatureRange {
  const max = clamp(size, 20, 1000);
  return { min: Math.max(0.2, max / 400), max };
}

/** From 0 for the widest radius to 1 for the tightest, in equal steps for equal ratios. */
export function curvatureLevel(curvature: number, { min, max }: CurvatureRange): number {
  const amount = Math.abs(curvature);
  if (amount < 1e-12) return 0;
  return clamp((Math.log10(max) + Math.log10(amount)) / (Math.log10(max) - Math.log10(min)), 0, 1);
}

const mix = (from: Rgb, to: Rgb, share: number): Rgb => [
  from[0] + share * (to[0] - from[0]),
  from[1] + share * (to[1] - from[1]),
  from[2] + share * (to[2] - from[2]),
];

/** What the shader shows for a curvature in 1/mm, which is negative in hollows. */
export function curvatureColour(curvature: number, range: CurvatureRange): Rgb {
  const level = curvatureLevel(curvature, range);
  const { middle, strong } = curvature > 0 ? CURVATURE_COLOURS.convex : CURVATURE_COLOURS.concave;
  return level < 0.5 ? mix(CURVATURE_COLOURS.flat, middle, 2 * level) : mix(middle, strong, 2 * level - 1);
}
