import { length2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { movablePointIds } from "../movable-points.ts";
import { sketchIndex } from "../sketch-index.ts";

import type { PatternDirection } from "./linear-pattern.ts";

/** The slope of 3 degrees: a direction this close to an axis is meant to follow it. */
const SNAP_SLOPE = 0.0524;

/** Whether a direction is meant to be level or upright. */
export function snapDirection([x, y]: Vec2): Pick<PatternDirection, "horizontal" | "vertical"> {
  if (Math.abs(y) <= SNAP_SLOPE * Math.abs(x)) return { horizontal: true };
  return Math.abs(x) <= SNAP_SLOPE * Math.abs(y) ? { vertical: true } : {};
}

/** Where a pattern of the selection starts: at its first point. */
export function selectionAnchor(sketch: Sketch, ids: readonly string[]): Vec2 | undefined {
  const { entities } = sketchIndex(sketch);
  for (const id of ids) {
    const anchor = pointOf(entities, movablePointIds(entities.get(id))[0] ?? "");
    if (anchor) return anchor;
  }
  return undefined;
}

/** The direction from a selection to the pointer, which marks the last of `count` instances if no spacing was typed. */
export function patternDirection(
  sketch: Sketch,
  ids: readonly string[],
  pointer: Vec2,
  count: number,
  spacing?: number,
): PatternDirection | undefined {
  const anchor = selectionAnchor(sketch, ids);
  const way = anchor && sub2(pointer, anchor);
  const length = way ? length2(way) : 0;
  if (!way || length < 1e-9) return undefined;
  const snap = snapDirection(way);
  const along: Vec2 = [snap.vertical ? 0 : way[0], snap.horizontal ? 0 : way[1]];
  return {
    direction: scale2(along, 1 / length2(along)),
    spacing: spacing ?? length / Math.max(1, count - 1),
    ...snap,
  };
}
