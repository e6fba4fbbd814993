import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { SolverCircle } from "../../problem/unknowns.ts";

import { sweepOf } from "./arc-bend.ts";

/** Radians; half circles have about that, too. */
const MORE_THAN_HALF = Math.PI + 1e-6;

/** By the ids of their curves: circles, and what is left of one by arcs that are more than half of it together. */
export type Discs = ReadonlyMap<string, SolverCircle>;

export function discsOf({ sketch, geometry, at, placeOf }: Drawing): Discs {
  const curves = sketch.entities.flatMap((entity) => {
    const circle = entity.kind === "circle" || entity.kind === "arc" ? geometry.circle(entity.id) : undefined;
    const sweep = entity.kind === "arc" ? sweepOf(geometry, entity) : 2 * Math.PI;
    return circle ? [{ id: entity.id, circle, sweep }] : [];
  });
  const rims = groupBy(curves, ({ circle }) => `${placeOf(circle.center)} ${at(circle.radius).toFixed(4)}`);
  return new Map(
    [...rims.values()].flatMap((parts) => {
      const [first] = parts;
      const sweep = parts.reduce((sum, part) => sum + part.sweep, 0);
      return first && sweep > MORE_THAN_HALF ? parts.map(({ id }) => [id, first.circle] as const) : [];
    }),
  );
}
