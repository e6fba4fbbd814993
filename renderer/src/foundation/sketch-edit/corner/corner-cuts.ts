import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint, type Curve2D } from "#foundation/geometry/curves/curve.ts";

/** Where the side of a corner is cut off. */
export interface CornerCut {
  /** Along the side's curve, from the corner. */
  readonly t: number;
  readonly point: Vec2;
}

export type CornerCuts = readonly [first: CornerCut, second: CornerCut];

/** Millimetres: of a shorter rest nobody could tell the direction any more, and no later size could be solved. */
const LEAST_REST = 1e-3;

/** Nothing at the ends of the side or beyond: something has to be cut off, and something has to stay. */
export function cutAt(curve: Curve2D, t: number | undefined): CornerCut | undefined {
  if (t === undefined || !(t > 1e-6 && t < 1 - 1e-6)) return undefined;
  const point = curvePoint(curve, t);
  return dist2(point, curvePoint(curve, 1)) < LEAST_REST ? undefined : { t, point };
}
