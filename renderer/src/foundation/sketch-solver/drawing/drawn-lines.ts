/*
 * Turns the entities of a sketch into straight drawn lines with start, direction and length. Each
 * entity is first split into ways between two points, and each way is then measured in the
 * solver's geometry. The measured line is what is drawn, while its whole also takes in the corners
 * that were rounded off.
 */
import { dot2, length2, scale2, sub2 } from "#foundation/basics/math/vec2.ts";
import { isEllipticEntity } from "#foundation/model/sketch/entities.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { Shape } from "../problem/drawn-shapes.ts";
import type { roundedCorners } from "../problem/rounded-corners.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPoint } from "../problem/unknowns.ts";

import type { DrawnLine } from "./drawing.ts";

/** Millimetres. */
const LEVEL = 1e-6;
const SHORTEST = 1e-6;

export const drawnLinesOf = (
  entities: readonly SketchEntity[],
  geometry: SolverGeometry,
  shapeOf: (pointId: string) => Shape,
  rounded: ReturnType<typeof roundedCorners>,
): readonly DrawnLine[] =>
  entities.flatMap((entity) =>
    waysOf(entity).flatMap(([from, to, isGuide = false]): readonly DrawnLine[] => {
      const line = geometry.lineBetween(from, to);
      if (!line) return [];
      const start = geometry.position(line.a);
      const step = sub2(geometry.position(line.b), start);
      const length = length2(step);
      // A way without length has no direction, and dividing by it would give no finite numbers.
      if (length < SHORTEST) return [];
      const way = scale2(step, 1 / length);
      const along = (point: SolverPoint): number => dot2(way, geometry.position(point));
      // Corners at which this entity is one of the rounded sides; they lie beyond its drawn ends.
      const corners = [...rounded].flatMap(([corner, sides]) =>
        sides.some(({ id }) => id === entity.id) ? (geometry.point(corner) ?? []) : [],
      );
      // Sorting along the way puts the outermost points first and last. A line from 2 to 8 with a
      // rounded corner at 10 gets a whole from 2 to 10, while its length stays 6.
      const [a = line.a, ...others] = [line.a, ...corners, line.b].toSorted((one, other) => along(one) - along(other));
      return [
        {
          a: line.a,
          b: line.b,
          id: entity.id,
          shape: shapeOf(from),
          isHelper: entity.construction === true || isGuide,
          isCurve: entity.kind !== "line",
          isLevelOrUpright: Math.min(...step.map(Math.abs)) < LEVEL,
          start,
          way,
          length,
          whole: { a, b: others.at(-1) ?? line.b },
        },
      ];
    }),
  );

type Way = readonly [from: string, to: string, isGuide?: boolean];

function waysOf(entity: SketchEntity): readonly Way[] {
  if (entity.kind === "line") return [[entity.a, entity.b]];
  if (isEllipticEntity(entity)) return [entity.major, entity.minor].map((end) => [entity.center, end, true]);
  if (entity.kind !== "spline") return [];
  const { points, handles = [null, null] } = entity;
  // The first handle belongs to the first point and the second to the last one, since at(0) is the
  // start and at(-1) the end.
  const guides = handles.flatMap((handle, i): readonly Way[] => (handle ? [[points.at(-i) ?? "", handle, true]] : []));
  return [...points.slice(1).map((to, i): Way => [points[i] ?? "", to]), ...guides];
}
