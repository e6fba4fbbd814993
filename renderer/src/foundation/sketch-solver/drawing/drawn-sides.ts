/*
 * Reads the straight and round sides of a sketch out of the solver's geometry. Straight sides are
 * stretched back to the corners they had before rounding, so their length doesn't depend on a
 * radius; what is left of them can be asked for separately. Round sides carry their curve, their
 * ends and whether they are such a rounding. Both leave out what has no usable geometry.
 */
import { angleOf } from "#foundation/basics/math/direction.ts";
import { dot2, length2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { normalizeAngle, type ArcCurve } from "#foundation/geometry/curves/curve.ts";
import { entityEndpoints, entityPointIds, isEllipticEntity, isRoundEntity } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { roundedCorners } from "../problem/rounded-corners.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverLine, SolverPoint } from "../problem/unknowns.ts";

import type { Drawing, DrawnArc, DrawnLine } from "./drawing.ts";
import { WAYS } from "./places.ts";

type Drawn = Pick<Drawing, "sketch" | "geometry" | "shapeOf">;

/** Millimetres. */
const LEVEL = 1e-6;
const SHORTEST = 1e-6;
/** Radians. */
const SAME_WAY = 1e-9;

export function drawnLinesOf({ sketch, geometry, shapeOf }: Drawn): readonly DrawnLine[] {
  const rounded = [...roundedCorners(sketch)];
  return sketch.entities.flatMap((entity) => {
    // Sides are matched as objects, so the rounded corners have to come from this same sketch.
    const corners = rounded.flatMap(([corner, sides]) =>
      sides.some((side) => side === entity) ? (geometry.point(corner) ?? []) : [],
    );
    return waysOf(entity).flatMap(([from, to, isGuide = false]): readonly DrawnLine[] => {
      const line = geometry.lineBetween(from, to);
      if (!line) return [];
      const ahead = sub2(geometry.position(line.b), geometry.position(line.a));
      // Not scaled to length, as it only serves to put points in order.
      const along = (point: SolverPoint): number => dot2(ahead, geometry.position(point));
      const inOrder = [line.a, ...corners, line.b].toSorted((one, other) => along(one) - along(other));
      // The outermost points become the ends. A side drawn from 2 to 8 with a rounded corner at 10
      // runs from 2 to 10 and has a length of 8.
      const [a, b] = [inOrder[0] ?? line.a, inOrder.at(-1) ?? line.b];
      const start = geometry.position(a);
      const step = sub2(geometry.position(b), start);
      const length = length2(step);
      // Checked before the division below, which would otherwise give a direction that isn't
      // finite.
      if (length < SHORTEST) return [];
      return [
        {
          a,
          b,
          id: entity.id,
          shape: shapeOf(to),
          isHelper: entity.construction === true || isGuide,
          isCurve: entity.kind !== "line",
          isLevelOrUpright: Math.min(...step.map(Math.abs)) < LEVEL,
          start,
          way: scale2(step, 1 / length),
          length,
        },
      ];
    });
  });
}

/** What its roundings leave of a side. */
export function pieceOf({ id, a, b }: DrawnLine, geometry: SolverGeometry): SolverLine | undefined {
  const piece = geometry.line(id);
  // Nothing is returned when both ends are the same points, since no rounding has shortened the
  // side then.
  return piece && (piece.a !== a || piece.b !== b) ? piece : undefined;
}

type Way = readonly [from: string, to: string, isGuide?: boolean];

/** The handles of a spline and the axes of an ellipse go along as its ends do, though nobody sees them on the part. */
function waysOf(entity: SketchEntity): readonly Way[] {
  if (entity.kind === "line") return [[entity.a, entity.b]];
  if (isEllipticEntity(entity)) return [entity.major, entity.minor].map((end) => [entity.center, end, true]);
  if (entity.kind !== "spline") return [];
  const { points, handles = [] } = entity;
  // Index 0 takes the first point and index 1, by at(-1), the last, so each handle starts from its
  // own end of the spline.
  const guides = handles.flatMap((handle, i): readonly Way[] => (handle ? [[points.at(-i) ?? "", handle, true]] : []));
  // Points p, q and r give the ways p to q and q to r, followed by the handles.
  return [...points.slice(1).map((to, i): Way => [points[i] ?? "", to]), ...guides];
}

export function drawnArcsOf({ sketch, geometry, shapeOf }: Drawn): readonly DrawnArc[] {
  const rounded = [...roundedCorners(sketch).values()];
  const arcs = sketch.entities.filter(isRoundEntity).flatMap((entity): readonly DrawnArc[] => {
    const { id, kind, construction: isHelper = false } = entity;
    const [circle, curve] = [geometry.circle(id), entityCurve(geometry.entities, entity)];
    if (!circle || curve?.kind !== "arc") return [];
    // The first id is the centre, so a circle is left with no ends, and its shape below is found
    // by the centre instead.
    const [, ...endIds] = entityPointIds(entity);
    const ends = endIds.flatMap((end) => geometry.point(end) ?? []);
    const shape = shapeOf(endIds[0] ?? entity.center);
    // An arc rounds a corner if every side of that corner ends in one of the arc's own end points.
    // The arc itself is ruled out, as it may be a side of another rounded corner.
    const isRounding = rounded.some((sides) =>
      sides.every((side) => side !== entity && entityEndpoints(side)?.some((end) => endIds.includes(end))),
    );
    return [{ ...circle, id, shape, isHelper, isCircle: kind === "circle", isRounding, ends, curve }];
  });
  const open = arcs.filter(({ isCircle }) => !isCircle);
  // A hole of radius 3 that shares its centre with an arc of radius 5 is meant here; with equal
  // radii it stays in the arc's shape.
  const isInRoundEnd = ({ isCircle, center, curve }: DrawnArc): boolean =>
    isCircle && open.some((end) => end.center === center && end.curve.r > curve.r);
  // Such a hole is about the same point, but a shape of its own.
  return arcs.map((arc) => (isInRoundEnd(arc) ? Object.assign({}, arc, { shape: new Set([arc.id]) }) : arc));
}

/** The directions from the centre in which an arc reaches farthest: right, left, up and down, as far as it lies there. */
export const farthestWays = (arc: ArcCurve): readonly Vec2[] =>
  WAYS.flatMap(([, way]) => [way, scale2(way, -1)]).filter((way) => spans(arc, way));

/** Whether some of an arc lies this way from the centre. */
export const spans = ({ a0, sweep }: ArcCurve, way: Vec2): boolean =>
  normalizeAngle(angleOf(way) - a0 + SAME_WAY) < sweep + 2 * SAME_WAY;
