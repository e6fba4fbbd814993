import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** Red, green and blue from 0 to 1, for the view and its legend. */
export const OVERLAY_COLOURS = {
  overhangAtLimit: [0.96, 0.62, 0.04],
  overhangFlat: [0.86, 0.15, 0.15],
  thinWall: [0.66, 0.33, 0.97],
  clearance: [0.98, 0.45, 0.09],
  overlap: [0.94, 0.17, 0.42],
  buildVolume: [0.23, 0.51, 0.96],
  preview: [0.13, 0.77, 0.37],
} as const satisfies Record<string, Vec3>;
