import type { BodyEdit } from "../body-edit.ts";

import { roundingAt, type Rounding } from "./rounding-at.ts";

/**
 * Fillets in the order in which they come off one after another. The last made come first: small ones, which run round
 * larger ones, and of one size those that are in the majority where they meet at a corner, as the rim of a pocket is at
 * an upright edge. The faces of a corner come with the first of its fillets.
 */
export function lastMadeFirst(
  edit: BodyEdit,
  fillets: ReadonlyMap<number, Pick<Rounding, "radius">>,
  /** What lies around each face between fillets. */
  corners: ReadonlyMap<number, readonly number[]>,
): readonly (readonly number[])[] {
  const isConvex = (index: number): boolean => roundingAt(edit, index)?.convex ?? false;
  const meetings = [...corners].map(([corner, around]) => ({
    corner,
    met: around.filter((index) => fillets.has(index)),
  }));
  const outnumbered = new Set(
    meetings.flatMap(({ met }) => {
      const convex = met.filter(isConvex);
      const concave = met.filter((index) => !isConvex(index));
      if (convex.length === concave.length) return [];
      return convex.length < concave.length ? convex : concave;
    }),
  );
  const turns = new Map<number, number>();
  for (const [index, { radius }] of fillets) {
    turns.set(index, 2 * Math.round(radius * 1e6) + (outnumbered.has(index) ? 1 : 0));
  }
  for (const { corner, met } of meetings) {
    turns.set(corner, Math.min(...met.map((index) => turns.get(index) ?? Infinity)));
  }
  const order = [...new Set(turns.values())].toSorted((a, b) => a - b);
  return order.map((turn) => [...turns.keys()].filter((index) => turns.get(index) === turn));
}
