import { dist2 } from "#foundation/basics/math/vec2.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import {
  entityMap,
  ORIGIN_POINT_ID,
  pointOf,
  type EntityMap,
  type Sketch,
  type SketchEntity,
} from "#foundation/model/sketch/sketch.ts";

import { drawnShapes } from "../problem/drawn-shapes.ts";
import { heldPoints } from "../problem/held-geometry.ts";
import { PointGroups } from "../problem/point-groups.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

const AXES = [0, 1] as const;

/**
 * A dragged sketch in which what lies in an outline goes along with it, as far as that moves without stretching: a plate
 * of a given size would otherwise leave its holes behind.
 */
export function withContents(before: Sketch, dragged: Sketch, pointIds: readonly string[]): Sketch {
  const [entities, after] = [entityMap(before), entityMap(dragged)];
  const shapes = drawnShapes(before);
  const outline = new Set(pointIds.flatMap((id) => [...shapes.of(id)]));
  const [x = 0, y = 0] = AXES.map((axis) => {
    const ways = [...outline].map((id) => (pointOf(after, id)?.[axis] ?? 0) - (pointOf(entities, id)?.[axis] ?? 0));
    const [first = 0] = ways;
    return ways.every((way) => Math.abs(way - first) < SAME_VALUE) ? first : 0;
  });
  if (x === 0 && y === 0) return dragged;

  const ties = tiesOf(before, entities);
  const room = boxAround(
    before.entities.filter((entity) => entityPointIds(entity).some((id) => outline.has(id))),
    entities,
  );
  const others = before.entities.filter((entity) => !isWithin(room, boxAround([entity], entities)));
  const stays = new Set([ORIGIN_POINT_ID, ...pointIds, ...others.flatMap(pointsOf)].map((id) => ties.of(id)));
  const moved = mapChanged(dragged.entities, (entity) =>
    entity.kind === "point" && !stays.has(ties.of(entity.id))
      ? { ...entity, x: entity.x + x, y: entity.y + y }
      : entity,
  );
  return moved === dragged.entities ? dragged : { ...dragged, entities: moved };
}

/** Points that can't move without each other; those with the origin not at all. */
function tiesOf(sketch: Sketch, entities: EntityMap): PointGroups {
  const ties = new PointGroups();
  for (const { id } of sketch.entities.filter(({ kind }) => kind === "point")) ties.join([id]);
  ties.join([ORIGIN_POINT_ID, ...heldPoints(sketch, entities)]);
  for (const entity of sketch.entities) ties.join(entityPointIds(entity));
  for (const { refs } of [...sketch.constraints, ...sketch.dimensions])
    ties.join(refs.flatMap((id) => pointsOf(entities.get(id))));
  return ties;
}

/** The axes have no points but the origin. */
const pointsOf = (entity: SketchEntity | undefined): readonly string[] =>
  entity?.kind === "point" ? [entity.id] : entity ? entityPointIds(entity) : [ORIGIN_POINT_ID];

type Box = readonly [left: number, low: number, right: number, high: number];

function boxAround(drawn: readonly SketchEntity[], entities: EntityMap): Box {
  const box: [number, number, number, number] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const entity of drawn) {
    const radius = radiusOf(entity, entities);
    for (const id of pointsOf(entity)) {
      const reach = "center" in entity && entity.center === id ? radius : 0;
      const [x, y] = pointOf(entities, id) ?? [0, 0];
      box[0] = Math.min(box[0], x - reach);
      box[1] = Math.min(box[1], y - reach);
      box[2] = Math.max(box[2], x + reach);
      box[3] = Math.max(box[3], y + reach);
    }
  }
  return box;
}

function radiusOf(entity: SketchEntity, entities: EntityMap): number {
  if (entity.kind === "circle") return entity.radius;
  if (entity.kind !== "arc") return 0;
  const [center, start] = [pointOf(entities, entity.center), pointOf(entities, entity.start)];
  return center && start ? dist2(center, start) : 0;
}

const isWithin = (outer: Box, inner: Box): boolean =>
  outer[0] <= inner[0] && outer[1] <= inner[1] && outer[2] >= inner[2] && outer[3] >= inner[3];
