import { angleOf } from "#foundation/basics/math/direction.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { normalizeAngle } from "#foundation/geometry/curves/curve.ts";
import { isRoundEntity } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { Shape } from "../problem/drawn-shapes.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";

import type { DrawnArc } from "./drawing.ts";

/** Radians. */
const SAME_WAY = 1e-9;

export const drawnArcsOf = (
  entities: readonly SketchEntity[],
  geometry: SolverGeometry,
  shapeOf: (pointId: string) => Shape,
): readonly DrawnArc[] => {
  const arcs = entities.filter(isRoundEntity).flatMap((entity): readonly DrawnArc[] => {
    const { id, kind, center, construction: isHelper = false } = entity;
    const [circle, curve] = [geometry.circle(id), entityCurve(geometry.entities, entity)];
    if (!circle || curve?.kind !== "arc") return [];
    const isCircle = kind === "circle";
    const ends = isCircle ? [] : [entity.start, entity.end].flatMap((end) => geometry.point(end) ?? []);
    const { a0: start, sweep } = curve;
    return [
      { ...circle, id, shape: shapeOf(isCircle ? center : entity.start), isHelper, isCircle, ends, start, sweep },
    ];
  });
  const at = geometry.unknowns.valueOf;
  const open = arcs.filter(({ isCircle }) => !isCircle);
  const isInRoundEnd = ({ isCircle, center, radius }: DrawnArc): boolean =>
    isCircle && open.some((end) => end.center === center && at(end.radius) > at(radius));
  // Such a hole is about the same point, but a shape of its own.
  return arcs.map((arc) => (isInRoundEnd(arc) ? Object.assign({}, arc, { shape: new Set([arc.id]) }) : arc));
};

/** Right, left, up and down. */
const DIRECTIONS: readonly Vec2[] = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
];

/** The directions from the centre in which a round side reaches farthest. */
export const farthestWays = (arc: Pick<DrawnArc, "start" | "sweep">): readonly Vec2[] =>
  DIRECTIONS.filter((way) => spans(arc, way));

/** Whether some of a round side lies this way from the centre. */
export const spans = ({ start, sweep }: Pick<DrawnArc, "start" | "sweep">, way: Vec2): boolean =>
  normalizeAngle(angleOf(way) - start + SAME_WAY) < sweep + 2 * SAME_WAY;
