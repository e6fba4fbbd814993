import { angleOf } from "#foundation/basics/math/direction.ts";
import { dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { BezierSegment } from "#foundation/geometry/curves/bezier.ts";
import { controlSplineBeziers } from "#foundation/geometry/curves/control-spline.ts";
import {
  ellipseAngleOf,
  FULL_TURN,
  normalizeAngle,
  type Curve2D,
  type Ellipse,
} from "#foundation/geometry/curves/curve.ts";
import { fitSplineBeziers } from "#foundation/geometry/curves/fit-spline.ts";

import { entityRadius } from "./entities.ts";
import { parseOutlinePath, placeOutline, type OutlineLoop } from "./outline-path.ts";
import {
  entityMap,
  pointOf,
  type ArcEntity,
  type CircleEntity,
  type CurveEntity,
  type EllipseEntity,
  type EllipticArcEntity,
  type EntityMap,
  type Sketch,
  type SketchEntity,
  type SplineEntity,
  type TextEntity,
} from "./sketch.ts";

/** One curve of a sketch; a text has one for each closed contour. */
export interface SketchCurve {
  /** The entity's id, for a contour of a text followed by "." and its number from 0. */
  readonly id: string;
  readonly entityId: string;
  readonly entity: CurveEntity;
  readonly curve: Curve2D;
}

export interface SketchCurveOptions {
  readonly includeConstruction?: boolean;
  /** Texts are included unless this is false. */
  readonly includeText?: boolean;
}

/** Every curve of the sketch, in stored order. */
export function sketchCurves(
  sketch: Pick<Sketch, "entities">,
  { includeConstruction = false, includeText = true }: SketchCurveOptions = {},
): readonly SketchCurve[] {
  const entities = entityMap(sketch);
  return sketch.entities.flatMap((entity) => {
    if (entity.kind === "point" || (entity.construction && !includeConstruction)) return [];
    if (entity.kind === "text" && !includeText) return [];
    return entityCurves(entities, entity).map(({ id, curve }) => ({ id, entityId: entity.id, entity, curve }));
  });
}

export function entityCurves(entities: EntityMap, entity: SketchEntity): readonly Pick<SketchCurve, "id" | "curve">[] {
  if (entity.kind === "text") {
    return textContours(entities, entity).map((segs, i) => ({
      id: `${entity.id}.${i}`,
      curve: { kind: "bezier", segs },
    }));
  }
  const curve = entityCurve(entities, entity);
  return curve ? [{ id: entity.id, curve }] : [];
}

/** The curve of an entity; nothing for points and texts, and where a point is missing or the shape is impossible. */
export function entityCurve(entities: EntityMap, entity: SketchEntity): Curve2D | undefined {
  if (entity.kind === "line") {
    const a = pointOf(entities, entity.a);
    const b = pointOf(entities, entity.b);
    return a && b && { kind: "line", a, b };
  }
  if (entity.kind === "circle" || entity.kind === "arc") return roundCurve(entities, entity);
  if (entity.kind === "ellipse" || entity.kind === "ellipticArc") return ellipticCurve(entities, entity);
  if (entity.kind !== "spline") return undefined;
  const segs = splineBeziers(entities, entity);
  return segs.length > 0 ? { kind: "bezier", segs } : undefined;
}

function roundCurve(entities: EntityMap, entity: CircleEntity | ArcEntity): Curve2D | undefined {
  const c = pointOf(entities, entity.center);
  if (!c) return undefined;
  const r = entityRadius(entities, entity);
  if (entity.kind === "circle") return { kind: "arc", c, r, a0: 0, sweep: FULL_TURN };
  const start = pointOf(entities, entity.start);
  const end = pointOf(entities, entity.end);
  if (!start || !end) return undefined;
  const a0 = angleOf(sub2(start, c));
  return { kind: "arc", c, r, a0, sweep: sweepBetween(a0, angleOf(sub2(end, c))) };
}

function ellipticCurve(entities: EntityMap, entity: EllipseEntity | EllipticArcEntity): Curve2D | undefined {
  const center = pointOf(entities, entity.center);
  const major = pointOf(entities, entity.major);
  const minor = pointOf(entities, entity.minor);
  if (!center || !major || !minor) return undefined;
  const ellipse = ellipseFromPoints(center, major, minor);
  if (!(ellipse.rx > 0 && ellipse.ry > 0)) return undefined;
  if (entity.kind === "ellipse") return { kind: "ellipse", ...ellipse, a0: 0, sweep: FULL_TURN };
  const start = pointOf(entities, entity.start);
  const end = pointOf(entities, entity.end);
  if (!start || !end) return undefined;
  const a0 = ellipseAngleOf(ellipse, start);
  return { kind: "ellipse", ...ellipse, a0, sweep: sweepBetween(a0, ellipseAngleOf(ellipse, end)) };
}

/** Counter-clockwise; a whole turn when both directions are the same. */
function sweepBetween(from: number, to: number): number {
  const sweep = normalizeAngle(to - from);
  return sweep < 1e-12 ? FULL_TURN : sweep;
}

/** Only the distance of the minor point counts, not its direction. */
export const ellipseFromPoints = (center: Vec2, major: Vec2, minor: Vec2): Ellipse => ({
  c: center,
  rx: dist2(center, major),
  ry: dist2(center, minor),
  rot: angleOf(sub2(major, center)),
});

/** The pieces of a spline as it is drawn; none when a point is missing. */
export function splineBeziers(entities: EntityMap, spline: SplineEntity): readonly BezierSegment[] {
  const points = spline.points.map((id) => pointOf(entities, id)).filter((point) => point !== undefined);
  if (points.length < spline.points.length) return [];
  if (spline.mode === "control") return controlSplineBeziers(points, spline.degree, spline.knots);
  const [start, end] = (spline.handles ?? []).map((id) => (id === null ? undefined : pointOf(entities, id)));
  return fitSplineBeziers(points, [start, end]);
}

/** The outlines of a text where it stands; none when its anchor is missing. */
export function textContours(entities: EntityMap, text: TextEntity): readonly OutlineLoop[] {
  const anchor = pointOf(entities, text.anchor);
  return anchor ? placeOutline(parseOutlinePath(text.outline), anchor, text.height, text.angle) : [];
}
