import type { RenderFrame } from "../render/frame.ts";

/** The radii between which a model of this size shows different colours of curvature, in millimetres. */
export function curvatureRange(size: number): NonNullable<RenderFrame["curvatureRange"]> {
  const max = Math.min(Math.max(size, 20), 1000);
  return { min: Math.max(0.2, max / 400), max };
}
