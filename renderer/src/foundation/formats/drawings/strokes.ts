/*
 * Turns drawing entities into the strokes of a pen. Circles, arcs and bulges stay true arcs,
 * ellipses and splines are flattened to lines, and a point becomes a small cross. An entity gives
 * at most one path, which also tells whether it is construction. The box around the paths is then
 * taken from the places that the pen reaches.
 */
import { add2, type Box2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import { curvePoint, type ArcCurve } from "#foundation/geometry/curves/curve.ts";

import { pointOnCircle, polylineSegments, sweepBetween, type PolylineSegment } from "./arcs.ts";
import { flattenDrawingCurve } from "./curve-points.ts";
import { CONSTRUCTION_LAYER, type DrawingEntity } from "./drawing-entity.ts";

/** What a pen does; `p` is where it stands afterwards. */
export type PathSegment =
  | { readonly kind: "move" | "line"; readonly p: Vec2 }
  | (ArcCurve & { readonly p: Vec2 })
  | { readonly kind: "close" };

export interface DrawingPath {
  /**
   * Begins with a move; the cross of a point has a second one.
   */
  readonly segments: readonly PathSegment[];
  readonly construction: boolean;
}

/** The width of lines, and the dash and the gap of construction lines, in millimetres. */
export const PEN = { width: 0.25, dashes: [2, 1] } as const;

/**
 * In the unit of the entities, as is the arm of the cross.
 */
const CURVE_TOLERANCE = 0.001;
const CROSS_ARM = 0.25;

/**
 * A polyline without points has no segments and so gives no path.
 */
export const drawingPaths = (entities: readonly DrawingEntity[]): readonly DrawingPath[] =>
  entities
    .map((entity) => ({ segments: segmentsOf(entity), construction: entity.layer === CONSTRUCTION_LAYER }))
    .filter(({ segments }) => segments.length > 0);

const through = (points: readonly Vec2[]): readonly PathSegment[] =>
  points.map((p, index) => ({ kind: index === 0 ? "move" : "line", p }));

/**
 * An arc takes the polyline's own vertex as its end, so the next stroke starts exactly there.
 */
const strokeAlong = ({ arc, b }: PolylineSegment): PathSegment => (arc ? { ...arc, p: b } : { kind: "line", p: b });

function segmentsOf(entity: DrawingEntity): readonly PathSegment[] {
  switch (entity.kind) {
    case "line":
      return through([entity.a, entity.b]);
    case "circle":
    case "arc": {
      const { center: c, radius: r } = entity;
      const from = (angle: number): PathSegment => ({ kind: "move", p: pointOnCircle(c, r, angle) });
      const arc = (a0: number, sweep: number): PathSegment => ({
        kind: "arc",
        c,
        r,
        a0,
        sweep,
        p: pointOnCircle(c, r, a0 + sweep),
      });
      // An arc that ends where it begins draws nothing.
      if (entity.kind === "circle") return [from(0), arc(0, Math.PI), arc(Math.PI, Math.PI), { kind: "close" }];
      // The angles cannot just be subtracted, since an arc may run across angle 0, as from 1.5π to
      // π/2.
      return [from(entity.start), arc(entity.start, sweepBetween(entity.start, entity.end))];
    }
    case "polyline":
      // The first point only sets the pen down; each segment then draws to its own end.
      return [
        ...through(entity.points.slice(0, 1)),
        ...polylineSegments(entity).map(strokeAlong),
        ...(entity.closed && entity.points.length > 0 ? [{ kind: "close" } as const] : []),
      ];
    case "ellipse":
    case "spline":
      return through(flattenDrawingCurve(entity, CURVE_TOLERANCE));
    case "point":
      // A point at [5, 5] is crossed from 4.75 to 5.25 in both directions.
      return [
        ...through([-CROSS_ARM, CROSS_ARM].map((arm) => add2(entity.p, [arm, 0]))),
        ...through([-CROSS_ARM, CROSS_ARM].map((arm) => add2(entity.p, [0, arm]))),
      ];
  }
}

function pointsOf(segment: PathSegment): readonly Vec2[] {
  if (segment.kind === "close") return [];
  if (segment.kind !== "arc") return [segment.p];
  // The start of the arc is left out, since the segment before it ended there. A half circle from
  // angle 0 has its top at the eighth of the 16 steps, so the box of a circle reaches its full
  // radius.
  return Array.from({ length: 16 }, (_, step) => curvePoint(segment, (step + 1) / 16));
}

/**
 * Without paths there is nothing to measure, so the box is all zeros. The width of the pen is not
 * added.
 */
export const pathBounds = (paths: readonly DrawingPath[]): Box2 =>
  paths.length === 0 ? [0, 0, 0, 0] : controlPointBox(paths.map(({ segments }) => segments.flatMap(pointsOf)));
