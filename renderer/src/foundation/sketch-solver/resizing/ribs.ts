import { cross2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { difference, type Equation, type ValueOf } from "../problem/equations.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPoint } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { WholeShape } from "./whole-shapes.ts";

/** A line that ends on two sides. */
export interface Rib {
  readonly shape: WholeShape;
  readonly seats: readonly Seat[];
}

interface Seat {
  readonly end: SolverPoint;
  /** Of the side: an arc runs counter-clockwise from the first to the second. */
  readonly corners: readonly [SolverPoint, SolverPoint];
  /** Of an arc. */
  readonly center: SolverPoint | undefined;
}

const AXES = ["x", "y"] as const;

/**
 * The lines that end on two sides, one of them slanting or round, as in a gusset: held in place they would hold that side,
 * and the outline would get another height along with its width.
 */
export function ribsOf(
  { constraints }: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
  start: ValueOf,
): readonly Rib[] {
  const seats = constraints.flatMap(({ kind, refs: [point, curve = ""] }): readonly Seat[] => {
    const end = kind === "pointOnObject" ? geometry.point(point) : undefined;
    const side = geometry.entities.get(curve);
    const ids = side?.kind === "line" ? [side.a, side.b] : side?.kind === "arc" ? [side.start, side.end] : [];
    const [a, b] = ids.map((id) => geometry.point(id));
    if (!end || !a || !b) return [];
    return [{ end, corners: [a, b], center: side?.kind === "arc" ? geometry.point(side.center) : undefined }];
  });
  const isSkew = ({ corners: [a, b], center }: Seat): boolean =>
    center !== undefined || AXES.every((axis) => Math.abs(start(a[axis]) - start(b[axis])) > SAME_VALUE);
  return shapes.flatMap((shape) => {
    const own = seats.filter(({ end }) => shape.points.includes(end));
    const isRib = shape.points.length === 2 && shape.points.every((point) => own.some(({ end }) => end === point));
    return isRib && own.some(isSkew) ? [{ shape, seats: own }] : [];
  });
}

/** For the ribs that end beside a side now, since that has moved away: they go along with it. */
export function followSides(ribs: readonly Rib[], { unknowns }: SolverGeometry, start: ValueOf): readonly Equation[] {
  return ribs.flatMap(({ shape: { points }, seats }) => {
    const left = seats.find((seat) => endsBeside(seat, unknowns.valueOf) && !endsBeside(seat, start));
    if (!left) return [];
    const { end, corners, center } = left;
    const extent = (axis: "x" | "y"): number =>
      Math.abs(points.map((point) => start(point[axis])).reduce((a, b) => a - b));
    const across = extent("x") > extent("y") ? "y" : "x";
    const away = (point: SolverPoint): number => start(end[across]) - start(point[across]);
    const [a, b] = corners;
    const from = center ?? (Math.abs(away(a)) < Math.abs(away(b)) ? a : b);
    return difference(from[across], end[across], unknowns.addConstant(away(from)));
  });
}

/** On the line or circle of its side, but beyond its corners. */
function endsBeside({ end, corners, center }: Seat, valueOf: ValueOf): boolean {
  const [a, b, place] = [...corners, end].map(({ x, y }): Vec2 => [valueOf(x), valueOf(y)]);
  if (!a || !b || !place) return false;
  return (center ? cross2(sub2(b, a), sub2(place, a)) : dot2(sub2(a, place), sub2(b, place))) > SAME_VALUE;
}
