import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { EntityMap, Sketch } from "#foundation/model/sketch/sketch.ts";

/** What a body's edges hold in place: the points of their curves, and the radii of their circles. */
export function projectedGeometry(
  { projections = [] }: Sketch,
  entities: EntityMap,
): { readonly pointIds: ReadonlySet<string>; readonly circleIds: ReadonlySet<string> } {
  const curves = projections.flatMap((projection) => projection.entities).map((id) => entities.get(id));
  return {
    pointIds: new Set(curves.flatMap(entityPointIds)),
    circleIds: new Set(curves.flatMap((curve) => (curve?.kind === "circle" ? [curve.id] : []))),
  };
}
