import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import type { LineCurve } from "#foundation/geometry/curves/curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import { parseOutlinePath, placeOutline } from "#foundation/model/sketch/outline-path.ts";
import type { TextEntity } from "#foundation/model/sketch/sketch.ts";

import type { SolverLine } from "../problem/unknowns.ts";

import type { Drawing, Shape } from "./drawing.ts";
import { reaches, type DrawnArc } from "./drawn-arcs.ts";
import { doOverlap, isWithin, outlineOf, SAME_PLACE, SIDES, sizeOf, type Outline, type Spot } from "./outline.ts";
import { withSpan, type Span } from "./span.ts";

/** A line, or the way from one point of a spline to the next. */
export interface Segment extends SolverLine, Span {
  readonly id: string;
  readonly shape: Shape;
}

/** How the shapes of a drawing lie to each other. */
export interface Layout {
  readonly outlines: readonly Outline[];
  readonly segments: readonly Segment[];
  readonly solidArcs: readonly DrawnArc[];
  /** The smallest outline in which another lies. */
  readonly frameOf: (outline: Outline) => Outline | undefined;
  /** Its frame, or else the smallest larger outline that it touches or crosses: it goes along with that. */
  readonly baseOf: (outline: Outline) => Outline | undefined;
  /** All outlines in which others lie, or on which they stand. */
  readonly allBases: readonly Outline[];
}

export function layoutOf(drawing: Drawing): Layout {
  const { sketch, geometry, at, points, shapeOf, rounded } = drawing;
  const curves = sketch.entities.filter((entity) => entity.kind !== "point" && entity.construction !== true);
  const segments = curves.flatMap((entity): readonly Segment[] => {
    const ids = entity.kind === "line" || entity.kind === "spline" ? entityPointIds(entity) : [];
    return ids.slice(1).flatMap((id, i) => {
      const line = geometry.lineBetween(ids[i], id);
      return line ? [withSpan({ id: entity.id, a: line.a, b: line.b, shape: shapeOf(id) }, at)] : [];
    });
  });
  const solidArcs = drawing.arcs.filter(({ isHelper }) => !isHelper);

  const spots = new Map<Shape, Spot[]>();
  // Copies have their place with what they repeat.
  const shown = new Set(points.map(({ point }) => point));
  const corners = new Set([
    ...curves.flatMap((entity) =>
      entity.kind === "ellipse"
        ? []
        : entityPointIds(entity).filter((id) => !("center" in entity) || entity.center !== id),
    ),
    ...rounded,
  ]);
  for (const { id, point, shape } of points)
    if (corners.has(id)) addToList(spots, shape, { point, out: [0, 0], place: geometry.position(point) });
  for (const text of curves) {
    const anchor = text.kind === "text" ? points.find(({ id }) => id === text.anchor) : undefined;
    // One that is tied to an outline is no part of that.
    if (text.kind !== "text" || !anchor || anchor.shape.size > 1) continue;
    for (const place of boxPlaces(text, geometry.position(anchor.point)))
      addToList(spots, anchor.shape, { point: anchor.point, out: [0, 0], place });
  }
  for (const side of solidArcs) {
    const { center, radius, shape } = side;
    for (const out of shown.has(center) ? SIDES.filter((way) => reaches(side, way)) : []) {
      const place = add2(geometry.position(center), scale2(out, at(radius)));
      addToList(spots, shape, { point: center, radius, out, place });
    }
  }
  const ovals = curves.flatMap((entity) => {
    if (entity.kind !== "ellipse") return [];
    const [curve, center] = [entityCurve(geometry.entities, entity), geometry.point(entity.center)];
    return curve?.kind === "ellipse" && center ? [{ curve, center, shape: shapeOf(entity.center) }] : [];
  });
  for (const { curve, center, shape } of ovals) {
    for (const out of SIDES) {
      const [x, y] = rotate2(out, -curve.rot);
      const place = add2(curve.c, scale2(out, Math.hypot(curve.rx * x, curve.ry * y)));
      addToList(spots, shape, { point: center, out, place });
    }
  }
  for (const [shape, { a, b }] of rowsOf(drawing)) {
    const way = sub2(geometry.position(b), geometry.position(a));
    for (const spot of spots.get(shape)?.slice() ?? [])
      addToList(spots, shape, { ...spot, point: a, copy: b, place: add2(spot.place, way) });
  }
  const drawn = new Map<Shape, Outline["curves"][number][]>();
  for (const { curve, shape } of ovals) addToList(drawn, shape, curve);
  for (const { a, b, shape } of segments)
    addToList(drawn, shape, { kind: "line", a: geometry.position(a), b: geometry.position(b) });
  for (const { center, radius, shape, start, sweep } of solidArcs)
    addToList(drawn, shape, { kind: "arc", c: geometry.position(center), r: at(radius), a0: start, sweep });
  const outlines = [...spots].map(([shape, all]) => outlineOf(shape, all, drawn.get(shape) ?? []));
  const bySize = outlines.toSorted((one, other) => sizeOf(one) - sizeOf(other));
  const eachWith = (find: (outline: Outline, larger: readonly Outline[]) => Outline | undefined) =>
    new Map(
      bySize.flatMap((outline, i) => {
        const found = find(outline, bySize.slice(i + 1));
        return found ? [[outline, found] as const] : [];
      }),
    );
  const frames = eachWith((outline, larger) =>
    larger.find((other) => isWithin(other.box, outline.box) && surrounds(other, outline)),
  );
  const doesEndOn = (one: Outline, other: Outline): boolean => drawing.endsOn.get(one.shape)?.has(other.shape) === true;
  const bases = eachWith(
    (outline, larger) =>
      frames.get(outline) ??
      larger.find((other) => doOverlap(other.box, outline.box) && !doesEndOn(other, outline) && doMeet(other, outline)),
  );
  return {
    outlines,
    segments,
    solidArcs,
    frameOf: (outline) => frames.get(outline),
    baseOf: (outline) => bases.get(outline),
    allBases: [...new Set(bases.values())],
  };
}

/** Around its letters, at both ends also halfway up, where holes often are. */
function boxPlaces({ outline, height, angle }: TextEntity, anchor: Vec2): readonly Vec2[] {
  const letters = placeOutline(parseOutlinePath(outline), anchor, height, angle).flat();
  const [left, low, right, high] = controlPointBox(letters);
  const levels = letters.length > 0 ? [low, (low + high) / 2, high] : [];
  return levels.flatMap((level) => [left, right].map((end): Vec2 => [end, level]));
}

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

/**
 * Whether the first corner of another has its curves on at least three sides. What lies beside a slant or a bow is in the
 * box, too.
 */
function surrounds({ box, curves }: Outline, { spots: [corner] }: Outline): boolean {
  if (!corner) return false;
  const [x, y] = corner.place;
  const reach = Math.max(box[2] - box[0], box[3] - box[1]) + 1;
  const open = SIDES.filter(([alongX, alongY]) => {
    const sight: LineCurve = { kind: "line", a: corner.place, b: [x + reach * alongX, y + reach * alongY] };
    return !curves.some((curve) => intersectCurves(curve, sight, SAME_PLACE).length > 0);
  });
  return open.length < 2;
}

const doMeet = (one: Outline, other: Outline): boolean =>
  one.curves.some((curve) => other.curves.some((another) => intersectCurves(curve, another, SAME_PLACE).length > 0));
