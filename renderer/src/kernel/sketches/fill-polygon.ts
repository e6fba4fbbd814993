import { angleOf } from "#foundation/basics/math/direction.ts";
import { cross2, dot2, length2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { bezierPoint } from "#foundation/geometry/curves/bezier.ts";
import type { BezierSegment } from "#foundation/geometry/curves/bezier.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { FULL_TURN, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import type { ProfileLoop } from "#foundation/model/profiles/sketch-profile.ts";

/** How far the polygon may leave the loop, in millimetres, and turn at one corner, in radians. */
const DEFLECTION = 0.02;
const CORNER_ANGLE = 0.1;
/** To a turn or a piece of a spline. Curves of more than some metres get coarser, or a typing error would fill the memory. */
const MOST_CORNERS = 1024;

/** The polygon that the loop is filled as. */
export const fillPolygon = ({ pieces }: ProfileLoop): [x: number, y: number][] =>
  pieces.flatMap(({ curve }) => polylineOf(curve).slice(0, -1)).map(([x, y]) => [x, y]);

function polylineOf(curve: Curve2D): readonly Vec2[] {
  if (curve.kind === "line") return [curve.a, curve.b];
  if (curve.kind === "bezier") return [...(curve.segs[0]?.slice(0, 1) ?? []), ...curve.segs.flatMap(pointsAfterStart)];
  const radius = curve.kind === "arc" ? curve.r : Math.max(curve.rx, curve.ry);
  const step = Math.min(CORNER_ANGLE, Math.sqrt((8 * DEFLECTION) / radius));
  return sampleCurve(curve, Math.max(FULL_TURN / MOST_CORNERS, step));
}

function pointsAfterStart(piece: BezierSegment): readonly Vec2[] {
  const legs = piece.slice(1).map((point, i) => sub2(point, piece[i] ?? point));
  let turn = 0;
  let bend = 0;
  for (const [i, leg] of legs.entries()) {
    const before = legs[i - 1] ?? leg;
    turn += angleOf([dot2(before, leg), Math.abs(cross2(before, leg))]);
    bend = Math.max(bend, length2(sub2(leg, before)));
  }
  // Between its ends a cubic piece leaves the chord by at most three quarters of its largest second difference.
  const wanted = Math.max(1, turn / CORNER_ANGLE, Math.sqrt((0.75 * bend) / DEFLECTION));
  const steps = Math.min(MOST_CORNERS, Math.ceil(wanted));
  return Array.from({ length: steps }, (_, k) => bezierPoint(piece, (k + 1) / steps));
}
