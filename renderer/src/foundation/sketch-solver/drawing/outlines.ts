import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import type { Curve2D } from "#foundation/geometry/curves/curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";
import { entityEndpoints, entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityCurves } from "#foundation/model/sketch/entity-curves.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { DrawnArc, Outline, Spot, Strokes } from "./drawing.ts";
import { farthestWays } from "./drawn-arcs.ts";
import { boxAround, isWithin, SAME_PLACE, sizeOf, WAYS, type Axis, type Box } from "./places.ts";
import { cornerSpot, rimSpot } from "./spot.ts";

/** Hardly ever through a corner. */
const SLANTING: Vec2 = [0.8, 0.6];

/** What is drawn of each shape, the largest first. */
export function outlinesOf(drawing: Strokes): readonly Outline[] {
  const { sketch, geometry, points, arcs, rounded, shapeOf } = drawing;
  // The copies about a point stay out: they look like the first one, and stand where it has them.
  const shown = new Set(points.map(({ shape }) => shape));
  const drawn = sketch.entities.filter(
    (curve) => curve.kind !== "point" && !curve.construction && shown.has(shapeOf(firstPoint(curve))),
  );
  const round = new Map(arcs.map((arc) => [arc.id, arc]));
  const shapes = [...groupBy(drawn, (curve) => round.get(curve.id)?.shape ?? shapeOf(firstPoint(curve)))];
  const alone = shapes.map(([shape, own]) => {
    const corners = new Set([...own.flatMap(cornersOf), ...rounded.filter((id) => shape.has(id))]);
    const cornerSpots = [...corners].flatMap((id) => {
      const point = geometry.point(id);
      return point ? [cornerSpot(point, geometry.position(point))] : [];
    });
    const spots = [...cornerSpots, ...own.flatMap((curve) => farthestSpots(curve, round.get(curve.id), drawing))];
    const curves = own.flatMap((curve) => entityCurves(geometry.entities, curve).map((each) => each.curve));
    const box = boxAround(spots.map(({ place }) => place));
    const disc = own.length === 1 ? round.get(own[0]?.id ?? "") : undefined;
    const middle = disc ? cornerSpot(disc.center, geometry.position(disc.center)) : middleOf(spots, box);
    return { shape, spots, box, middle, curves };
  });
  const outlines: Outline[] = [];
  for (const outline of alone.toSorted((one, other) => sizeOf(other.box) - sizeOf(one.box))) {
    const frame = outlines.findLast((larger) => surrounds(larger, outline));
    const base = frame ?? outlines.findLast((larger) => doMeet(larger, outline));
    outlines.push({ ...outline, frame, base });
  }
  return outlines;
}

/** The leftmost and the rightmost, or the lowest and the highest. */
export function outermostSpots(spots: readonly Spot[], axis: Axis): readonly Spot[] {
  const sorted = spots.toSorted((one, other) => one.place[axis] - other.place[axis]);
  return [sorted[0], sorted.at(-1)].flatMap((spot) => spot ?? []);
}

function middleOf(spots: readonly Spot[], [left, low, right, high]: Box): Spot {
  const ends = WAYS.map(([axis]) => outermostSpots(spots, axis));
  return {
    place: [(left + right) / 2, (low + high) / 2],
    along: (way) =>
      WAYS.flatMap(([axis, along]) => {
        const step = scale2(along, way[axis] / 2);
        return way[axis] === 0 ? [] : (ends[axis] ?? []).flatMap((end) => end.along(step));
      }),
  };
}

const firstPoint = (entity: SketchEntity | undefined): string => entityPointIds(entity)[0] ?? "";

const cornersOf = (entity: SketchEntity): readonly string[] =>
  entity.kind === "spline" ? entityPointIds(entity) : (entityEndpoints(entity) ?? []);

/** Where round curves reach farthest. */
function farthestSpots(entity: SketchEntity, arc: DrawnArc | undefined, { geometry, at }: Strokes): readonly Spot[] {
  const middle = geometry.point(firstPoint(entity));
  if (!middle || entity.kind === "line" || entity.kind === "spline") return [];
  if (arc)
    return farthestWays(arc).map((out) => {
      const spot = rimSpot(arc, out, at);
      return arc.isCircle ? cornerSpot(middle, spot.place) : spot;
    });
  const curves = entityCurves(geometry.entities, entity).map(({ curve }) => curve);
  if (curves.length === 0) return [];
  // An ellipse or a text goes along as a whole, with the box around it.
  const [left, low, right, high] = boxAround(curves.flatMap((curve) => sampleCurve(curve)));
  return [low, high].flatMap((y) => [left, right].map((x) => cornerSpot(middle, [x, y])));
}

/** A way out of it crosses it an odd number of times; what lies beside a slanting side or a bow is only in the box. */
function surrounds({ box, curves }: Outline, inner: Pick<Outline, "spots" | "box">): boolean {
  const [corner] = inner.spots;
  if (!corner || !isWithin(box, inner.box)) return false;
  const wayOut: Curve2D = { kind: "line", a: corner.place, b: add2(corner.place, scale2(SLANTING, sizeOf(box) + 1)) };
  return curves.reduce((count, curve) => count + intersectCurves(curve, wayOut, SAME_PLACE).length, 0) % 2 === 1;
}

const doMeet = (one: Outline, other: Pick<Outline, "box" | "curves">): boolean =>
  boxesOverlap(one.box, other.box, SAME_PLACE) &&
  one.curves.some((curve) => other.curves.some((another) => intersectCurves(curve, another, SAME_PLACE).length > 0));
