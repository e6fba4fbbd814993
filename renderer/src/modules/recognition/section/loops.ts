/*
 * Joins loose segments into closed loops and simplifies the result. Chaining follows end points
 * within a tolerance, turning segments round where needed, and moves the ends so that they meet
 * exactly. Merging then expects such an ordered loop, since it compares each segment with the one
 * before it.
 */
import { cross2, dist2, dot2, sub2 } from "#foundation/basics/math/vec2.ts";

import { isNear } from "../geometry/axes.ts";

import { reverseSegment, tangentAt, type Loop, type Segment2D } from "./segment.ts";

/** Null unless all segments go into closed loops. Ends that only nearly meet are made to meet. */
export function chainLoops(segments: readonly Segment2D[], tolerance: number): Loop[] | null {
  const remaining = [...segments];
  const loops: Loop[] = [];
  for (let first = remaining.shift(); first; first = remaining.shift()) {
    const loop = [first];
    let end = first.b;
    // A loop needs at least two segments. Without the length test, a first segment shorter than
    // the tolerance would close on itself.
    while (loop.length === 1 || dist2(end, first.a) > tolerance) {
      const from = end;
      const at = remaining.findIndex(({ a, b }) => dist2(a, from) <= tolerance || dist2(b, from) <= tolerance);
      const [found] = at < 0 ? [] : remaining.splice(at, 1);
      if (!found) return null;
      // A segment that was found by its far end is reversed, so the first segment sets the
      // direction of the whole loop.
      const next = dist2(found.a, end) <= tolerance ? found : reverseSegment(found);
      loop.push({ ...next, a: end });
      end = next.b;
    }
    // The last gap is closed by moving the start of the first segment, as every later one already
    // starts at its forerunner's end.
    loops.push(loop.with(0, { ...first, a: end }));
  }
  return loops;
}

function continues(kept: Segment2D, next: Segment2D, tolerance: number): boolean {
  if (kept.kind === "arc" && next.kind === "arc") {
    return kept.ccw === next.ccw && dist2(kept.c, next.c) <= tolerance && isNear(kept.r, next.r, tolerance);
  }
  if (kept.kind === "arc" || next.kind === "arc") return false;
  const along = tangentAt(kept, "a");
  // The offset is measured from the start of the merged line, so small deviations can't add up
  // over many pieces.
  return dot2(along, tangentAt(next, "a")) > 1 - 1e-9 && Math.abs(cross2(along, sub2(next.b, kept.a))) <= tolerance;
}

const joined = (kept: Segment2D, next: Segment2D): Segment2D => ({
  ...kept,
  b: next.b,
  faces: [...kept.faces, ...next.faces],
});

/** Pieces of one line or circle become one segment; two halves become a closed arc. */
export function mergeCollinear(loop: Loop, tolerance: number): Loop {
  const merged: Segment2D[] = [];
  for (const segment of loop) {
    const kept = merged.at(-1);
    if (kept && continues(kept, segment, tolerance)) merged[merged.length - 1] = joined(kept, segment);
    else merged.push(segment);
  }
  // A loop may start in the middle of a side. Its last and first pieces are then joined and put in
  // front, and both originals are cut off.
  const [first, last] = [merged[0], merged.at(-1)];
  return first && last && merged.length > 2 && continues(last, first, tolerance)
    ? [joined(last, first), ...merged.slice(1, -1)]
    : merged;
}
