import { cross2, dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Box2 } from "#foundation/basics/math/vec2.ts";

import { bezierPoint, controlPointBox } from "./bezier.ts";
import type { BezierSegment } from "./bezier.ts";
import { curvePoint, type Curve2D } from "./curve.ts";
import { polylineLength } from "./polyline.ts";

const SAMPLE_STEP = Math.PI / 48;
const SAMPLES_PER_BEND = 16;

/** Points along the curve, both ends included; `step` is the largest angle between those of arcs and ellipses. */
export function sampleCurve(curve: Curve2D, step = SAMPLE_STEP): Vec2[] {
  if (curve.kind === "line") return [curve.a, curve.b];
  if (curve.kind === "bezier") return sampleSegments(curve.segs);
  const intervals = Math.max(2, Math.ceil(Math.abs(curve.sweep) / step));
  return Array.from({ length: intervals + 1 }, (_, k) => curvePoint(curve, k / intervals));
}

function sampleSegments(segments: readonly BezierSegment[]): Vec2[] {
  const start = segments[0]?.[0];
  const points = start ? [start] : [];
  for (const segment of segments) {
    const intervals = segment.length === 2 ? 1 : SAMPLES_PER_BEND;
    for (let k = 1; k <= intervals; k++) points.push(bezierPoint(segment, k / intervals));
  }
  return points;
}

/** For ellipses and Beziers the length of the polyline that `sampleCurve` gives. */
export function curveLength(curve: Curve2D): number {
  if (curve.kind === "line") return dist2(curve.a, curve.b);
  if (curve.kind === "arc") return Math.abs(curve.sweep) * curve.r;
  return polylineLength(sampleCurve(curve));
}

/** A box for early rejection: cheap to find and enclosing, but only for lines tight. */
export function curveBounds(curve: Curve2D): Box2 {
  if (curve.kind === "bezier") return controlPointBox(curve.segs);
  if (curve.kind === "line") {
    const { a, b } = curve;
    return [Math.min(a[0], b[0]), Math.min(a[1], b[1]), Math.max(a[0], b[0]), Math.max(a[1], b[1])];
  }
  const [x, y] = curve.c;
  const r = curve.kind === "arc" ? curve.r : Math.max(curve.rx, curve.ry);
  return [x - r, y - r, x + r, y + r];
}

/** The curve's share in the area of a loop: summed over a closed chain, positive when that runs counter-clockwise. */
export function curveAreaTerm(curve: Curve2D): number {
  if (curve.kind === "line") return cross2(curve.a, curve.b) / 2;
  if (curve.kind === "bezier") return curve.segs.reduce((sum, segment) => sum + segmentAreaTerm(segment), 0);
  const chord = sub2(curvePoint(curve, 1), curvePoint(curve, 0));
  const radii = curve.kind === "arc" ? curve.r * curve.r : curve.rx * curve.ry;
  return (cross2(curve.c, chord) + radii * curve.sweep) / 2;
}

/**
 * Exact for every degree: the integral of a product of Bernstein polynomials is a ratio of binomial coefficients,
 * found here from that of the neighbouring product.
 */
function segmentAreaTerm(points: BezierSegment): number {
  const degree = points.length - 1;
  let sum = 0;
  let firstWeight = 1;
  for (let i = 0; i <= degree; i++) {
    const point = points[i];
    let weight = firstWeight;
    for (let j = 0; j < degree; j++) {
      const from = points[j];
      const to = points[j + 1];
      if (point && from && to) sum += weight * cross2(point, sub2(to, from));
      weight *= ((degree - 1 - j) * (i + j + 1)) / ((j + 1) * (2 * degree - 1 - i - j));
    }
    firstWeight *= (degree - i) / (2 * degree - 1 - i);
  }
  return sum / 4;
}
