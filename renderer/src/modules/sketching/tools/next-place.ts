import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { pointToward } from "#foundation/sketch-edit/shapes/pointer-offset.ts";
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";
import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";

import { curvesNear, ORIGIN, pointTargets } from "../snapping/sketch-targets.ts";

import type { SketchToolEvent } from "./sketch-tool-event.ts";

/** The value typed for that quantity, unless it is too small to be meant. */
export const typedSize = (event: SketchToolEvent, field: string | undefined): number | undefined =>
  event.type === "value" && event.field === field && event.value >= MIN_SKETCH_SIZE ? event.value : undefined;

/** In millimetres. */
const SAME_PLACE = 1e-6;

/** A click far enough from the last place, or the place at the typed distance on the way to the pointer. */
export function nextPlace(
  sketch: Sketch,
  from: Vec2,
  event: SketchToolEvent,
  field?: string,
): { readonly place: PlacedPoint; readonly typed: number | null } | undefined {
  if (event.type === "finish") return undefined;
  const { snap } = event;
  if (event.type === "click")
    return dist2(from, snap.pos) >= MIN_SKETCH_SIZE ? { place: snap, typed: null } : undefined;
  const typed = typedSize(event, field);
  return typed === undefined ? undefined : { place: placeAt(sketch, pointToward(from, snap.pos, typed)), typed };
}

/** What is drawn onto a point or curve without a click, by a typed length or another corner, is tied to it as well. */
export function placeAt(sketch: Sketch, pos: Vec2): PlacedPoint {
  const point = [...pointTargets(sketch), ORIGIN].find((target) => dist2(target.pos, pos) < SAME_PLACE);
  if (point) return { pos: point.pos, pointId: point.id };
  const curve = curvesNear(sketch, pos, SAME_PLACE).find(
    (other) => other.curve.kind !== "bezier" && closestPointOnCurve(other.curve, pos).distance < SAME_PLACE,
  );
  return curve ? { pos, curveId: curve.id } : { pos };
}
