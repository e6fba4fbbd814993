import { add2, scale2 } from "#foundation/basics/math/vec2.ts";
import { curveAreaTerm, curveLength, sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { curvePoint, curveTangent, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { windingNumber } from "#foundation/geometry/curves/polygon.ts";
import { curveSegment } from "#foundation/geometry/curves/sub-curve.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { leftNormal } from "../left-normal.ts";

import { offsetChain } from "./offset-chain.ts";

/** How far beside a curve is looked, as a part of its length. */
const ASIDE = 1e-4;

/**
 * The sign of the distances that move a curve out of the loop that it is part of; 0 when it is part of none. Where the
 * loop crosses itself, the lobe of the curve counts.
 */
export function offsetOutsideSign(sketch: Sketch, curveId: string, single = false): -1 | 0 | 1 {
  const chain = offsetChain(sketch, curveId, single);
  const curve = offsetChain(sketch, curveId, true)?.curves[0];
  return chain?.isClosed && curve ? outsideOf(chain.curves)(curve) : 0;
}

/** Of a closed loop whose lobes all lie on one side of it: the sign of what it encloses on its left; 0 of others. */
export function loopSense(curves: readonly Curve2D[]): -1 | 0 | 1 {
  const outside = outsideOf(curves);
  const sense = loopArea(curves) > 0 ? 1 : -1;
  return curves.every((curve) => outside(curve) === -sense) ? sense : 0;
}

export const loopArea = (curves: readonly Curve2D[]): number =>
  curves.reduce((sum, curve) => sum + curveAreaTerm(curve), 0);

function outsideOf(loop: readonly Curve2D[]): (curve: Curve2D) => -1 | 1 {
  // In halves, so that the middle of an arc is a corner of the polygon, and no chord cuts it off.
  const polygon = loop
    .flatMap((curve) => [curveSegment(curve, 0, 0.5), curveSegment(curve, 0.5, 1)])
    .flatMap((half) => sampleCurve(half));
  return (curve) => {
    const aside = scale2(leftNormal(curveTangent(curve, 0.5)), ASIDE * curveLength(curve));
    // To the right of the curve the loop winds once less around.
    return windingNumber(add2(curvePoint(curve, 0.5), aside), polygon) > 0 ? -1 : 1;
  };
}
