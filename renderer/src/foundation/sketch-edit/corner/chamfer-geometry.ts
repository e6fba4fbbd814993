import { dist2 } from "#foundation/basics/math/vec2.ts";
import { curveLength } from "#foundation/geometry/curves/curve-measures.ts";
import { curvePoint, type Curve2D } from "#foundation/geometry/curves/curve.ts";

import type { SketchCorner } from "./analyse-corner.ts";
import { cutAt, type CornerCuts } from "./corner-cuts.ts";
import { firstRise } from "./first-rise.ts";

/** The ends of the chamfer line stand `size` away from the corner; nothing when a side doesn't reach so far. */
export function chamferGeometry({ sides }: SketchCorner, size: number): CornerCuts | undefined {
  const [first, second] = sides.map(({ curve }) => cutAt(curve, placeAtDistance(curve, size)));
  return first && second && [first, second];
}

/** The first place of a curve at a distance from its start, measured straight. */
function placeAtDistance(curve: Curve2D, distance: number): number | undefined {
  if (curve.kind === "line") return distance / curveLength(curve);
  if (curve.kind === "arc") {
    return distance < 2 * curve.r ? (2 * Math.asin(distance / (2 * curve.r))) / Math.abs(curve.sweep) : undefined;
  }
  const start = curvePoint(curve, 0);
  return firstRise((t) => dist2(curvePoint(curve, t), start) - distance);
}
