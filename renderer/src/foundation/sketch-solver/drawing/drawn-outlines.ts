import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import type { EllipseCurve } from "#foundation/geometry/curves/curve.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import { parseOutlinePath, placeOutline } from "#foundation/model/sketch/outline-path.ts";
import type { SketchEntity, TextEntity } from "#foundation/model/sketch/sketch.ts";

import type { SolverLine, SolverPoint } from "../problem/unknowns.ts";

import type { Drawing } from "./drawing.ts";
import { reaches, type DrawnArc } from "./drawn-arcs.ts";
import { outlineOf, SIDES, type Outline, type Spot } from "./outline.ts";
import type { Segment } from "./segments.ts";
import type { Shape } from "./shape.ts";

/** Not yet put together with the others of its shape. */
interface ShapeSpot extends Spot {
  readonly shape: Shape;
}

interface Oval {
  readonly shape: Shape;
  readonly center: SolverPoint;
  readonly curve: EllipseCurve;
}

/** What is drawn of each shape. */
export function drawnOutlines(
  drawing: Drawing,
  curves: readonly SketchEntity[],
  segments: readonly Segment[],
  arcs: readonly DrawnArc[],
): readonly Outline[] {
  const ovals = ovalsIn(drawing, curves);
  const spots = groupBy(
    [
      ...corners(drawing, curves),
      ...textSpots(drawing, curves),
      ...arcSpots(drawing, arcs),
      ...ovals.flatMap(ovalSpots),
    ],
    ({ shape }) => shape,
  );
  const sides = groupBy([...ovals, ...sidesIn(drawing, segments, arcs)], ({ shape }) => shape);
  const rows = rowsOf(drawing);
  return [...spots].map(([shape, own]) => {
    const row = rows.get(shape);
    const repeated = row ? lastCopies(own, row, drawing) : [];
    return outlineOf(shape, [...own, ...repeated], sides.get(shape)?.map(({ curve }) => curve) ?? []);
  });
}

/** Where curves end, and where they would meet if they weren't rounded. */
function corners({ geometry, points, rounded }: Drawing, curves: readonly SketchEntity[]): readonly ShapeSpot[] {
  const ends = curves.flatMap((entity) => {
    if (entity.kind === "ellipse") return [];
    return entityPointIds(entity).filter((id) => !("center" in entity) || entity.center !== id);
  });
  const ids = new Set([...ends, ...rounded]);
  return points
    .filter(({ id }) => ids.has(id))
    .map(({ point, shape }) => ({ shape, point, out: [0, 0], place: geometry.position(point) }));
}

/** Around the letters of texts that stand alone: one that is tied to an outline is no part of that. */
const textSpots = ({ geometry, points }: Drawing, curves: readonly SketchEntity[]): readonly ShapeSpot[] =>
  curves.flatMap((text) => {
    const anchor = text.kind === "text" ? points.find(({ id }) => id === text.anchor) : undefined;
    if (text.kind !== "text" || !anchor || anchor.shape.size > 1) return [];
    const { point, shape } = anchor;
    return boxPlaces(text, geometry.position(point)).map((place) => ({ shape, point, out: [0, 0], place }));
  });

/** At both ends also halfway up, where holes often are. */
function boxPlaces({ outline, height, angle }: TextEntity, anchor: Vec2): readonly Vec2[] {
  const letters = placeOutline(parseOutlinePath(outline), anchor, height, angle).flat();
  if (letters.length === 0) return [];
  const [left, low, right, high] = controlPointBox(letters);
  return [low, (low + high) / 2, high].flatMap((level) => [left, right].map((end): Vec2 => [end, level]));
}

/** Where arcs reach farthest. Copies have their place with what they repeat. */
function arcSpots({ geometry, at, points }: Drawing, arcs: readonly DrawnArc[]): readonly ShapeSpot[] {
  const shown = new Set(points.map(({ point }) => point));
  return arcs
    .filter(({ center }) => shown.has(center))
    .flatMap((arc) => {
      const { center, radius, shape } = arc;
      return SIDES.filter((way) => reaches(arc, way)).map((out) => {
        const place = add2(geometry.position(center), scale2(out, at(radius)));
        return { shape, point: center, radius, out, place };
      });
    });
}

const ovalsIn = ({ geometry, shapeOf }: Drawing, curves: readonly SketchEntity[]): readonly Oval[] =>
  curves.flatMap((entity) => {
    if (entity.kind !== "ellipse") return [];
    const [curve, center] = [entityCurve(geometry.entities, entity), geometry.point(entity.center)];
    return curve?.kind === "ellipse" && center ? [{ shape: shapeOf(entity.center), center, curve }] : [];
  });

const ovalSpots = ({ shape, center, curve }: Oval): readonly ShapeSpot[] =>
  SIDES.map((out) => {
    const [x, y] = rotate2(out, -curve.rot);
    const place = add2(curve.c, scale2(out, Math.hypot(curve.rx * x, curve.ry * y)));
    return { shape, point: center, out, place };
  });

const sidesIn = ({ geometry, at }: Drawing, segments: readonly Segment[], arcs: readonly DrawnArc[]) => [
  ...segments.map(({ a, b, shape }) => {
    const curve = { kind: "line", a: geometry.position(a), b: geometry.position(b) } as const;
    return { shape, curve };
  }),
  ...arcs.map(({ center, radius, shape, start, sweep }) => {
    const curve = { kind: "arc", c: geometry.position(center), r: at(radius), a0: start, sweep } as const;
    return { shape, curve };
  }),
];

/** By shape, the way from what a pattern repeats in a row to its last copy, which goes along. */
function rowsOf({ sketch, geometry, shapeOf }: Drawing): ReadonlyMap<Shape, SolverLine> {
  const pointOf = (id = ""): string => entityPointIds(geometry.entities.get(id))[0] ?? "";
  const ways = (sketch.patterns ?? []).flatMap(({ kind, sources, created }) => {
    const copies = created.filter((id) => kind === "linear" && pointOf(id) !== "");
    return sources.flatMap((source, i) => {
      const way = geometry.lineBetween(pointOf(source), pointOf(copies.at(i - sources.length)));
      return way ? [[shapeOf(pointOf(source)), way] as const] : [];
    });
  });
  return new Map(ways);
}

function lastCopies(spots: readonly Spot[], { a, b }: SolverLine, { geometry }: Drawing): readonly Spot[] {
  const way = sub2(geometry.position(b), geometry.position(a));
  return spots.map((spot) => Object.assign({}, spot, { point: a, copy: b, place: add2(spot.place, way) }));
}
