import { add2, cross2, dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve, curveParameterOf } from "#foundation/geometry/curves/closest-point.ts";
import {
  curvePoint,
  curveTangent,
  type ArcCurve,
  type Curve2D,
  type LineCurve,
} from "#foundation/geometry/curves/curve.ts";

import { extendedMeetings } from "../extended-meetings.ts";
import { leftNormal } from "../left-normal.ts";
import { offsetLineOrArc } from "../offset/offset-piece.ts";

import type { SketchCorner } from "./analyse-corner.ts";
import { cutAt, type CornerCuts } from "./corner-cuts.ts";
import { firstRise } from "./first-rise.ts";

export interface FilletGeometry {
  readonly cuts: CornerCuts;
  readonly center: Vec2;
}

/** An arc of that radius that both sides run into smoothly; nothing when none fits between them. */
export function filletGeometry(corner: SketchCorner, radius: number): FilletGeometry | undefined {
  const [{ curve: first }, { curve: second }] = corner.sides;
  const inwards = corner.turn * radius;
  if (isLineOrArc(second)) {
    if (isLineOrArc(first) && !corner.isCusp) return exactFillet(first, second, inwards);
    return scannedFillet(first, second, inwards);
  }
  // The nearest place is found faster on a line or an arc.
  const fillet = scannedFillet(second, first, -inwards);
  return fillet && { ...fillet, cuts: [fillet.cuts[1], fillet.cuts[0]] };
}

const isLineOrArc = (curve: Curve2D): curve is LineCurve | ArcCurve => curve.kind === "line" || curve.kind === "arc";

/** The centre lies on both sides once they are moved inwards by the radius. */
function exactFillet(
  first: LineCurve | ArcCurve,
  second: LineCurve | ArcCurve,
  inwards: number,
): FilletGeometry | undefined {
  const [moved, other] = [offsetLineOrArc(first, inwards), offsetLineOrArc(second, -inwards)];
  if (!moved || !other) return undefined;
  const corner = curvePoint(first, 0);
  const fillets = extendedMeetings(moved, other).flatMap((center) => {
    const [start, end] = [first, second].map((curve) => cutAt(curve, curveParameterOf(curve, center)));
    return start && end ? [{ cuts: [start, end] as const, center }] : [];
  });
  return fillets.toSorted((one, another) => dist2(one.center, corner) - dist2(another.center, corner))[0];
}

/**
 * Moves a circle of the wanted size along the first curve until it touches the second. `inwards` is its radius, positive
 * when the circle lies to the left of the first curve.
 */
function scannedFillet(first: Curve2D, second: Curve2D, inwards: number): FilletGeometry | undefined {
  const radius = Math.abs(inwards);
  const centerAt = (t: number) => add2(curvePoint(first, t), scale2(leftNormal(curveTangent(first, t)), inwards));
  let known = { center: curvePoint(first, 0), gap: 0 };
  const t = firstRise((place) => {
    const center = centerAt(place);
    // The gap changes by no more than the circle has moved: only where it may have closed is it measured again.
    if (dist2(center, known.center) >= Math.abs(known.gap)) {
      known = { center, gap: closestPointOnCurve(second, center).distance - radius };
    }
    return known.gap;
  });
  if (t === undefined) return undefined;
  const center = centerAt(t);
  const foot = closestPointOnCurve(second, center);
  const [start, end] = [cutAt(first, t), cutAt(second, foot.t)];
  const isInside = cross2(curveTangent(second, foot.t), sub2(center, foot.point)) * inwards < 0;
  const touches = Math.abs(foot.distance - radius) < 100 * Math.max(1e-6, radius * 1e-6);
  return start && end && isInside && touches ? { cuts: [start, end], center } : undefined;
}
