/*
 * Draws strokes into a copy of a picture's pixels. Each stroke is walked from point to point, each
 * piece is covered with closely spaced discs, and each disc is blended into the pixels with a soft
 * edge. Points are fractions, so the same stroke fits a picture of any size.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";

/** A line drawn over the view, as fractions of its width and height from the top left. */
export interface Stroke {
  readonly points: readonly Vec2[];
}

export interface Pixels {
  /** Straight colours, the top row first. */
  readonly rgba: Uint8ClampedArray;
  readonly width: number;
  readonly height: number;
}

const STROKE_COLOR = [255, 69, 32] as const;
const SOFT_EDGE = 0.75;

/** In pixels. */
export const strokeWidth = (width: number, height: number): number =>
  Math.max(3, Math.round(Math.max(width, height) / 260));

/** The view with the strokes on it. */
export function composeMarkupImage({ rgba, width, height }: Pixels, strokes: readonly Stroke[]): Pixels {
  // The copy matters because stampDisc writes in place, and the caller's background must stay as
  // it was.
  const image: Pixels = { rgba: rgba.slice(), width, height };
  const radius = strokeWidth(width, height) / 2;
  for (const { points } of strokes) {
    let before: Vec2 | undefined;
    for (const [x, y] of points) {
      const point: Vec2 = [x * width, y * height];
      // The first point has none before it and becomes a piece of length zero, which is how a
      // single tap leaves a dot.
      stampLine(image, before ?? point, point, radius);
      before = point;
    }
  }
  return image;
}

function stampLine(image: Pixels, from: Vec2, to: Vec2, radius: number): void {
  const length = Math.hypot(to[0] - from[0], to[1] - from[1]);
  // Discs lie at most half a radius apart, or one pixel for thin lines, so no gaps show. With a
  // radius of 2.5 and a length of 10, that is 10 / 1.25 = 8 steps.
  const steps = Math.max(1, Math.ceil(length / Math.max(1, radius / 2)));
  // A dot is stamped once: its soft edge would grow hard otherwise.
  for (let step = length === 0 ? steps : 0; step <= steps; step += 1) {
    const share = step / steps;
    stampDisc(image, from[0] + (to[0] - from[0]) * share, from[1] + (to[1] - from[1]) * share, radius);
  }
}

function stampDisc({ rgba, width, height }: Pixels, centreX: number, centreY: number, radius: number): void {
  const reach = radius + SOFT_EDGE;
  // The ends are exclusive and cut to the picture; without that, x beyond the width would write
  // into the next row.
  const endX = Math.min(width, Math.ceil(centreX + reach));
  const endY = Math.min(height, Math.ceil(centreY + reach));
  for (let y = Math.max(0, Math.floor(centreY - reach)); y < endY; y += 1) {
    for (let x = Math.max(0, Math.floor(centreX - reach)); x < endX; x += 1) {
      const distance = Math.hypot(x + 0.5 - centreX, y + 0.5 - centreY);
      if (distance > reach) continue;
      // Full inside the radius, then falling to 0 over the soft edge: with a radius of 2.5, a
      // distance of 2.875 gives 1 - 0.375 / 0.75 = 0.5.
      const cover = Math.min(1, 1 - (distance - radius) / SOFT_EDGE);
      const at = 4 * (y * width + x);
      for (const [channel, colour] of STROKE_COLOR.entries()) {
        rgba[at + channel] = Math.round((rgba[at + channel] ?? 0) * (1 - cover) + colour * cover);
      }
      rgba[at + 3] = 255;
    }
  }
}
