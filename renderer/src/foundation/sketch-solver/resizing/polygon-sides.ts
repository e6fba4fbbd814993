import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverLine } from "../problem/unknowns.ts";

/**
 * A side of each regular polygon, which lies in a circle or is turned about its centre. All else that is known of its
 * corners would let it turn when one of them has a place.
 */
export function polygonSides({ entities, constraints }: Sketch, geometry: SolverGeometry): readonly SolverLine[] {
  const circles = new Set(entities.flatMap(({ id, kind }) => (kind === "circle" ? [id] : [])));
  const circleAt = new Map<string, string>();
  const turned = new Set<string>();
  for (const { kind, refs } of constraints) {
    const [first = "", second = ""] = refs;
    if (kind === "pointOnObject" && circles.has(second)) circleAt.set(first, second);
    if (kind === "rotate") turned.add(`${first} ${second}`);
  }
  const seen = new Set<string>();
  return entities.flatMap((entity) => {
    if (entity.kind !== "line") return [];
    const { id, a, b } = entity;
    const circle = circleAt.get(a);
    if (!turned.has(`${a} ${b}`) && (circle === undefined || circle !== circleAt.get(b))) return [];
    const isNext = seen.has(a) || seen.has(b);
    seen.add(a).add(b);
    return isNext ? [] : (geometry.line(id) ?? []);
  });
}
