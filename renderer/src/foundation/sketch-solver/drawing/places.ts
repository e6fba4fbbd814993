/*
 * Names the axes and measures boxes: one is put around places, then read along an axis by index,
 * so the order in its tuple must stay.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";

export const AXES = ["x", "y"] as const;
export type AxisName = (typeof AXES)[number];

/** Of a place: x or y. */
export type Axis = 0 | 1;

export const WAYS: readonly [x: readonly [Axis, Vec2], y: readonly [Axis, Vec2]] = [
  [0, [1, 0]],
  [1, [0, 1]],
];

/** Millimetres: what is drawn closer together is meant as one place. */
export const SAME_PLACE = 0.02;

export type Box = readonly [left: number, low: number, right: number, high: number];

export const boxAround = (places: readonly Vec2[]): Box => controlPointBox([places]);
export const lowOf = (box: Box, axis: Axis): number => box[axis];
export const highOf = (box: Box, axis: Axis): number => box[axis === 0 ? 2 : 3];
export const widthOf = ([left, low, right, high]: Box, axis: Axis): number => (axis === 0 ? right - left : high - low);
export const sizeOf = (box: Box): number => Math.hypot(widthOf(box, 0), widthOf(box, 1));

/**
 * Each side of the inner box may stick out by less than the tolerance, so equal boxes lie within
 * each other: outer left 0.01 and inner left 0 still pass.
 */
export const isWithin = (outer: Box, inner: Box): boolean =>
  outer[0] < inner[0] + SAME_PLACE &&
  outer[1] < inner[1] + SAME_PLACE &&
  outer[2] > inner[2] - SAME_PLACE &&
  outer[3] > inner[3] - SAME_PLACE;
