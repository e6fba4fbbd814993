/*
 * Turns the entities of an imported drawing into sketch entities in millimetres. Entities are
 * scaled first, those out of reach are left out, and the tolerance for points that meet is taken
 * from the size of what remains. addEntity then hands each one to a function for its kind, and
 * polyline segments and full turns pass on to those for lines, arcs and circles. They share one
 * SketchBuilder, which gives out the ids, gathers the curves and keeps the counts.
 */
import { add2, dist2, length2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { isClampedKnotVector } from "#foundation/geometry/curves/control-spline.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { EMPTY_SKETCH, type Sketch, type SketchFeature } from "#foundation/model/sketch/sketch.ts";

import { isWholeTurn, pointOnCircle, polylineSegments, sweepBetween, type PolylineSegment } from "./arcs.ts";
import { ellipsePoint, ellipseSweep, isValidSpline, minorAxis, sampleDrawingCurve } from "./curve-points.ts";
import type { DrawingEllipse, DrawingEntity, DrawingSpline, ImportedDrawing } from "./drawing-entity.ts";
import { drawingEntityExtentPoints } from "./extent-points.ts";
import { scaleDrawingEntities } from "./scale-entities.ts";
import { SketchBuilder, type DrawingSketchStats } from "./sketch-builder.ts";

interface DrawingPlacement {
  readonly scaleToMm: number;
  readonly offset?: Vec2;
  /** Whether ends that meet become one point; they do unless this is false. */
  readonly connect?: boolean;
}

/** Millimetres beyond any drawing, and far below where the squares of numbers overflow. */
const FARTHEST = 1e15;
/**
 * NaN fails both comparisons, so a point with a broken coordinate counts as out of reach.
 */
const isInReach = ([x, y]: Vec2): boolean => Math.abs(x) < FARTHEST && Math.abs(y) < FARTHEST;

/** The sketch with the drawing's curves added to it. */
export function drawingToSketch(
  entities: readonly DrawingEntity[],
  { scaleToMm, offset, connect = true }: DrawingPlacement,
  sketch: Sketch = EMPTY_SKETCH,
): { readonly sketch: Sketch; readonly stats: Readonly<DrawingSketchStats> } {
  // Scaling comes first because the limit is in millimetres. One extent point out of reach removes
  // the whole entity.
  const usable = scaleDrawingEntities(entities, scaleToMm).filter((entity) =>
    drawingEntityExtentPoints(entity).every(isInReach),
  );
  // Starts at 1, so the tolerance below is at least 1e-6 mm. A drawing whose largest coordinate is
  // 2500 mm gets 0.0025 mm.
  const reach = usable
    .flatMap(drawingEntityExtentPoints)
    .reduce((largest, [x, y]) => Math.max(largest, Math.abs(x), Math.abs(y)), 1);
  const builder = new SketchBuilder(sketch, reach * 1e-6, connect);
  builder.stats.dropped = entities.length - usable.length;
  // The entities are in millimetres by now, so this second pass only moves them. The tolerance
  // still follows from their places before the move.
  for (const entity of offset ? scaleDrawingEntities(usable, 1, offset) : usable) addEntity(builder, entity);
  return { sketch: { ...sketch, entities: [...sketch.entities, ...builder.entities] }, stats: builder.stats };
}

export interface DrawingStep extends DrawingPlacement {
  readonly id: string;
  readonly name: string;
  readonly plane: PlaneRef;
  readonly drawing: Pick<ImportedDrawing, "entities">;
}

export interface DrawnSketch {
  readonly feature: SketchFeature;
  readonly stats: Readonly<DrawingSketchStats>;
}

export function drawingToSketchFeature({ id, name, plane, drawing, ...placement }: DrawingStep): DrawnSketch {
  const { sketch, stats } = drawingToSketch(drawing.entities, placement);
  // A drawing that yields neither a curve nor a point is an error for the user, rather than an
  // empty feature.
  if (stats.curves + stats.points === 0) {
    throw new Error("The DXF file has no lines, arcs, circles, polylines, splines or points to import");
  }
  return { feature: { id, name, suppressed: false, kind: "sketch", plane, ...sketch }, stats };
}

function addEntity(builder: SketchBuilder, entity: DrawingEntity): void {
  switch (entity.kind) {
    case "line":
      return addLine(builder, entity.a, entity.b);
    case "circle":
      return addCircle(builder, entity.center, entity.radius);
    case "arc": {
      const { center, radius, start, end } = entity;
      // The order is start, then end, to match the sweep that is measured from start to end.
      const ends = [pointOnCircle(center, radius, start), pointOnCircle(center, radius, end)] as const;
      return addArc(builder, center, radius, ends, sweepBetween(start, end));
    }
    case "polyline":
      for (const segment of polylineSegments(entity)) addSegment(builder, segment);
      return;
    case "ellipse":
      return addEllipse(builder, entity);
    case "spline":
      return addSpline(builder, entity);
    case "point":
      builder.point(entity.p);
      builder.stats.points++;
  }
}

function addLine(builder: SketchBuilder, a: Vec2, b: Vec2): void {
  if (builder.areOnePoint(a, b)) return builder.drop();
  builder.curve({ id: builder.nextId("l"), kind: "line", a: builder.end(a), b: builder.end(b) });
}

function addSegment(builder: SketchBuilder, { a, b, arc }: PolylineSegment): void {
  // A nearly straight bulge has its centre extremely far away; such a segment becomes a line. If
  // its ends meet, addLine drops it.
  if (!arc || builder.areOnePoint(a, b) || !isInReach(arc.c)) return addLine(builder, a, b);
  // The sketch arc stores a start and an end but no direction. A clockwise segment, with a
  // negative sweep, therefore swaps its ends and takes the positive angle.
  addArc(builder, arc.c, arc.r, arc.sweep > 0 ? [a, b] : [b, a], Math.abs(arc.sweep));
}

function addCircle(builder: SketchBuilder, center: Vec2, radius: number): void {
  // Written as a negation so that a radius of NaN is dropped too.
  if (!(radius > builder.tolerance)) return builder.drop();
  builder.curve({ id: builder.nextId("c"), kind: "circle", center: builder.point(center), radius });
}

type Ends = readonly [start: Vec2, end: Vec2];

/** Angles are rounded in files: ends that meet tell that a curve is closed, or next to nothing. */
function extentOf(builder: SketchBuilder, ends: Ends, sweep: number): "whole" | "part" | "none" {
  if (!ends.every(isInReach)) return "none";
  if (isWholeTurn(sweep)) return "whole";
  if (!builder.areOnePoint(...ends)) return "part";
  // The ends meet here, so only the angle tells the two cases apart: a sweep of 6.28 is a circle
  // with rounded angles, one of 0.0001 is a speck.
  return sweep > Math.PI ? "whole" : "none";
}

function addArc(builder: SketchBuilder, center: Vec2, radius: number, ends: Ends, sweep: number): void {
  const extent = extentOf(builder, ends, sweep);
  // Must come before the calls that make points, or a dropped arc would leave its centre in the
  // sketch.
  if (extent === "none" || !(radius > builder.tolerance)) return builder.drop();
  if (extent === "whole") return addCircle(builder, center, radius);
  builder.curve({
    id: builder.nextId("a"),
    kind: "arc",
    center: builder.point(center),
    start: builder.end(ends[0]),
    end: builder.end(ends[1]),
  });
}

function addEllipse(builder: SketchBuilder, ellipse: DrawingEllipse): void {
  const { center, major, ratio, start } = ellipse;
  const sweep = ellipseSweep(ellipse);
  // The end is start plus sweep, so that the points fit the same sweep that extentOf judges.
  const ends = [ellipsePoint(ellipse, start), ellipsePoint(ellipse, start + sweep)] as const;
  const minorEnd = add2(center, minorAxis(ellipse));
  const extent = extentOf(builder, ends, sweep);
  // Tests the shorter half axis. With a major of 10, a ratio of 0.5 gives 5, while a ratio of 2
  // gives 10, as the major is then the shorter one.
  const isFlat = !(length2(major) * Math.min(1, ratio) > builder.tolerance);
  if (extent === "none" || isFlat || !isInReach(minorEnd)) return builder.drop();
  const axes = {
    center: builder.point(center),
    major: builder.point(add2(center, major)),
    minor: builder.point(minorEnd),
  };
  if (extent === "whole") return builder.curve({ id: builder.nextId("e"), kind: "ellipse", ...axes });
  const id = builder.nextId("ea");
  builder.curve({ id, kind: "ellipticArc", ...axes, start: builder.end(ends[0]), end: builder.end(ends[1]) });
}

/**
 * Only the first and last points may join the ends of other curves; those between stay points of
 * their own.
 */
const splinePoints = (builder: SketchBuilder, points: readonly Vec2[]): readonly string[] =>
  points.map((point, index) =>
    index === 0 || index === points.length - 1 ? builder.end(point) : builder.point(point),
  );

function addSpline(builder: SketchBuilder, spline: DrawingSpline): void {
  const { degree, controlPoints, knots, weights, fitPoints, closed } = spline;
  // Only a spline without weights and with clamped knots keeps its control points exactly; others
  // go through fit points or samples below.
  if (!weights && isValidSpline(spline) && isClampedKnotVector(knots, controlPoints.length, degree)) {
    const first = knots[0] ?? 0;
    const range = (knots.at(-1) ?? 1) - first;
    if (!Number.isFinite(range)) return builder.drop();
    // Knots are shifted and scaled to run from 0 to 1: 2, 2, 2, 5, 8, 8, 8 becomes 0, 0, 0, 0.5,
    // 1, 1, 1.
    return builder.curve({
      id: builder.nextId("s"),
      kind: "spline",
      mode: "control",
      points: splinePoints(builder, controlPoints),
      degree,
      knots: knots.map((knot) => (knot - first) / range),
    });
  }
  // A closed spline need not name its first point again.
  if (!weights && fitPoints.length >= 2) {
    // If the file did repeat the first point, addFitSpline removes the double.
    return addFitSpline(builder, closed ? [...fitPoints, ...fitPoints.slice(0, 1)] : fitPoints);
  }
  if (controlPoints.length < 2) return builder.drop();
  const samples = sampleDrawingCurve(spline, 12).filter(isInReach);
  // With fewer than two samples in reach, the control points themselves stand in as a rough
  // course.
  addFitSpline(builder, samples.length >= 2 ? samples : controlPoints);
  builder.stats.approximated++;
}

function addFitSpline(builder: SketchBuilder, through: readonly Vec2[]): void {
  // Removes points that repeat the one just before them. The first has none before it and stays.
  const points = through.filter((point, index) => {
    const before = through[index - 1];
    return !before || dist2(before, point) > builder.tolerance;
  });
  if (points.length < 2) return builder.drop();
  const id = builder.nextId("s");
  builder.curve({ id, kind: "spline", mode: "fit", points: splinePoints(builder, points), handles: [null, null] });
}
