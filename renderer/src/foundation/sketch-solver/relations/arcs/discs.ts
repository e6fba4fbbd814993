import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { DrawnArc } from "../../drawing/drawn-arcs.ts";

/** Radians; half circles have about that, too. */
const MORE_THAN_HALF = Math.PI + 1e-6;

/** By the ids of their curves: circles, and what is left of one by arcs that are more than half of it together. */
export type Discs = ReadonlyMap<string, DrawnArc>;

export function discsOf({ arcs, at, placeOf }: Drawing): Discs {
  const byCircle = groupBy(arcs, ({ center, radius }) => `${placeOf(center)} ${at(radius).toFixed(4)}`);
  const discs = [...byCircle.values()].flatMap((parts) => {
    const [disc] = parts;
    const sweep = parts.reduce((sum, part) => sum + part.sweep, 0);
    return disc && sweep > MORE_THAN_HALF ? parts.map(({ id }) => [id, disc] as const) : [];
  });
  return new Map(discs);
}
