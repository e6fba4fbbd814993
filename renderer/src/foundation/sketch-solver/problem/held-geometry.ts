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

/** The points that are locked, or projected from a body. */
export function heldPoints(sketch: Sketch, entities: EntityMap): ReadonlySet<string> {
  const held = new Set(projectedGeometry(sketch, entities).pointIds);
  for (const { kind, refs } of sketch.constraints) {
    if (kind !== "fixed") continue;
    for (const ref of refs) for (const id of [ref, ...entityPointIds(entities.get(ref))]) held.add(id);
  }
  return held;
}
