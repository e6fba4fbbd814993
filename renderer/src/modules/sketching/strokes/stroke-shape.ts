/*
 * Holds the result that recognition hands on to whatever draws or erases, with the labels and
 * limits that go with it. `none` and `scribble` never become geometry, which is why `DrawnShape`
 * leaves them out. The two builders at the end put the finishing touches to lines and arcs, so
 * that an axis or a middle point always agrees with the ends.
 */
import { DEGREE } from "#foundation/basics/math/angles.ts";
import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { axisAlignment, type Stroke, type StrokeAxis } from "./stroke-geometry.ts";

/** What a stroke was taken for. Angles are in degrees, positive from +x towards +y. */
export type StrokeShape =
  | { readonly kind: "none"; readonly reason: string }
  | { readonly kind: "scribble"; readonly points: Stroke }
  | { readonly kind: "line"; readonly a: Vec2; readonly b: Vec2; readonly axis: StrokeAxis }
  | { readonly kind: "polyline"; readonly points: Stroke; readonly closed: boolean }
  | {
      readonly kind: "arc";
      readonly start: Vec2;
      readonly through: Vec2;
      readonly end: Vec2;
      readonly center: Vec2;
      readonly radius: number;
      /**
       * The sign gives the way round, and the size may exceed 180.
       */
      readonly sweep: number;
    }
  | { readonly kind: "circle"; readonly center: Vec2; readonly radius: number; readonly start: Vec2 }
  | {
      readonly kind: "rectangle";
      /**
       * In order round the rectangle, so the first and third are opposite.
       */
      readonly corners: readonly [Vec2, Vec2, Vec2, Vec2];
      /** Between −45 and 45. */
      readonly angle: number;
      readonly axisAligned: boolean;
    };

/** What becomes geometry. */
export type DrawnShape = Exclude<StrokeShape, { readonly kind: "none" | "scribble" }>;

export const STROKE_SHAPE_LABELS: Readonly<Record<DrawnShape["kind"], string>> = {
  line: "Line",
  polyline: "Lines",
  arc: "Arc",
  circle: "Circle",
  rectangle: "Rectangle",
};

/**
 * In pixels of the screen; it has to be multiplied by the size of a pixel before it is compared
 * with a stroke.
 */
export const MIN_STROKE_PX = 12;
/** A line or rectangle so near an axis was meant to follow it. */
export const AXIS_SNAP_DEG = 8;

export const TOO_SHORT: StrokeShape = { kind: "none", reason: "Too short to be a shape." };

/**
 * A line near an axis is laid exactly along it at the mean of its ends: from (100, 100) to (300,
 * 104) both ends get y 102, and their x stays.
 */
export function lineShape(a: Vec2, b: Vec2): StrokeShape {
  const axis = axisAlignment(sub2(b, a), AXIS_SNAP_DEG);
  const [x, y] = [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2];
  if (axis === "horizontal") return { kind: "line", a: [a[0], y], b: [b[0], y], axis };
  return axis === "vertical" ? { kind: "line", a: [x, a[1]], b: [x, b[1]], axis } : { kind: "line", a, b, axis };
}

export function arcShape(center: Vec2, radius: number, start: Vec2, end: Vec2, sweep: number): StrokeShape {
  // Turning the start by half the signed sweep finds the middle on the correct side, even for arcs
  // of more than half a circle.
  const through = add2(center, rotate2(sub2(start, center), (sweep * DEGREE) / 2));
  return { kind: "arc", start, through, end, center, radius, sweep };
}
