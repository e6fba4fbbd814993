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
import { farthestWays } from "./drawn-sides.ts";
import { cornerSpot, rimSpot } from "./measures.ts";
import { boxAround, isWithin, SAME_PLACE, sizeOf, WAYS, type Axis, type Box } from "./places.ts";

/** No ratio of whole numbers: from one place on a grid it leads to no other, where it would cross two sides at once. */
const OFF_GRID: Vec2 = [1, Math.SQRT1_2];

/** What is drawn of each shape, the largest first. */
export function outlinesOf(drawing: Strokes): readonly Outline[] {
  const { sketch, geometry, points, arcs, shapeOf } = drawing;
  /** What round curves are built on, but don't run through. */
  const middles = new Set(sketch.entities.flatMap(middlesOf));
  const roundings = arcs.filter(({ isRounding }) => isRounding);
  const roundedEnds = new Set(roundings.flatMap(({ ends }) => ends));
  // The copies about a point stay out: they look like the first one, and stand where it has them.
  const shown = new Set(points.map(({ shape }) => shape));
  const drawn = sketch.entities.filter(
    (entity) => entity.kind !== "point" && !entity.construction && shown.has(shapeOf(lastPoint(entity))),
  );
  const round = new Map(arcs.map((arc) => [arc.id, arc]));
  const shapes = groupBy(drawn, (entity) => round.get(entity.id)?.shape ?? shapeOf(lastPoint(entity)));
  const alone = [...shapes].map(([shape, own]) => {
    const corners = [...shape]
      .filter((id) => !middles.has(id))
      .flatMap((id) => geometry.point(id) ?? [])
      .filter((point) => !roundedEnds.has(point));
    const spots = [
      ...corners.map((corner) => cornerSpot(corner, geometry.position(corner))),
      ...own.flatMap((entity) => farthestSpots(entity, round.get(entity.id), drawing)),
    ];
    const box = boxAround(spots.map(({ place }) => place));
    const disc = own.length === 1 ? geometry.circle(own[0]?.id) : undefined;
    const middle = disc ? cornerSpot(disc.center, geometry.position(disc.center)) : middleOf(spots, box);
    const curves = own.flatMap((entity) => entityCurves(geometry.entities, entity).map(({ curve }) => curve));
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

const lastPoint = (entity: SketchEntity): string => entityPointIds(entity).at(-1) ?? "";

const middlesOf = (entity: SketchEntity): readonly string[] =>
  entity.kind === "spline" ? [] : entityPointIds(entity).filter((id) => !entityEndpoints(entity)?.includes(id));

/** Where round curves reach farthest. */
function farthestSpots(entity: SketchEntity, arc: DrawnArc | undefined, { geometry, at }: Strokes): readonly Spot[] {
  const onRim = arc && !arc.isRounding ? farthestWays(arc.curve).map((out) => rimSpot(arc, out, at)) : [];
  const middle = geometry.point(entityPointIds(entity)[0]);
  if (!middle || entity.kind === "line" || entity.kind === "arc" || entity.kind === "spline") return onRim;
  // A circle goes along as a whole. So does an ellipse or a text, with the box around it.
  if (arc) return onRim.map(({ place }) => cornerSpot(middle, place));
  const curves = entityCurves(geometry.entities, entity).map(({ curve }) => curve);
  if (curves.length === 0) return [];
  const [left, low, right, high] = boxAround(curves.flatMap((curve) => sampleCurve(curve)));
  return [low, high].flatMap((y) => [left, right].map((x) => cornerSpot(middle, [x, y])));
}

/** The leftmost and the rightmost, or the lowest and the highest. */
export function outermostSpots(spots: readonly Spot[], axis: Axis): readonly Spot[] {
  const sorted = spots.toSorted((one, other) => one.place[axis] - other.place[axis]);
  return [sorted[0], sorted.at(-1)].flatMap((spot) => spot ?? []);
}

const middleOf = (spots: readonly Spot[], [left, low, right, high]: Box): Spot => ({
  place: [(left + right) / 2, (low + high) / 2],
  along: (way) =>
    WAYS.filter(([axis]) => way[axis] !== 0).flatMap(([axis, along]) =>
      outermostSpots(spots, axis).flatMap((end) => end.along(scale2(along, way[axis] / 2))),
    ),
});

/** A way out of it crosses it an odd number of times; what lies beside a slanting side or a bow is only in the box. */
function surrounds({ box, curves }: Outline, inner: Pick<Outline, "spots" | "box">): boolean {
  const [corner] = inner.spots;
  if (!corner || !isWithin(box, inner.box)) return false;
  const wayOut: Curve2D = { kind: "line", a: corner.place, b: add2(corner.place, scale2(OFF_GRID, sizeOf(box) + 1)) };
  return curves.reduce((count, curve) => count + intersectCurves(curve, wayOut, SAME_PLACE).length, 0) % 2 === 1;
}

const doMeet = (one: Outline, other: Pick<Outline, "box" | "curves">): boolean =>
  boxesOverlap(one.box, other.box, SAME_PLACE) &&
  one.curves.some((curve) => other.curves.some((another) => intersectCurves(curve, another, SAME_PLACE).length > 0));
