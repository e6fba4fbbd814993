import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FrameDepth } from "#view/render/frame.ts";
import type { CoarseDepthMap, DepthWindow } from "#view/render/picking/pick-depths.ts";

/**
 * How a depth was found: on the surface under the pointer, near the pointer, on whatever is nearest to it, in the middle
 * of the model, or at the camera's target.
 */
export type DepthRule = "surface" | "near" | "nearest" | "model" | "target";

export interface PointerDepth {
  /** In millimetres in front of the eye. */
  readonly depth: number;
  readonly rule: DepthRule;
}

/** How far from the pointer, in logical pixels, a surface still counts as meant. */
export const NEAR_RADIUS_PX = 32;

/** From a value of the depth buffer, 0 to 1, to millimetres in front of the eye. */
export function linearDepth(value: number, { near, far, orthographic }: FrameDepth): number {
  const clip = 2 * value - 1;
  return orthographic ? (far + near + clip * (far - near)) / 2 : (2 * far * near) / (far + near - clip * (far - near));
}

/** The depth under the pointer, or what lies near it; places are in device pixels of the canvas. */
export function surfaceDepthAt(
  { x0, y0, width, height, z }: DepthWindow,
  [x, y]: Vec2,
  frame: FrameDepth,
  radius: number,
): PointerDepth | null {
  const [cx, cy] = [x - x0, y - y0];
  const [column, row] = [Math.floor(cx), Math.floor(cy)];
  const isInside = column >= 0 && row >= 0 && column < width && row < height;
  const under = isInside ? (z[row * width + column] ?? Number.NaN) : Number.NaN;
  if (!Number.isNaN(under)) return { depth: linearDepth(under, frame), rule: "surface" };

  let [sum, weights] = [0, 0];
  for (let index = 0; index < z.length; index += 1) {
    const value = z[index] ?? Number.NaN;
    if (Number.isNaN(value)) continue;
    const distance = Math.hypot((index % width) + 0.5 - cx, Math.floor(index / width) + 0.5 - cy);
    if (distance >= radius) continue;
    // What is nearest to the pointer counts most.
    const weight = (1 - distance / radius) ** 2;
    sum += weight * linearDepth(value, frame);
    weights += weight;
  }
  return weights > 0 ? { depth: sum / weights, rule: "near" } : null;
}

/** The depth of whatever is nearest to the pointer anywhere in the view; the place is in device pixels. */
export function nearestCoarseDepth(map: CoarseDepthMap, [x, y]: Vec2, frame: FrameDepth): PointerDepth | null {
  const { width, block, offsetY, z } = map;
  const outside = (value: number, start: number): number => Math.max(0, start - value, value - start - block);
  const blocks = Array.from(z).flatMap((value, index) => {
    if (Number.isNaN(value)) return [];
    const left = (index % width) * block;
    const top = offsetY + Math.floor(index / width) * block;
    return [{ value, distance: Math.hypot(outside(x, left), outside(y, top)) }];
  });
  const nearest = blocks.reduce((least, { distance }) => Math.min(least, distance), Infinity);
  const close = blocks.filter(({ distance }) => distance <= nearest + block);
  if (close.length === 0) return null;
  const sum = close.reduce((total, { value }) => total + linearDepth(value, frame), 0);
  return { depth: sum / close.length, rule: "nearest" };
}

/** A body's place in the view, in logical pixels, and how deep it lies. */
export interface ScreenBox {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly depth: number;
}

/** The depth of the box in the view that is nearest to the pointer. */
export function nearestScreenBoxDepth(
  boxes: readonly ScreenBox[],
  [x, y]: Vec2,
  size: { readonly width: number; readonly height: number },
): PointerDepth | null {
  let nearest: { readonly distance: number; readonly depth: number } | null = null;
  for (const { left, top, right, bottom, depth } of boxes) {
    if (right < 0 || bottom < 0 || left > size.width || top > size.height) continue;
    const distance = Math.hypot(Math.max(0, left - x, x - right), Math.max(0, top - y, y - bottom));
    if (!nearest || distance < nearest.distance) nearest = { distance, depth };
  }
  return nearest && { depth: nearest.depth, rule: "nearest" };
}

/** A point of the model under the pointer, and how it was found. */
export interface DepthPoint {
  readonly point: Vec3;
  readonly rule: DepthRule;
}
