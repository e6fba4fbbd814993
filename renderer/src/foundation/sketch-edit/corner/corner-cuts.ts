import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint, type Curve2D } from "#foundation/geometry/curves/curve.ts";

/** Where the side of a corner is cut off. */
export interface CornerCut {
  /** Along the side's curve, from the corner. */
  readonly t: number;
  readonly point: Vec2;
}

export type CornerCuts = readonly [first: CornerCut, second: CornerCut];

/** Nothing at the ends of the side or beyond: something has to be cut off, and something has to stay. */
export const cutAt = (curve: Curve2D, t: number | undefined): CornerCut | undefined =>
  t !== undefined && t > 1e-6 && t < 1 - 1e-6 ? { t, point: curvePoint(curve, t) } : undefined;
