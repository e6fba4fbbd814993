import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

/** In pixels, with the smaller corner first. */
export interface ScreenRectangle {
  readonly x0: number;
  readonly y0: number;
  readonly x1: number;
  readonly y1: number;
}

export const rectangleBetween = ([ax, ay]: Vec2, [bx, by]: Vec2): ScreenRectangle => ({
  x0: Math.min(ax, bx),
  y0: Math.min(ay, by),
  x1: Math.max(ax, bx),
  y1: Math.max(ay, by),
});

export const pointInRectangle = ([x, y]: Vec2, { x0, y0, x1, y1 }: ScreenRectangle): boolean =>
  x >= x0 && x <= x1 && y >= y0 && y <= y1;

/** Positive when the three points turn one way, negative the other way. */
const turn = ([ax, ay]: Vec2, [bx, by]: Vec2, [cx, cy]: Vec2): number => (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);

/** Segments along one line never cross. */
function segmentsCross(a: Vec2, b: Vec2, c: Vec2, d: Vec2): boolean {
  const [first, second, third, fourth] = [turn(a, b, c), turn(a, b, d), turn(c, d, a), turn(c, d, b)];
  if (first === 0 && second === 0 && third === 0 && fourth === 0) return false;
  return first * second <= 0 && third * fourth <= 0;
}

export function segmentTouchesRectangle(from: Vec2, to: Vec2, rectangle: ScreenRectangle): boolean {
  const { x0, y0, x1, y1 } = rectangle;
  if (Math.max(from[0], to[0]) < x0 || Math.min(from[0], to[0]) > x1) return false;
  if (Math.max(from[1], to[1]) < y0 || Math.min(from[1], to[1]) > y1) return false;
  if (pointInRectangle(from, rectangle) || pointInRectangle(to, rectangle)) return true;
  // A segment through the rectangle crosses at least one of its diagonals.
  return segmentsCross(from, to, [x0, y0], [x1, y1]) || segmentsCross(from, to, [x0, y1], [x1, y0]);
}

/** The polygon's border meets the rectangle, or the rectangle lies within it. */
export const polygonTouchesRectangle = (corners: readonly Vec2[], rectangle: ScreenRectangle): boolean =>
  corners.some((corner, at) => segmentTouchesRectangle(corners.at(at - 1) ?? corner, corner, rectangle)) ||
  pointInPolygon([rectangle.x0, rectangle.y0], corners);
