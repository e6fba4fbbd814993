import { dist2, normalize2, scale2, sub2, add2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { addComposerDimension, type SketchComposer } from "../composer.ts";
import { leftNormal } from "../left-normal.ts";
import type { PlacedPoint } from "../sketch-edit.ts";

import { pointerOffset } from "./pointer-offset.ts";
import { MIN_SKETCH_SIZE } from "./smallest-size.ts";

type Corners<Corner> = readonly [Corner, Corner, Corner, Corner];

/** The corners of a rectangle on an edge, as wide as the pointer is far from it or as typed. */
export function threePointRectangle(a: Vec2, b: Vec2, pointer: Vec2, width?: number): Corners<Vec2> | undefined {
  const offset = pointerOffset(a, b, pointer, width);
  if (dist2(a, b) < MIN_SKETCH_SIZE || Math.abs(offset) < MIN_SKETCH_SIZE) return undefined;
  const side = scale2(leftNormal(normalize2(sub2(b, a))), offset);
  return [a, b, add2(b, side), add2(a, side)];
}

interface RectangleOptions {
  readonly construction?: boolean;
  /** Its sides stay level and upright; else it may turn. */
  readonly upright: boolean;
  /** Stays in its middle. */
  readonly center?: PlacedPoint;
  /** The lengths of the first side and the next, as dimensions. */
  readonly width?: number | undefined;
  readonly height?: number | undefined;
}

/** Four sides between corners in order; the first side of an upright rectangle is a level one. */
export function addRectangleShape(
  composer: SketchComposer,
  corners: Corners<PlacedPoint>,
  { construction = false, upright, center, width, height }: RectangleOptions,
): Corners<string> {
  const [a, b, c, d] = [
    composer.pointFor(corners[0]),
    composer.pointFor(corners[1]),
    composer.pointFor(corners[2]),
    composer.pointFor(corners[3]),
  ];
  const sides = [
    composer.addLine(a, b, construction),
    composer.addLine(b, c, construction),
    composer.addLine(c, d, construction),
    composer.addLine(d, a, construction),
  ] as const;
  if (upright) {
    // Between points that were there, something else may say so already.
    composer.constrain("horizontal", [sides[0]], true);
    composer.constrain("vertical", [sides[1]], true);
    composer.constrain("horizontal", [sides[2]], true);
    composer.constrain("vertical", [sides[3]], true);
  } else {
    composer.constrain("perpendicular", [sides[0], sides[1]]);
    composer.constrain("parallel", [sides[0], sides[2]]);
    composer.constrain("parallel", [sides[1], sides[3]]);
  }
  if (center) composer.constrain("midpoint", [composer.pointFor(center), composer.addLine(a, c, true)]);
  if (width !== undefined) addComposerDimension(composer, "distance", [sides[0]], width);
  if (height !== undefined) addComposerDimension(composer, "distance", [sides[1]], height);
  return sides;
}
