/*
 * Sorts what is drawn in a sketch into connected shapes, puts a box around each, and later tells
 * how far the edges of these boxes went in another state of the sketch. Each box keeps the
 * entities it was made from, so that they can be found again by id and measured the same way. The
 * point groups handed in decide which shape an entity falls to.
 */
import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import {
  pointOf,
  type ArcEntity,
  type CircleEntity,
  type EntityMap,
  type Sketch,
  type SketchEntity,
} from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { Outline } from "../drawing/drawing.ts";
import { farthestWays } from "../drawing/drawn-sides.ts";
import { highOf, lowOf, type Box } from "../drawing/places.ts";
import type { PointGroups } from "../problem/point-groups.ts";

/** Millimetres. */
export const SAME_LEVEL = 1e-3;

/** What curves join, with the room that it takes. */
export interface DrawnBox extends Pick<Outline, "shape" | "box"> {
  readonly drawn: readonly SketchEntity[];
}

export function outlinesOf(sketch: Sketch, shapes: PointGroups): readonly DrawnBox[] {
  const { entities } = sketchIndex(sketch);
  // One point is enough to find the shape, as what an entity joins is in one group. An entity
  // without points is looked up by its own id.
  const byShape = groupBy(sketch.entities, (entity) => shapes.of(firstPoint(entity)));
  return [...byShape].map(([shape, drawn]) => ({ shape, drawn, box: boxAround(drawn, entities) }));
}

const firstPoint = (entity: SketchEntity): string => entityPointIds(entity)[0] ?? entity.id;

function boxAround(drawn: readonly SketchEntity[], entities: EntityMap): Box {
  // A centre is also drawn as a point of its own, and would widen the box if it weren't left out
  // here.
  const centres = new Set(drawn.flatMap((entity) => (isRound(entity) ? [entity.center] : [])));
  const spots = drawn.flatMap((entity) => (centres.has(entity.id) ? [] : spotsOf(entity, entities)));
  const [xs, ys] = [spots.map(([x]) => x), spots.map(([, y]) => y)];
  // Without any spots this is an inside-out box, from Infinity to -Infinity.
  return [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)];
}

const isRound = (entity: SketchEntity): entity is CircleEntity | ArcEntity =>
  entity.kind === "circle" || entity.kind === "arc";

/** Its ends, and where it reaches farthest: the centre of an arc and the rest of its circle may lie anywhere. */
function spotsOf(entity: SketchEntity, entities: EntityMap): readonly Vec2[] {
  const curve = isRound(entity) ? entityCurve(entities, entity) : undefined;
  if (curve?.kind !== "arc")
    return (entity.kind === "point" ? [entity.id] : entityPointIds(entity)).flatMap((id) => {
      const place = pointOf(entities, id);
      return place ? [place] : [];
    });
  const farthest = farthestWays(curve).map((side) => add2(curve.c, scale2(side, curve.r)));
  return [curvePoint(curve, 0), curvePoint(curve, 1), ...farthest];
}

/** Those that these points belong to. */
export const outlinesWith = (pointIds: readonly string[], outlines: readonly DrawnBox[]): readonly DrawnBox[] =>
  outlines.filter(({ shape }) => pointIds.some((id) => shape.has(id)));

/** How far both ends of the outlines' widths and heights have gone. */
export function endsGone(outlines: readonly DrawnBox[], after: Sketch) {
  const { entities } = sketchIndex(after);
  return outlines.flatMap((outline) => {
    const { box, drawn } = outline;
    const now = boxAround(
      drawn.flatMap(({ id }) => entities.get(id) ?? []),
      entities,
    );
    return ([0, 1] as const).map((axis) => {
      // Equal ways mean that the shape moved, unequal ones that it stretched: 0 to 10 that becomes
      // 2 to 12 gives 2 and 2, but 0 to 12 gives 0 and 2.
      const [low, high] = [lowOf(now, axis) - lowOf(box, axis), highOf(now, axis) - highOf(box, axis)];
      return { outline, axis, low, high };
    });
  });
}
