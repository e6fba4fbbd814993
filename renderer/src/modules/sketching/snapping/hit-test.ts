import { dist2, length2, type Vec2 } from "#foundation/basics/math/vec2.ts";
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

/** What lies at a position. Points win over curves. */
export function hitTestSketch(
  sketch: Sketch,
  pos: Vec2,
  mmPerPx: number,
  { points = true, origin = false }: HitOptions = {},
): SketchHit | null {
  const point = points && nearestWithin(pointTargets(sketch), POINT_HIT_PX * mmPerPx, (at) => dist2(at.pos, pos));
  if (point) return { kind: "point", id: point.id };
  if (origin && length2(pos) <= POINT_HIT_PX * mmPerPx) return { kind: "point", id: ORIGIN_POINT_ID };
  const radius = CURVE_HIT_PX * mmPerPx;
  const found = nearestCurve(curvesNear(sketch, pos, radius), pos, radius);
  return found ? { kind: "curve", id: found.piece.entityId } : null;
}
