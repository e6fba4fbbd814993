import type { ArcEntity, EllipseEntity, EllipticArcEntity, SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { perpendicular, pointOnEllipse } from "./equations.ts";
import type { SolverGeometry } from "./solver-geometry.ts";
import type { SolverPrimitives } from "./solver-primitives.ts";

/** What makes points an arc or an ellipse; nothing for other entities, and where the points are fixed anyway. */
export function shapePrimitives(geometry: SolverGeometry, entity: SketchEntity): SolverPrimitives | undefined {
  if (entity.kind === "arc") return arcShape(geometry, entity);
  return entity.kind === "ellipse" || entity.kind === "ellipticArc" ? ellipseShape(geometry, entity) : undefined;
}

/** The two ends are equally far from the centre. */
function arcShape(geometry: SolverGeometry, { center, start, end }: ArcEntity): SolverPrimitives | undefined {
  const first = geometry.lineBetween(center, start);
  const last = geometry.lineBetween(center, end);
  if (!first || !last || geometry.isFixed(first.a, first.b, last.b)) return undefined;
  return { equal: [[geometry.length(first), geometry.length(last)]] };
}

/** The axes stand at right angles, and an arc's ends lie on the ellipse. */
function ellipseShape(
  geometry: SolverGeometry,
  entity: EllipseEntity | EllipticArcEntity,
): SolverPrimitives | undefined {
  const major = geometry.lineBetween(entity.center, entity.major);
  const minor = geometry.lineBetween(entity.center, entity.minor);
  if (!major || !minor) return undefined;
  const equations = geometry.isFixed(major.a, major.b, minor.b) ? [] : [perpendicular(major, minor)];
  if (entity.kind === "ellipticArc") {
    const ellipse = geometry.ellipse(entity.id);
    for (const id of [entity.start, entity.end]) {
      const point = geometry.point(id);
      if (point && ellipse && !geometry.isFixed(point)) equations.push(pointOnEllipse(point, ellipse));
    }
  }
  return { equations };
}
