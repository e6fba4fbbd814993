import { angleOf } from "#foundation/basics/math/direction.ts";
import { rotate2 } from "#foundation/basics/math/direction.ts";
import {
  add2,
  cross2,
  dist2,
  dot2,
  length2,
  normalize2,
  scale2,
  sub2,
  type Vec2,
} from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { curvePoint, type ArcCurve } from "#foundation/geometry/curves/curve.ts";
import { isRoundEntity } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import type { EntityMap, Sketch, SketchDimension } from "#foundation/model/sketch/sketch.ts";

import { sketchIndex } from "../sketch-index.ts";

import { dimensionEnds, lineEndpoints, pointPairOrLineEnds, type DimensionEnds } from "./dimension-ends.ts";

/** How a dimension is drawn in the plane of its sketch. */
export interface DimensionLayout {
  /** Where its label stands. */
  readonly anchor: Vec2;
  readonly lines: readonly DimensionEnds[];
}

/** Where a label stands, as a dimension stores it. */
export type LabelPlacement = Required<Pick<SketchDimension, "offset" | "along">>;

/** Along a curve: in the middle of an arc, and at 45 degrees on a circle. */
const ARC_LABEL = 0.5;
const CIRCLE_LABEL = 0.125;
/** The default offset is that of a distance; other labels stand nearer or further. */
const LEADER_LENGTH = 0.8;
const ANGLE_DISTANCE = 2;
/** The label of an angle never lies on the vertex, where it would have no direction. */
const MIN_ANGLE_DISTANCE = 0.001;

/** Nothing when the dimension's references don't fit its kind. `defaultOffset` is for labels that nobody has moved. */
export function dimensionLayout(
  sketch: Sketch,
  dimension: SketchDimension,
  defaultOffset: number,
): DimensionLayout | undefined {
  const { entities } = sketchIndex(sketch);
  if (dimension.kind === "angle") return angleLayout(entities, dimension, Math.abs(defaultOffset) * ANGLE_DISTANCE);
  if (dimension.kind === "radius" || dimension.kind === "diameter") {
    return leaderLayout(entities, dimension, Math.abs(defaultOffset) * LEADER_LENGTH);
  }
  return distanceLayout(entities, dimension, defaultOffset);
}

/** The placement that puts the label at a position; the inverse of the layout. */
export function dimensionPlacementAt(
  sketch: Sketch,
  dimension: SketchDimension,
  position: Vec2,
): LabelPlacement | undefined {
  const { entities } = sketchIndex(sketch);
  if (dimension.kind === "radius" || dimension.kind === "diameter") {
    const curve = roundCurve(entities, dimension);
    if (!curve) return undefined;
    const offset = Math.max(0, dist2(curve.c, position) - curve.r);
    return { offset, along: closestPointOnCurve(curve, position).t };
  }
  if (dimension.kind === "angle") {
    const corner = angleCorner(entities, dimension);
    if (!corner) return undefined;
    const toLabel = sub2(position, corner.vertex);
    const turn = angleOf([dot2(corner.bisector, toLabel), cross2(corner.bisector, toLabel)]);
    return { offset: Math.max(MIN_ANGLE_DISTANCE, length2(toLabel)), along: turn / Math.PI + 0.5 };
  }
  const span = measuredSpan(entities, dimension);
  if (!span) return undefined;
  const toLabel = sub2(position, span.from);
  const along = span.length < SAME_PLACE ? 0.5 : dot2(toLabel, span.direction) / span.length;
  return { offset: dot2(toLabel, span.normal), along };
}

const SAME_PLACE = 1e-9;
const directionBetween = (from: Vec2, to: Vec2): Vec2 =>
  dist2(from, to) < SAME_PLACE ? [1, 0] : normalize2(sub2(to, from));

function roundCurve(entities: EntityMap, { refs: [ref = ""] }: SketchDimension): ArcCurve | undefined {
  const entity = entities.get(ref);
  const curve = isRoundEntity(entity) ? entityCurve(entities, entity) : undefined;
  return curve?.kind === "arc" ? curve : undefined;
}

function leaderLayout(
  entities: EntityMap,
  dimension: SketchDimension,
  defaultLength: number,
): DimensionLayout | undefined {
  const curve = roundCurve(entities, dimension);
  if (!curve) return undefined;
  const isArc = entities.get(dimension.refs[0] ?? "")?.kind === "arc";
  const foot = curvePoint(curve, dimension.along ?? (isArc ? ARC_LABEL : CIRCLE_LABEL));
  const length = dimension.offset ?? defaultLength;
  const anchor = add2(foot, scale2(directionBetween(curve.c, foot), length));
  const start = dimension.kind === "radius" ? curve.c : sub2(scale2(curve.c, 2), foot);
  return { anchor, lines: [[start, length > 0 ? anchor : foot]] };
}

const isSameEnd = (a: Vec2, b: Vec2): boolean => dist2(a, b) < 1e-6;

interface AngleCorner {
  /** Where the lines meet; those that share no end do so in their middle. */
  readonly vertex: Vec2;
  /** The direction between the lines. */
  readonly bisector: Vec2;
  /** Into the angle that is measured. */
  readonly measured: Vec2;
  readonly isShared: boolean;
}

export function angleCorner(
  entities: EntityMap,
  { refs: [first = "", second = ""] }: Pick<SketchDimension, "refs">,
): AngleCorner | undefined {
  const a = lineEndpoints(entities, first);
  const b = lineEndpoints(entities, second);
  if (!a || !b) return undefined;
  const middle = scale2([...a, ...b].reduce(add2), 1 / 4);
  const shared = a.find((end) => b.some((other) => isSameEnd(end, other)));
  const vertex = shared ?? middle;
  const bisector = directionBetween(vertex, middle);
  // Of lines that run one after the other, the angle between their directions lies beside the corner.
  const runsOn = isSameEnd(a[1], b[0]) || isSameEnd(b[1], a[0]);
  const [alongA, alongB] = [directionBetween(...a), directionBetween(...b)];
  const measured = runsOn ? directionBetween([0, 0], add2(alongA, alongB)) : bisector;
  return { vertex, bisector, measured, isShared: shared !== undefined };
}

function angleLayout(
  entities: EntityMap,
  dimension: SketchDimension,
  defaultDistance: number,
): DimensionLayout | undefined {
  const corner = angleCorner(entities, dimension);
  if (!corner) return undefined;
  const { along, offset = defaultDistance } = dimension;
  const direction = along === undefined ? corner.measured : rotate2(corner.bisector, (along - 0.5) * Math.PI);
  return { anchor: add2(corner.vertex, scale2(direction, offset)), lines: [] };
}

interface MeasuredSpan {
  /** The measured positions. */
  readonly ends: DimensionEnds;
  /** The ends of what is measured between them: level or upright for a horizontal or vertical distance. */
  readonly from: Vec2;
  readonly to: Vec2;
  readonly length: number;
  readonly direction: Vec2;
  /** To the left of the direction. */
  readonly normal: Vec2;
}

function measuredSpan(entities: EntityMap, { kind, refs }: SketchDimension): MeasuredSpan | undefined {
  const ends = kind === "distance" ? dimensionEnds(entities, refs) : pointPairOrLineEnds(entities, refs);
  if (!ends) return undefined;
  const [from, end] = ends;
  const levelled: Vec2 = kind === "horizontalDistance" ? [end[0], from[1]] : [from[0], end[1]];
  const to = kind === "distance" ? end : levelled;
  const direction = directionBetween(from, to);
  return { ends, from, to, length: dist2(from, to), direction, normal: [-direction[1], direction[0]] };
}

function distanceLayout(
  entities: EntityMap,
  dimension: SketchDimension,
  defaultOffset: number,
): DimensionLayout | undefined {
  const span = measuredSpan(entities, dimension);
  if (!span) return undefined;
  const { along = 0.5, offset = defaultOffset } = dimension;
  const shift = scale2(span.normal, offset);
  const from = add2(span.from, shift);
  const to = add2(span.to, shift);
  const anchor = add2(from, scale2(sub2(to, from), along));
  return {
    anchor,
    lines: [
      // A label beyond an end draws the line after it.
      [along < 0 ? anchor : from, along > 1 ? anchor : to],
      [span.ends[0], from],
      [span.ends[1], to],
    ],
  };
}
