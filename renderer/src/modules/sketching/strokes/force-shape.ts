/*
 * Builds the asked-for segment from three places on the stroke: both ends and the middle of its
 * length. An arc falls back to the chord when the middle lies too close to it or no circle is
 * found.
 */
import { DEGREE } from "#foundation/basics/math/angles.ts";
import { angleOf } from "#foundation/basics/math/direction.ts";
import { dist2, sub2 } from "#foundation/basics/math/vec2.ts";
import { circleThrough3 } from "#foundation/geometry/curves/circle-through-3.ts";
import { normalizeAngle } from "#foundation/geometry/curves/curve.ts";
import { polylineLength } from "#foundation/geometry/curves/polyline.ts";
import { isCounterClockwise } from "#foundation/sketch-edit/shapes/arc.ts";
import { distanceToSegment } from "#view/picking/ray-picks.ts";

import { resampleStroke, sampleAt, type Stroke } from "./stroke-geometry.ts";
import { arcShape, lineShape, MIN_STROKE_PX, TOO_SHORT, type StrokeShape } from "./stroke-shape.ts";

export type SegmentKind = "line" | "arc";

/** A line or an arc between the stroke's ends, whatever it looks like; but a straight stroke is no arc. */
export function recognizeStrokeAs(stroke: Stroke, kind: SegmentKind, unitPerPx = 1): StrokeShape {
  const shortest = MIN_STROKE_PX * unitPerPx;
  if (polylineLength(stroke) < shortest) return TOO_SHORT;
  const [start, end] = [sampleAt(stroke, 0), sampleAt(stroke, -1)];
  const chord = dist2(start, end);
  // A long loop passes the length test, yet its ends may nearly meet and give no usable chord.
  if (chord < shortest) return { kind: "none", reason: "Too short to be a line." };
  const middle = sampleAt(resampleStroke(stroke, 3), 1);
  // A chord of 200 pixels needs a bulge of 4; up to 100 pixels the floor of 2 holds.
  const bulges = kind === "arc" && distanceToSegment(middle, start, end) >= Math.max(2 * unitPerPx, 0.02 * chord);
  const circle = bulges && circleThrough3(start, middle, end);
  if (!circle) return lineShape(start, end);
  const leftwards = normalizeAngle(angleOf(sub2(end, circle.c)) - angleOf(sub2(start, circle.c))) / DEGREE;
  // Clockwise sweeps are negative: from (100, 0) by (0, -100) to (-100, 0) it is 180 - 360 = -180.
  return arcShape(circle.c, circle.r, start, end, isCounterClockwise(start, middle, end) ? leftwards : leftwards - 360);
}
