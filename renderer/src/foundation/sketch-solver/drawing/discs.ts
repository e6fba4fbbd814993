/*
 * Gathers the arcs that together make up more than half of a circle, and offers a lookup from a
 * point to the disc on which it lies. The lookup works on positions as drawn, within a small
 * tolerance.
 */
import { dist2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, Strokes } from "./drawing.ts";
import { SAME_PLACE } from "./places.ts";

/** Radians; half circles have about that, too. */
const MORE_THAN_HALF = Math.PI + 1e-6;

export function discsOf({ arcs, at, placeName, geometry }: Strokes): Pick<Drawing, "discs" | "discAt"> {
  // Arcs of one circle may be drawn in pieces: two of 100° about one centre add up to 200° and
  // both count.
  const circles = groupBy(arcs, ({ center, radius }) => `${placeName(center)} ${at(radius).toFixed(4)}`);
  const discs = [...circles.values()]
    .filter((parts) => parts.reduce((sum, { curve }) => sum + curve.sweep, 0) > MORE_THAN_HALF)
    .flat();
  const roundings = new Map(arcs.flatMap(({ ends }) => ends.map((end) => [placeName(end), ends] as const)));
  return {
    discs: new Set(discs),
    discAt(point) {
      if (discs.length === 0) return undefined;
      // Where an arc ends at this place, its other end is tried too, which reaches the disc behind
      // a rounding.
      const ends = [point, ...(roundings.get(placeName(point)) ?? [])].map((end) => geometry.position(end));
      return discs.find(({ curve: { c, r } }) => ends.some((end) => Math.abs(dist2(c, end) - r) < SAME_PLACE));
    },
  };
}
