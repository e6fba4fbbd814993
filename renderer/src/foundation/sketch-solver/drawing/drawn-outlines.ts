/*
 * Builds one outline for each shape from the curves that belong to it. Every curve is assigned by
 * its first point; its corners and the places where round curves reach farthest become spots, each
 * tied to a solver point so that it can follow when that moves. For a shape that a linear pattern
 * repeats, the spots are added once more at the last copy, so that the outline covers the whole
 * row.
 */
import { add2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityCurve, entityCurves } from "#foundation/model/sketch/entity-curves.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { SolverLine, SolverPoint } from "../problem/unknowns.ts";

import type { Drawing } from "./drawing.ts";
import { reaches } from "./drawn-arcs.ts";
import { boxAround, outlineOf, SIDES, type Outline, type Spot } from "./outline.ts";
import type { Shape } from "./shape.ts";

/** What is drawn of each shape, but for copies: they have their place with what they repeat. */
export function drawnOutlines(drawing: Drawing, curves: readonly SketchEntity[]): readonly Outline[] {
  const { geometry, points, rounded, shapeOf } = drawing;
  // Copies have no entry among the drawn points, so this is what drops their curves.
  const shown = new Set(points.map(({ id }) => id));
  const drawn = curves.filter((curve) => shown.has(firstPoint(curve)));
  const roundedIn = groupBy(rounded, shapeOf);
  const rows = rowsOf(drawing);
  // Shapes are compared as objects here and in the rows, so both rely on the same lookup.
  return [...groupBy(drawn, (curve) => shapeOf(firstPoint(curve)))].map(([shape, own]) => {
    // A set, because sides that meet share a corner, which should count once. Corners that were
    // rounded off are added, as no curve ends there any more.
    const corners = new Set([...own.flatMap(endsOf), ...(roundedIn.get(shape) ?? [])]);
    const spots = [
      ...[...corners].flatMap((id) => {
        const point = geometry.point(id);
        return point ? [spotAt(point, geometry.position(point))] : [];
      }),
      ...own.flatMap((curve) => farthestSpots(curve, drawing)),
    ];
    const row = rows.get(shape);
    const repeated = row ? lastCopies(spots, row, drawing) : [];
    const sides = own.flatMap((curve) => entityCurve(geometry.entities, curve) ?? []);
    return outlineOf(shape, [...spots, ...repeated], sides);
  });
}

const firstPoint = (entity: SketchEntity | undefined): string => entityPointIds(entity)[0] ?? "";

const spotAt = (point: SolverPoint, place: Vec2): Spot => ({ point, place, out: [0, 0] });

/**
 * The centre of an arc is left out, as it isn't on the outline. Round curves without ends give
 * nothing here and get their spots from where they reach farthest.
 */
function endsOf(entity: SketchEntity): readonly string[] {
  if (entity.kind === "arc") return [entity.start, entity.end];
  return entity.kind === "line" || entity.kind === "spline" ? entityPointIds(entity) : [];
}

/** Where round curves reach farthest. */
function farthestSpots(entity: SketchEntity, { geometry, at }: Drawing): readonly Spot[] {
  const middle = geometry.point(firstPoint(entity));
  if (!middle || entity.kind === "line" || entity.kind === "spline") return [];
  const curves = entityCurves(geometry.entities, entity).map(({ curve }) => curve);
  const [circle, [arc]] = [geometry.circle(entity.id), curves];
  if (circle && arc?.kind === "arc") {
    const { center, radius } = circle;
    // An arc has a spot only in directions it really covers: a quarter from 0° to 90° reaches
    // farthest to the right and up, but not to the left or down.
    const ways = SIDES.filter((out) => reaches({ start: arc.a0, sweep: arc.sweep }, out));
    // The radius is kept beside the centre, so the spot can follow either. With the centre at (10,
    // 5) and a radius of 3, the one to the right is at (13, 5).
    return ways.map((out) => ({ point: center, radius, out, place: add2(arc.c, scale2(out, at(radius))) }));
  }
  if (curves.length === 0) return [];
  // An ellipse or a text goes along as a whole, with the box around it. Holes are often halfway up.
  const [left, low, right, high] = boxAround(curves.flatMap((curve) => sampleCurve(curve)));
  // Six spots, left and right at three heights, all tied to the first point: they shift with it,
  // but don't know of a change in size.
  return [low, (low + high) / 2, high].flatMap((y) => [left, right].map((x) => spotAt(middle, [x, y])));
}

/** By shape, the way from what a pattern repeats in a row to its last copy, which goes along. */
function rowsOf({ sketch, geometry, shapeOf }: Drawing): ReadonlyMap<Shape, SolverLine> {
  const pointOf = (id: string | undefined): string => firstPoint(geometry.entities.get(id ?? ""));
  const ways = (sketch.patterns ?? []).flatMap(({ kind, sources, created }) => {
    const copies = created.filter((id) => kind === "linear" && pointOf(id) !== "");
    return sources.flatMap((source, i) => {
      // Counts from the end, as the last round of copies stands there in the order of the sources.
      // With two sources, the first takes the last but one and the second the last.
      const way = geometry.lineBetween(pointOf(source), pointOf(copies.at(i - sources.length)));
      return way ? [[shapeOf(pointOf(source)), way] as const] : [];
    });
  });
  return new Map(ways);
}

function lastCopies(spots: readonly Spot[], { a, b }: SolverLine, { geometry }: Drawing): readonly Spot[] {
  const way = sub2(geometry.position(b), geometry.position(a));
  // A spot at (2, 0) whose row leads from (0, 0) to (40, 0) is repeated at (42, 0).
  return spots.map((spot) => Object.assign({}, spot, { point: a, copy: b, place: add2(spot.place, way) }));
}
