/*
 * Measures a slot's half width from the pointer and adds a straight slot to a sketch. The half
 * width only places the four corner points on either side of the centres; the sizes that last are
 * the optional dimensions on the construction centre line and on the start arc. Tangent and equal
 * constraints carry these over to the rest of the outline.
 */
import { add2, dist2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { addComposerDimension, type SketchComposer } from "../composer.ts";
import { leftNormal } from "../left-normal.ts";
import type { PlacedPoint } from "../sketch-edit.ts";

import { offsetFromLine } from "./pointer-offset.ts";

/** What a slot is drawn by: its two centres, or the centre of its arc and the middle of its first end. */
interface SlotPlaces {
  readonly mode: "straight" | "arc";
  readonly first: Vec2;
  readonly second: Vec2;
}

/** How far the pointer stands from the slot's centre line or arc. */
export function slotHalfWidthAt({ mode, first, second }: SlotPlaces, pointer: Vec2): number {
  // Negative inside the arc's radius, and the sign is dropped below, so both sides of the centre
  // line count alike.
  const offset =
    mode === "straight" ? offsetFromLine(first, second, pointer) : dist2(first, pointer) - dist2(first, second);
  return Math.abs(offset);
}

interface SlotOptions {
  readonly construction?: boolean;
  /** As dimensions: the distance of the centres, and the width. */
  readonly length?: number | undefined;
  readonly width?: number | undefined;
}

type SlotCurves = readonly [side: string, endArc: string, otherSide: string, startArc: string];

export function addSlotShape(
  composer: SketchComposer,
  start: PlacedPoint,
  end: PlacedPoint,
  halfWidth: number,
  { construction = false, length, width }: SlotOptions,
): SlotCurves {
  // Start and end must lie apart, as their difference gives the direction that this is square to.
  const across = scale2(leftNormal(normalize2(sub2(end.pos, start.pos))), halfWidth);
  const startCenter = composer.pointFor(start);
  const endCenter = composer.pointFor(end);
  const centerLine = composer.addLine(startCenter, endCenter, true);
  const startLeft = composer.addPoint(add2(start.pos, across));
  const startRight = composer.addPoint(sub2(start.pos, across));
  const endLeft = composer.addPoint(add2(end.pos, across));
  const endRight = composer.addPoint(sub2(end.pos, across));

  // The four curves run head to tail: startRight, endRight, endLeft, startLeft and back, sharing
  // their corner points.
  const side = composer.addLine(startRight, endRight, construction);
  const otherSide = composer.addLine(endLeft, startLeft, construction);
  const endArc = composer.addArc(endCenter, endRight, endLeft, construction);
  const startArc = composer.addArc(startCenter, startLeft, startRight, construction);
  for (const line of [side, otherSide]) {
    composer.constrain("tangent", [line, startArc]);
    composer.constrain("tangent", [line, endArc]);
  }
  // Lets the one diameter dimension on the start arc size both ends.
  composer.constrain("equal", [startArc, endArc]);
  if (length !== undefined) addComposerDimension(composer, "distance", [centerLine], length);
  if (width !== undefined) addComposerDimension(composer, "diameter", [startArc], width);
  return [side, endArc, otherSide, startArc];
}
