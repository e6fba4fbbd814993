import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { isCurveEntity } from "#foundation/model/sketch/entities.ts";

import type { SketchComposer } from "./composer.ts";

/** Where a curve is cut, and the curve that crosses it there; a contour of a text has an id of its own. */
export interface Cut {
  readonly point: Vec2;
  readonly by: string;
}

/** Millimetres: where a line only touches a circle, the place of their crossing isn't found any closer. */
const SAME_POINT = 1e-3;

/** The point that stands there already, or a new one that stays on the crossing curve if the solver can hold it there. */
export function pointAtCut(composer: SketchComposer, { point, by }: Cut): string {
  const existing = composer.entities.items.find(
    (entity) => entity.kind === "point" && dist2([entity.x, entity.y], point) < SAME_POINT,
  );
  if (existing) return existing.id;
  const id = composer.addPoint(point);
  const crossing = composer.entities.get(by);
  if (isCurveEntity(crossing) && crossing.kind !== "spline") composer.constrain("pointOnObject", [id, by], true);
  return id;
}
