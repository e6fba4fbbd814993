/*
 * Finds touched curves by comparing straight spans: a box query narrows the candidates, then each
 * sampled curve is tested against the stroke.
 */
import { cross2, sub2 } from "#foundation/basics/math/vec2.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { spansBetween, type Span } from "#foundation/geometry/curves/polyline.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { distanceToSegment } from "#view/picking/ray-picks.ts";

import { curvesNearBox } from "../snapping/sketch-targets.ts";

import type { Stroke } from "./stroke-geometry.ts";

/** The ids of the curves that the stroke crosses or comes near. */
export function curvesUnderStroke(sketch: Sketch, stroke: Stroke, tolerance: number): readonly string[] {
  const drawn = spansBetween(stroke);
  // Spans cross only if each straddles the other, since one test alone asks about the endless line
  // through a span.
  const touched = curvesNearBox(sketch, controlPointBox([stroke]), tolerance).filter(({ curve }) =>
    spansBetween(sampleCurve(curve)).some((a) =>
      drawn.some((b) => (straddles(a, b) && straddles(b, a)) || Math.min(endGap(a, b), endGap(b, a)) <= tolerance),
    ),
  );
  return [...new Set(touched.map(({ entityId }) => entityId))];
}

/** The ends of `a` lie on opposite sides of `b`. */
function straddles(a: Span, b: Span): boolean {
  const along = sub2(b.to, b.from);
  // An end exactly on the line gives 0 and doesn't straddle; if it lies on the span itself, its
  // end gap of 0 still counts.
  return cross2(along, sub2(a.from, b.from)) * cross2(along, sub2(a.to, b.from)) < 0;
}

/**
 * Spans that don't cross are closest at an end of one of them, so the caller measures both ways.
 */
const endGap = (a: Span, { from, to }: Span): number =>
  Math.min(distanceToSegment(a.from, from, to), distanceToSegment(a.to, from, to));
