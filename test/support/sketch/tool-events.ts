/** Inputs of the sketch tools in few words. */

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { SketchToolEvent, ToolSnap } from "#modules/sketching/tools/sketch-tool-event.ts";

/**
 * The hit follows from the snap: with pointId "origin" the click hits that point, without one it
 * hits nothing. The raw position equals the snapped one.
 */
export const click = (pos: Vec2, caught: Partial<ToolSnap> = {}): SketchToolEvent => ({
  type: "click",
  snap: { pos, ...caught },
  hit: caught.pointId === undefined ? null : { kind: "point", id: caught.pointId },
  raw: pos,
});

export const clickCurve = (id: string, pos: Vec2 = [0, 0]): SketchToolEvent => ({
  type: "click",
  snap: { pos },
  hit: { kind: "curve", id },
  raw: pos,
});

/**
 * A typed value carries a snap but no hit; the position matters only where a test passes one.
 */
export const typed = (
  field: string,
  value: number,
  pos: Vec2 = [0, 0],
  caught: Partial<ToolSnap> = {},
): SketchToolEvent => ({
  type: "value",
  field,
  value,
  snap: { pos, ...caught },
});

export const ENTER: SketchToolEvent = { type: "finish" };
