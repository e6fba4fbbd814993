import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import {
  curveCurvature,
  curvePoint,
  curveTangent,
  type ArcCurve,
  type BezierCurve,
  type Curve2D,
  type EllipseCurve,
  type LineCurve,
} from "#foundation/geometry/curves/curve.ts";
import { fitSplineBeziers } from "#foundation/geometry/curves/fit-spline.ts";

import { leftNormal } from "../left-normal.ts";

import { fitHandles } from "./fit-handles.ts";
import { offsetSampleParameters } from "./sample-parameters.ts";

export type OffsetPiece = LineCurve | ArcCurve | BezierCurve;

/**
 * The curve that runs beside another, to its left at a positive distance; nothing where it would shrink to a point or
 * fold. What isn't a line or an arc gives a spline, one piece between two samples.
 */
export const offsetCurvePiece = (curve: Curve2D, distance: number): OffsetPiece | undefined =>
  curve.kind === "line" || curve.kind === "arc" ? offsetLineOrArc(curve, distance) : offsetSpline(curve, distance);

export function offsetLineOrArc(curve: LineCurve | ArcCurve, distance: number): LineCurve | ArcCurve | undefined {
  if (curve.kind === "arc") {
    const r = curve.r - (curve.sweep < 0 ? -distance : distance);
    return r > 1e-9 ? { ...curve, r } : undefined;
  }
  const shift = scale2(leftNormal(curveTangent(curve, 0)), distance);
  return { kind: "line", a: add2(curve.a, shift), b: add2(curve.b, shift) };
}

function offsetSpline(curve: EllipseCurve | BezierCurve, distance: number): BezierCurve | undefined {
  const points: Vec2[] = [];
  for (const t of offsetSampleParameters(curve)) {
    if (distance * curveCurvature(curve, t) >= 1 - 1e-6) return undefined;
    points.push(add2(curvePoint(curve, t), scale2(leftNormal(curveTangent(curve, t)), distance)));
  }
  const handles = fitHandles(points, curveTangent(curve, 0), curveTangent(curve, 1));
  return { kind: "bezier", segs: fitSplineBeziers(points, handles) };
}
