import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityMap, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { equalDifference, halfway } from "../problem/equations.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPrimitives } from "../problem/solver-primitives.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import { slantingPoints } from "./growing-sides.ts";
import type { WholeShape } from "./whole-shapes.ts";

/** Drawings of more are traced, and seldom symmetrical; it would take too long to tell. */
const MOST_POINTS = 200;

interface SlantingOutlines {
  /** With these what was symmetrical stays so, such as a gable, and about the axis that it was drawn about. */
  readonly symmetries: readonly SolverPrimitives[];
  /** The coordinates at the left and below, which are to stay: the outlines grow to the right and upwards. */
  readonly sides: readonly (readonly Unknown[])[];
}

/** The outlines with slanting sides, but for slots, hexagons and mirrored ones: these are built about something else. */
export function slantingOutlines(
  sketch: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
  start: (unknown: Unknown) => number,
): SlantingOutlines {
  const slanting = slantingPoints(sketch, geometry, start);
  const built = builtAboutOthers(sketch, geometry, shapes);
  const own = shapes.filter(
    (shape) =>
      shape.points.length <= MOST_POINTS && !built.has(shape) && shape.points.some((point) => slanting.has(point)),
  );
  const axes = own.flatMap(({ points }) => {
    const places = points.map(({ x, y }) => ({ x: start(x), y: start(y) }));
    return (["x", "y"] as const).map((axis) => {
      const [first, last] = [Math.min, Math.max].map((end) => end(...places.map((place) => place[axis])));
      return { points, places, axis, first: first ?? Number.NaN, last: last ?? Number.NaN };
    });
  });
  return {
    symmetries: axes.flatMap(({ points, places, axis, first, last }) => {
      const across = axis === "x" ? "y" : "x";
      const partners = places.map((place) =>
        places.findIndex(
          (other) =>
            Math.abs(place[axis] + other[axis] - first - last) < SAME_VALUE &&
            Math.abs(place[across] - other[across]) < SAME_VALUE,
        ),
      );
      if (partners.includes(-1)) return [];
      const [a, ...pairs] = points.flatMap((point, i) => {
        const partner = points[partners[i] ?? -1];
        return partner && (partners[i] ?? -1) >= i ? [[point[axis], partner[axis]] as const] : [];
      });
      if (!a) return [];
      const [from, to] = a;
      const equations = pairs.map(([one, other]) =>
        one === other ? halfway(from, to, one) : equalDifference(from, one, other, to),
      );
      if (Math.abs(first + last) > SAME_VALUE) return [{ equations }];
      const zero = geometry.unknowns.addConstant(0);
      return [{ equations }, { equations: [equalDifference(zero, to, from, zero)] }];
    }),
    sides: axes.flatMap(({ points, places, axis, first, last }) => {
      if (Math.abs(first + last) < SAME_VALUE) return [];
      return [points.flatMap((point, i) => ((places[i]?.[axis] ?? 0) - first < SAME_VALUE ? [point[axis]] : []))];
    }),
  };
}

/** The shapes with arcs or helping lines, and those that a constraint ties to anything else. */
function builtAboutOthers(
  { entities, constraints }: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
): ReadonlySet<WholeShape | undefined> {
  const shapeOf = new Map(shapes.flatMap((shape) => shape.points.map((point) => [point, shape] as const)));
  const byId = entityMap({ entities });
  const shapesOf = (id: string) => {
    const ids = entityPointIds(byId.get(id));
    return [id, ...ids].flatMap((pointId) => geometry.point(pointId) ?? []).map((point) => shapeOf.get(point));
  };
  const tied = constraints.flatMap(({ kind, refs }) => {
    // A rib is built into the outline, and not the outline about it.
    if (kind === "pointOnObject" && shapesOf(refs[0] ?? "").every((shape) => shape === undefined)) return [];
    const all = new Set(refs.flatMap(shapesOf));
    return all.size > 1 ? [...all] : [];
  });
  const helping = entities.filter(
    ({ kind, construction }) => kind !== "point" && ((kind !== "line" && kind !== "spline") || construction),
  );
  return new Set([...tied, ...helping.flatMap(({ id }) => shapesOf(id))]);
}
