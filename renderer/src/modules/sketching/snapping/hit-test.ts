import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import type { LineCurve } from "#foundation/geometry/curves/curve.ts";
import { ORIGIN_POINT_ID, type Sketch } from "#foundation/model/sketch/sketch.ts";

import type { SketchHit } from "../tools/sketch-tool-event.ts";

import { nearestWithin } from "./nearest.ts";
import { curvesNear, nearestCurve, pointTargets } from "./sketch-targets.ts";
import { CURVE_HIT_PX, POINT_HIT_PX } from "./tolerances.ts";

interface HitOptions {
  readonly points?: boolean;
  /** The origin is no item that could be selected, but it can be measured from. */
  readonly origin?: boolean;
}

/** What lies at a position. Points win over curves, but the ends of a line don't win over its middle. */
export function hitTestSketch(
  sketch: Sketch,
  pos: Vec2,
  mmPerPx: number,
  { points = true, origin = false }: HitOptions = {},
): SketchHit | null {
  const radius = CURVE_HIT_PX * mmPerPx;
  const near = curvesNear(sketch, pos, radius);
  const meant = near.flatMap(({ curve }) => (curve.kind === "line" && isInMiddle(curve, pos, radius) ? [curve] : []));
  const isEnd = (at: Vec2): boolean => meant.some(({ a, b }) => Math.min(dist2(at, a), dist2(at, b)) < dist2(at, pos));
  const distanceTo = (at: Vec2): number => (isEnd(at) ? Infinity : dist2(at, pos));

  const point = points && nearestWithin(pointTargets(sketch), POINT_HIT_PX * mmPerPx, (at) => distanceTo(at.pos));
  if (point) return { kind: "point", id: point.id };
  if (origin && distanceTo([0, 0]) <= POINT_HIT_PX * mmPerPx) return { kind: "point", id: ORIGIN_POINT_ID };
  const found = nearestCurve(near, pos, radius);
  return found ? { kind: "curve", id: found.piece.entityId } : null;
}

/** In its middle third, where nobody aims at an end, however short the line is on the screen. */
function isInMiddle(line: LineCurve, pos: Vec2, radius: number): boolean {
  const { t, distance } = closestPointOnCurve(line, pos);
  return distance <= radius && Math.abs(t - 0.5) <= 1 / 6;
}
