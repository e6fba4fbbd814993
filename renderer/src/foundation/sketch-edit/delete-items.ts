/*
 * Deletes items by id and passes the points that the deleted curves used on to the pruning step,
 * together with the sketch before and after.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { pruneLeftPoints } from "./left-points.ts";
import { offsetsWithout } from "./offset/offsets-without.ts";

/** Without the entities, constraints and dimensions of those ids, the curves built on them and all that hung on these. */
export function deleteSketchItems(sketch: Sketch, ids: readonly string[]): Sketch {
  const unwanted = new Set(ids);
  for (const entity of sketch.entities) {
    // Deleting a point takes the curves built on it along, such as a line that ends there.
    if (entityPointIds(entity).some((id) => unwanted.has(id))) unwanted.add(entity.id);
  }
  const isWanted = ({ id }: { readonly id: string }) => !unwanted.has(id);
  const { projections } = sketch;
  const left = {
    ...sketch,
    ...(projections && { projections: mapChanged(projections, (each) => offsetsWithout(each, unwanted)) }),
    entities: sketch.entities.filter(isWanted),
    constraints: sketch.constraints.filter(isWanted),
    dimensions: sketch.dimensions.filter(isWanted),
  };
  // Taken from the original sketch, as the deleted entities are no longer in the filtered one.
  const ends = sketch.entities.filter(({ id }) => unwanted.has(id)).flatMap(entityPointIds);
  return pruneLeftPoints(left, sketch, ends);
}
