import { cross2, dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { curvePoint, curveTangent } from "#foundation/geometry/curves/curve.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { leftNormal } from "../left-normal.ts";

import { offsetChain } from "./offset-chain.ts";

/** How far a curve has to be offset to pass through a position; 0 for what is no curve. */
export function signedOffsetDistance(sketch: Sketch, curveId: string, position: Vec2): number {
  const curve = offsetChain(sketch, curveId, true)?.curves[0];
  if (!curve) return 0;
  if (curve.kind === "arc") return curve.r - dist2(curve.c, position);
  if (curve.kind === "line") return cross2(curveTangent(curve, 0), sub2(position, curve.a));
  const { t, point, distance } = closestPointOnCurve(curve, position);
  return cross2(curveTangent(curve, t), sub2(position, point)) < 0 ? -distance : distance;
}

/** Where a preview draws the arrow of a loop, and the direction of positive distances there. */
export function offsetArrow(sketch: Sketch, curveId: string): { readonly at: Vec2; readonly left: Vec2 } | undefined {
  const curve = offsetChain(sketch, curveId, true)?.curves[0];
  return curve && { at: curvePoint(curve, 0.5), left: leftNormal(curveTangent(curve, 0.5)) };
}
