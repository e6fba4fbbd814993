import { angleOf } from "#foundation/basics/math/direction.ts";
import { sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { FULL_TURN, normalizeAngle } from "#foundation/geometry/curves/curve.ts";
import { isRoundEntity } from "#foundation/model/sketch/entities.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverCircle, SolverPoint } from "../problem/unknowns.ts";

import type { Shape } from "./shape.ts";

/** A circle or an arc. */
export interface DrawnArc extends SolverCircle {
  readonly id: string;
  readonly shape: Shape;
  readonly isHelper: boolean;
  readonly isCircle: boolean;
  /** Of an arc. */
  readonly ends: readonly SolverPoint[];
  /** From the centre, the direction of its start, and how far it turns from there. */
  readonly start: number;
  readonly sweep: number;
}

/** Radians. */
const SAME_WAY = 1e-9;

export const drawnArcsOf = (
  entities: readonly SketchEntity[],
  geometry: SolverGeometry,
  shapeOf: (pointId: string) => Shape,
): readonly DrawnArc[] =>
  entities.filter(isRoundEntity).flatMap((entity): readonly DrawnArc[] => {
    const { id, center, construction: isHelper = false } = entity;
    const circle = geometry.circle(id);
    if (!circle) return [];
    const side = { ...circle, id, shape: shapeOf(center), isHelper };
    if (entity.kind === "circle") return [{ ...side, isCircle: true, ends: [], start: 0, sweep: FULL_TURN }];
    const ends = [entity.start, entity.end].flatMap((end) => geometry.point(end) ?? []);
    const [start = 0, end = 0] = ends.map((point) =>
      angleOf(sub2(geometry.position(point), geometry.position(circle.center))),
    );
    return [{ ...side, isCircle: false, ends, start, sweep: normalizeAngle(end - start + SAME_WAY) }];
  });

/** Whether some of a round side lies this way from the centre. */
export const reaches = ({ start, sweep }: Pick<DrawnArc, "start" | "sweep">, way: Vec2): boolean =>
  normalizeAngle(angleOf(way) - start + SAME_WAY) < sweep + 2 * SAME_WAY;
