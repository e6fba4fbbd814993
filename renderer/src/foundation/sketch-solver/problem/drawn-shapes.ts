import { entityEndpoints, entityPointIds } from "#foundation/model/sketch/entities.ts";
import { ORIGIN_POINT_ID, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { PointGroups } from "./point-groups.ts";
import { roundedCorners } from "./rounded-corners.ts";

/** The points that curves join, directly or through others. */
export type Shape = ReadonlySet<string>;

/**
 * All shapes of a sketch, with the corners that were rounded. What starts at the origin isn't one shape for that.
 */
export function drawnShapes(sketch: Pick<Sketch, "entities" | "constraints">): PointGroups {
  const { entities, constraints } = sketch;
  const shapes = new PointGroups();
  shapes.join([ORIGIN_POINT_ID]);
  for (const { id, kind } of entities) if (kind === "point") shapes.join([id]);
  const centres = new Set<string>();
  for (const entity of entities) {
    // A slot may be drawn about the centre of its dome: that belongs to the first arc, and others are joined by their ends.
    const isSecond = entity.kind === "arc" && centres.has(entity.center);
    shapes.join(isSecond ? [entity.start, entity.end] : entityPointIds(entity));
    if (entity.kind === "arc") centres.add(entity.center);
  }
  for (const { kind, refs } of constraints)
    if (kind === "coincident" && !refs.includes(ORIGIN_POINT_ID)) shapes.join(refs);
  for (const [corner, [side]] of roundedCorners(sketch)) shapes.join([corner, ...(entityEndpoints(side) ?? [])]);
  return shapes;
}
