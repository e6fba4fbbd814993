import { dist2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { SolverPoint } from "../problem/unknowns.ts";

import type { Discs, DrawnArc, Strokes } from "./drawing.ts";
import { SAME_PLACE } from "./places.ts";

/** Radians; half circles have about that, too. */
const MORE_THAN_HALF = Math.PI + 1e-6;

export function discsOf({ arcs, at, placeName, geometry }: Strokes): Discs {
  const nameOf = ({ center, radius }: DrawnArc): string => `${placeName(center)} ${at(radius).toFixed(4)}`;
  const discs = new Map(
    [...groupBy(arcs, nameOf)].flatMap(([name, parts]) => {
      const sweep = parts.reduce((sum, part) => sum + part.curve.sweep, 0);
      return parts[0] && sweep > MORE_THAN_HALF ? [[name, parts[0]] as const] : [];
    }),
  );
  const all = [...discs.values()];
  const withRimAt = (point: SolverPoint): DrawnArc | undefined =>
    all.find(
      ({ center, radius }) =>
        Math.abs(dist2(geometry.position(center), geometry.position(point)) - at(radius)) < SAME_PLACE,
    );
  const roundings = new Map(arcs.flatMap(({ ends }) => ends.map((end) => [placeName(end), ends] as const)));
  return {
    all,
    of: (arc) => discs.get(nameOf(arc)),
    at: (point) => [point, ...(roundings.get(placeName(point)) ?? [])].map(withRimAt).find(Boolean),
  };
}
