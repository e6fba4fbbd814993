import { add2, dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import {
  entityMap,
  ORIGIN_POINT_ID,
  pointOf,
  type Sketch,
  type SketchEntity,
} from "#foundation/model/sketch/sketch.ts";

import { heldPoints } from "../problem/held-geometry.ts";
import { PointGroups } from "../problem/point-groups.ts";

/** What is closer than this is joined. */
const JOINED = 1e-6;

/**
 * Brings what is to be joined together as whole pieces, each moved without being turned or stretched. From afar the
 * nearest way for a corner alone may lead through the opposite corner, where there is no way on.
 */
export function joinWholePieces(sketch: Sketch): Sketch {
  const entities = new Map(entityMap(sketch));
  const held = new Set([ORIGIN_POINT_ID, ...heldPoints(sketch, entities)]);
  const pieces = new PointGroups();
  const isHeld = (id: string): boolean => [...pieces.of(id)].some((member) => held.has(member));
  for (const entity of sketch.entities) pieces.join(entityPointIds(entity));

  let moved = false;
  for (const { kind, refs } of sketch.constraints) {
    const [a = "", b = ""] = refs;
    if (kind !== "coincident") continue;
    const [moving, target] = isHeld(b) ? [a, b] : [b, a];
    const from = pointOf(entities, moving);
    const to = pointOf(entities, target);
    if (from && to && dist2(from, to) > JOINED && !isHeld(moving) && !pieces.of(moving).has(target)) {
      for (const id of pieces.of(moving)) shift(entities, id, sub2(to, from));
      moved = true;
    }
    pieces.join([a, b]);
  }
  return moved ? { ...sketch, entities: [...entities.values()] } : sketch;
}

function shift(entities: Map<string, SketchEntity>, id: string, by: Vec2): void {
  const point = entities.get(id);
  if (point?.kind !== "point") return;
  const [x, y] = add2([point.x, point.y], by);
  entities.set(id, { ...point, x, y });
}
