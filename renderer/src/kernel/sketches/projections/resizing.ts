/*
 * Maps places in a projected outline as drawn to places in it now, by stretching the bounding box
 * of the sides found in both onto their present box, so that added or lost sides don't skew the
 * scale.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import { pointOf, type EntityMap, type SketchProjection } from "#foundation/model/sketch/sketch.ts";
import { fittedCurvePoints, projectedCurvePointIds } from "#foundation/sketch-edit/project/fit-edge.ts";
import type { ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

import { sideOf } from "./outline-loops.ts";

/** Where the points of an outline come to lie if it has only grown and moved as a whole, as a case does. */
export function resizing(
  entities: EntityMap,
  { entities: ids, edges = {} }: SketchProjection,
  curves: readonly ProjectedCurve[],
): (point: Vec2) => Vec2 {
  const [former, now] = [ids.map((id) => edges[id]), curves.map(({ edge }) => edge)].map(
    (all) => new Set(all.map(sideOf)),
  );
  const drawn = ids
    .filter((id) => now?.has(sideOf(edges[id])))
    .flatMap((id) => entities.get(id) ?? [])
    .flatMap(projectedCurvePointIds)
    .flatMap((point) => {
      const place = pointOf(entities, point);
      return place ? [place] : [];
    });
  const present = curves.filter(({ edge }) => former?.has(sideOf(edge))).flatMap(fittedCurvePoints);
  // With no side in common there are no two boxes to compare, and points keep their place.
  if (drawn.length === 0 || present.length === 0) return (point) => point;
  const [[left, bottom, right, top], [minX, minY, maxX, maxY]] = [controlPointBox([drawn]), controlPointBox([present])];
  // The axes scale apart: drawn x from 0 to 10 and present x from 5 to 25 take x = 4 to 5 + 4 * 20
  // / 10 = 13. A zero width divides by 1 instead.
  return ([x, y]) => [
    minX + ((x - left) * (maxX - minX)) / (right - left || 1),
    minY + ((y - bottom) * (maxY - minY)) / (top - bottom || 1),
  ];
}
