/*
 * Walks a chain of points once, remembering the previous point, so n points yield n − 1 stretches;
 * an empty list or a lone point yields none, or a length of 0.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";

/** The stretch between two neighbouring points. */
export interface Span {
  readonly from: Vec2;
  readonly to: Vec2;
  readonly length: number;
}

export function spansBetween(points: readonly Vec2[]): readonly Span[] {
  const spans: Span[] = [];
  let from: Vec2 | undefined;
  for (const to of points) {
    if (from) spans.push({ from, to, length: dist2(from, to) });
    from = to;
  }
  return spans;
}

export function polylineLength(points: readonly Vec2[]): number {
  let length = 0;
  let from: Vec2 | undefined;
  for (const to of points) {
    if (from) length += dist2(from, to);
    from = to;
  }
  return length;
}
