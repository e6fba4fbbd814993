import { angleOf, directionAt } from "#foundation/basics/math/direction.ts";
import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, cross2, dist2, length2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import {
  bezierDerivative,
  bezierPoint,
  bezierSecondDerivative,
  controlPointBox,
  mixPoints,
  type BezierSegment,
} from "./bezier.ts";

export interface LineCurve {
  readonly kind: "line";
  readonly a: Vec2;
  readonly b: Vec2;
}

/** Starts at angle `a0` and turns by `sweep`, positive counter-clockwise; both in radians. */
export interface ArcCurve {
  readonly kind: "arc";
  readonly c: Vec2;
  readonly r: number;
  readonly a0: number;
  readonly sweep: number;
}

/** `rot` turns its own x axis. */
export interface Ellipse {
  readonly c: Vec2;
  readonly rx: number;
  readonly ry: number;
  readonly rot: number;
}

/** `a0` and `sweep` are eccentric angles. */
export interface EllipseCurve extends Ellipse {
  readonly kind: "ellipse";
  readonly a0: number;
  readonly sweep: number;
}

/** A chain of pieces, each with an equal share of the parameter whatever its length. */
export interface BezierCurve {
  readonly kind: "bezier";
  readonly segs: readonly BezierSegment[];
}

/** A curve in the plane of a sketch; its parameter runs from 0 to 1. */
export type Curve2D = LineCurve | ArcCurve | EllipseCurve | BezierCurve;

/** The length within which curves count as touching, unless the caller scales it. */
export const INTERSECTION_TOLERANCE = 1e-6;
export const FULL_TURN = 2 * Math.PI;

/** The same direction in [0, 2π). */
export function normalizeAngle(angle: number): number {
  const rest = angle % FULL_TURN;
  return rest < 0 ? rest + FULL_TURN : rest;
}

/** `angle` is eccentric, like `a0`. */
export function ellipsePointAtAngle(ellipse: Ellipse, angle: number): Vec2 {
  const direction = directionAt(angle);
  return add2(ellipse.c, rotate2([ellipse.rx * direction[0], ellipse.ry * direction[1]], ellipse.rot));
}

/** The eccentric angle at which the ellipse passes through `point`, or the angle of its direction when it doesn't. */
export function ellipseAngleOf({ c, rx, ry, rot }: Ellipse, point: Vec2): number {
  const [x, y] = rotate2(sub2(point, c), -rot);
  return angleOf([x / (rx || 1), y / (ry || 1)]);
}

/** The piece that `t` falls into, and the parameter within it. */
export function bezierSegmentAt({ segs }: BezierCurve, t: number): { segment: BezierSegment; s: number } {
  const place = Math.min(Math.max(t, 0), 1) * segs.length;
  const index = Math.min(Math.floor(place), segs.length - 1);
  return { segment: segs[index] ?? [], s: place - index };
}

/** Outside [0, 1] lines, arcs and ellipses run on, and a Bezier stays at its ends. */
export function curvePoint(curve: Curve2D, t: number): Vec2 {
  if (curve.kind === "line") return mixPoints(curve.a, curve.b, t);
  if (curve.kind === "bezier") {
    const { segment, s } = bezierSegmentAt(curve, t);
    return bezierPoint(segment, s);
  }
  const angle = curve.a0 + curve.sweep * t;
  if (curve.kind === "ellipse") return ellipsePointAtAngle(curve, angle);
  return add2(curve.c, scale2(directionAt(angle), curve.r));
}

/** With respect to the parameter, so its length is the speed along the curve. */
export function curveDerivative(curve: Curve2D, t: number): Vec2 {
  if (curve.kind === "line") return sub2(curve.b, curve.a);
  if (curve.kind === "bezier") {
    const { segment, s } = bezierSegmentAt(curve, t);
    return scale2(bezierDerivative(segment, s), curve.segs.length);
  }
  const turned = scale2(directionAt(curve.a0 + curve.sweep * t), curve.sweep);
  if (curve.kind === "ellipse") return rotate2([-curve.rx * turned[1], curve.ry * turned[0]], curve.rot);
  return [-curve.r * turned[1], curve.r * turned[0]];
}

export function curveSecondDerivative(curve: Curve2D, t: number): Vec2 {
  if (curve.kind === "line") return [0, 0];
  if (curve.kind === "bezier") {
    const { segment, s } = bezierSegmentAt(curve, t);
    return scale2(bezierSecondDerivative(segment, s), curve.segs.length * curve.segs.length);
  }
  const inward = scale2(directionAt(curve.a0 + curve.sweep * t), -curve.sweep * curve.sweep);
  if (curve.kind === "ellipse") return rotate2([curve.rx * inward[0], curve.ry * inward[1]], curve.rot);
  return scale2(inward, curve.r);
}

/** The unit direction of travel; zero only for a line of no length. */
export function curveTangent(curve: Curve2D, t: number): Vec2 {
  if (curve.kind === "line") return normalize2(sub2(curve.b, curve.a));
  if (curve.kind === "arc") {
    const outward = directionAt(curve.a0 + curve.sweep * t);
    return curve.sweep < 0 ? [outward[1], -outward[0]] : [-outward[1], outward[0]];
  }
  const derivative = curveDerivative(curve, t);
  if (length2(derivative) > 1e-12) return normalize2(derivative);
  return tangentAtRest(curve, t);
}

/** Where a curve comes to rest, as at a control point that stands twice, its neighbourhood shows the direction. */
function tangentAtRest(curve: Curve2D, t: number): Vec2 {
  const step = sub2(curvePoint(curve, Math.min(1, t + 1e-6)), curvePoint(curve, Math.max(0, t - 1e-6)));
  if (length2(step) > 0) return normalize2(step);
  const bend = curveSecondDerivative(curve, t);
  if (length2(bend) === 0) return [1, 0];
  return normalize2(t >= 1 ? scale2(bend, -1) : bend);
}

/** Positive where the curve turns counter-clockwise. */
export function curveCurvature(curve: Curve2D, t: number): number {
  if (curve.kind === "line") return 0;
  if (curve.kind === "arc") return (curve.sweep < 0 ? -1 : 1) / curve.r;
  let place = t;
  let derivative = curveDerivative(curve, place);
  if (length2(derivative) < 1e-9) {
    place += t >= 1 ? -1e-4 : 1e-4;
    derivative = curveDerivative(curve, place);
  }
  const speed = length2(derivative);
  if (speed <= 1e-12) return 0;
  return cross2(derivative, curveSecondDerivative(curve, place)) / (speed * speed * speed);
}

const isFullTurn = (sweep: number): boolean => Math.abs(Math.abs(sweep) - FULL_TURN) < 1e-12;

export const isFullCircle = (curve: Curve2D): boolean => curve.kind === "arc" && isFullTurn(curve.sweep);

export function isClosedCurve(curve: Curve2D): boolean {
  if (curve.kind === "line") return false;
  if (curve.kind !== "bezier") return isFullTurn(curve.sweep);
  const start = curve.segs[0]?.[0];
  const end = curve.segs.at(-1)?.at(-1);
  if (!start || !end) return false;
  const [minX, minY, maxX, maxY] = controlPointBox(curve.segs);
  return dist2(start, end) <= 1e-9 * Math.max(1, maxX - minX, maxY - minY);
}
