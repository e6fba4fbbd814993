import type { Vec2 } from "#foundation/basics/math/vec2.ts";

/** The corners of a plate that slants towards its top and its bottom, as a gasket does, from its upper left on. */
export const shoulderedPlate: readonly Vec2[] = [
  [-20, 30],
  [20, 30],
  [50, 10],
  [50, -10],
  [20, -30],
  [-20, -30],
  [-50, -10],
  [-50, 10],
];
