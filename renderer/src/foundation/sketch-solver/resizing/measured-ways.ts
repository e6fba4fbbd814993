import { cross2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { difference, type Equation } from "../problem/equations.ts";
import { keepDirection } from "../problem/keep-direction.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverLine } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

/** The sine of the angle between two ways that are almost the same. */
const ALMOST_SAME = 0.1;

/**
 * Keeps the directions of measured lines, and of the ways from point to point: one end would otherwise slide past the
 * other. A way that runs almost along a level or upright side from one of its ends measures how far that reaches, so the
 * side gets longer without leaving its place.
 */
export function measuredWays({ entities, dimensions }: Sketch, geometry: SolverGeometry): readonly Equation[] {
  const { unknowns } = geometry;
  const directionOf = ({ a, b }: SolverLine): Vec2 => normalize2(sub2(geometry.position(b), geometry.position(a)));
  const sides = entities.flatMap((entity) =>
    entity.kind === "line" && !entity.construction ? (geometry.line(entity.id) ?? []) : [],
  );
  const axisAlong = (way: SolverLine): "x" | "y" | undefined => {
    const direction = directionOf(way);
    const axes = sides.flatMap((side) => {
      if (![side.a, side.b].some((end) => end === way.a || end === way.b)) return [];
      const [x, y] = directionOf(side);
      const turn = Math.abs(cross2([x, y], direction));
      if (turn < SAME_VALUE || turn > ALMOST_SAME) return [];
      if (Math.abs(y) < SAME_VALUE) return ["x" as const];
      return Math.abs(x) < SAME_VALUE ? ["y" as const] : [];
    });
    return axes[0];
  };
  return dimensions.flatMap(({ kind, driven, refs: [from = "", to] }) => {
    if (kind !== "distance" || driven) return [];
    const way = to === undefined ? geometry.line(from) : geometry.lineBetween(from, to);
    if (!way) return [];
    const along = to === undefined ? undefined : axisAlong(way);
    if (along === undefined) return [keepDirection(geometry, way)];
    const [a, b] = along === "x" ? [way.a.y, way.b.y] : [way.a.x, way.b.x];
    return [difference(a, b, unknowns.addConstant(unknowns.valueOf(b) - unknowns.valueOf(a)))];
  });
}
