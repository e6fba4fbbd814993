import { toRadians } from "#foundation/basics/math/angles.ts";
import { add2, cross2, dist2, dot2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { lineEndpoints } from "#foundation/sketch-edit/dimensions/dimension-ends.ts";
import { leftNormal } from "#foundation/sketch-edit/left-normal.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { SketchSnap, SnapAnchor } from "./sketch-snap.ts";
import { SKETCH_GUIDE_ANGLE_DEG } from "./tolerances.ts";

/** A hair less, so that rounding doesn't decide about a direction on the very limit. */
const GUIDE_SINE = Math.sin(toRadians(SKETCH_GUIDE_ANGLE_DEG)) - 1e-12;

/** The axis along which the way between two positions nearly runs. */
export function nearAxis(from: Vec2, to: Vec2): "horizontal" | "vertical" | undefined {
  if (dist2(from, to) < 1e-9) return undefined;
  const [x, y] = normalize2(sub2(to, from));
  if (Math.abs(y) < GUIDE_SINE) return "horizontal";
  return Math.abs(x) < GUIDE_SINE ? "vertical" : undefined;
}

export interface AnchorGuide {
  readonly hint: "horizontal" | "vertical" | "perpendicular" | "parallel";
  readonly pos: Vec2;
  /** The constraint that would keep the segment so. */
  readonly constraint: Pick<SketchSnap, "horizontal" | "vertical" | "perpendicularTo" | "parallelTo">;
}

/** Turns the segment from the anchor onto an axis, or along or across the line before it. */
export function anchorGuide(sketch: Sketch, { pos: from, lineId }: SnapAnchor, cursor: Vec2): AnchorGuide | undefined {
  const axis = nearAxis(from, cursor);
  if (axis === "horizontal") return { hint: axis, pos: [cursor[0], from[1]], constraint: { horizontal: true } };
  if (axis === "vertical") return { hint: axis, pos: [from[0], cursor[1]], constraint: { vertical: true } };
  const ends = lineId !== undefined && lineEndpoints(sketchIndex(sketch).entities, lineId);
  if (!ends) return undefined;
  const along = normalize2(sub2(ends[1], ends[0]));
  const way = normalize2(sub2(cursor, from));
  const toward = (direction: Vec2): Vec2 =>
    add2(from, scale2(direction, dist2(from, cursor) * (dot2(direction, way) < 0 ? -1 : 1)));
  if (Math.abs(dot2(along, way)) < GUIDE_SINE) {
    return { hint: "perpendicular", pos: toward(leftNormal(along)), constraint: { perpendicularTo: lineId } };
  }
  if (Math.abs(cross2(along, way)) >= GUIDE_SINE) return undefined;
  return { hint: "parallel", pos: toward(along), constraint: { parallelTo: lineId } };
}
