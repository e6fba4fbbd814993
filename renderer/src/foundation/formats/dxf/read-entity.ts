/*
 * Turns one DXF record into a drawing entity, or into a string that says why it is left out.
 * readEntity checks that the record lies in the plane and then hands it to the reader for its
 * shape, together with `world`, the map from the record's surroundings to the drawing. Circles,
 * arcs and polylines are mapped through objectTransform, because their coordinates depend on their
 * own normal; points, lines, ellipses and splines are mapped by `world` directly.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { FULL_TURN } from "#foundation/geometry/curves/curve.ts";

import type { DrawingEntity } from "../drawings/drawing-entity.ts";

import { dxfNumber, dxfNumbers, dxfPoint, dxfVertices, type DxfRecord } from "./dxf-records.ts";
import { mapPoint, mapVector, similarityOf, type Transform2D } from "./transform-2d.ts";

export const OFF_THE_PLANE = "not in the XY plane";
const STRETCHED = "non-uniformly scaled block";

/** Why an entity is left out; empty where its type says it all. */
type Reason = string;

/** The file has degrees, the answer is in radians. */
export const angleAt = (record: DxfRecord, code: number): number => toRadians(dxfNumber(record, code));

/**
 * Normals straight up and straight down both pass, and a record without code 230 counts as facing
 * up. Which of the two it is matters later, in objectTransform.
 */
export const liesInPlane = (record: DxfRecord): boolean =>
  Math.abs(dxfNumber(record, 210)) < 1e-9 &&
  Math.abs(dxfNumber(record, 220)) < 1e-9 &&
  Math.abs(Math.abs(dxfNumber(record, 230, 1)) - 1) < 1e-9;

/** Circles, polylines and inserts are told as seen against their own normal: from below, x runs the other way. */
export const objectTransform = (record: DxfRecord, world: Transform2D): Transform2D =>
  dxfNumber(record, 230, 1) < 0 ? { ...world, x: scale2(world.x, -1) } : world;

/** `vertices` are the records that belong to a POLYLINE. */
export function readEntity(
  record: DxfRecord,
  vertices: readonly DxfRecord[],
  world: Transform2D,
): DrawingEntity | Reason {
  const pointAt = (code: number): Vec2 => mapPoint(world, dxfPoint(record, code));
  const isFlat = liesInPlane(record);
  switch (record.type) {
    case "POINT":
      // A point is taken whatever its normal or height; just its x and y are used.
      return { kind: "point", p: pointAt(10) };
    case "LINE":
      return isFlat && isLevel(record) ? { kind: "line", a: pointAt(10), b: pointAt(11) } : OFF_THE_PLANE;
    case "CIRCLE":
    case "ARC":
      return isFlat ? readRound(record, world) : OFF_THE_PLANE;
    case "ELLIPSE":
      return isFlat ? readEllipse(record, world) : OFF_THE_PLANE;
    case "SPLINE":
      return isFlat && isLevel(record) ? readSpline(record, world) : OFF_THE_PLANE;
    case "LWPOLYLINE":
      return isFlat ? readPolyline(record, dxfVertices(record, 10), world) : OFF_THE_PLANE;
    case "POLYLINE": {
      const flags = dxfNumber(record, 70);
      // Tested first, so that meshes get this reason and not "3D".
      if (flags & (16 | 64)) return "polygon mesh / polyface";
      // Vertices with flag 16 are control points of the spline frame; kept, they would pull the
      // outline through points that are not on the curve.
      const withoutSplineFrame = vertices.filter((vertex) => !(dxfNumber(vertex, 70) & 16));
      // A flat polyline with a tilted normal is reported as "3D" too.
      return isFlat && !(flags & 8) ? readPolyline(record, withoutSplineFrame, world) : "3D";
    }
    default:
      // The empty reason makes the entity count under its bare type, such as "MTEXT".
      return "";
  }
}

/** Whether all its points lie at one height, but for the noise of turning and moving them. */
function isLevel(record: DxfRecord): boolean {
  // A LINE is read by its two single heights, so that a missing one counts as 0 and is compared; a
  // list holds just the heights that are there.
  const heights =
    record.type === "LINE"
      ? [dxfNumber(record, 30), dxfNumber(record, 31)]
      : [...dxfNumbers(record, 30), ...dxfNumbers(record, 31)];
  // Heights are compared with the first and not with zero, so a line with both ends at 5 is level.
  // A spline without heights passes as well.
  return heights.every((z) => Math.abs(z - (heights[0] ?? 0)) < 1e-9);
}

function readRound(record: DxfRecord, world: Transform2D): DrawingEntity | Reason {
  const transform = objectTransform(record, world);
  const similarity = similarityOf(transform);
  if (!similarity) return STRETCHED;
  const { scale, rotation, mirrors } = similarity;
  const circle = { center: mapPoint(transform, dxfPoint(record, 10)), radius: dxfNumber(record, 40) * scale };
  // Written as a negation so that NaN is caught along with zero and negative radii.
  if (!(circle.radius > 0)) return "";
  if (record.type === "CIRCLE") return { kind: "circle", ...circle };
  const [start, end] = [angleAt(record, 50), angleAt(record, 51)];
  // A mirror reverses the sense of turning, so an angle a lands at rotation - a and the two ends
  // swap to keep the arc running from start to end. With a rotation of PI, an arc from 0 to PI / 2
  // becomes one from PI / 2 to PI.
  return mirrors
    ? { kind: "arc", ...circle, start: rotation - end, end: rotation - start }
    : { kind: "arc", ...circle, start: rotation + start, end: rotation + end };
}

function readEllipse(record: DxfRecord, world: Transform2D): DrawingEntity | Reason {
  // Center and major axis are in world coordinates, so the object transform serves just to tell
  // whether the curve runs the other way. Seen from below, parameters 0 to 1 become -1 to 0; in a
  // mirrored block the two flips cancel and they stay 0 to 1.
  const similarity = similarityOf(objectTransform(record, world));
  if (!similarity) return STRETCHED;
  // Without codes 41 and 42 the ellipse is whole.
  const [start, end] = [dxfNumber(record, 41), dxfNumber(record, 42, FULL_TURN)];
  return {
    kind: "ellipse",
    center: mapPoint(world, dxfPoint(record, 10)),
    major: mapVector(world, dxfPoint(record, 11)),
    ratio: dxfNumber(record, 40, 1),
    ...(similarity.mirrors ? { start: -end, end: -start } : { start, end }),
  };
}

function readPolyline(record: DxfRecord, vertices: readonly DxfRecord[], world: Transform2D): DrawingEntity | Reason {
  const transform = objectTransform(record, world);
  const similarity = similarityOf(transform);
  const bulges = vertices.map((vertex) => dxfNumber(vertex, 42));
  // Straight segments stay straight under any stretch, so a polyline without bulges is still read;
  // an arc would stop being circular.
  if (!similarity && bulges.some((bulge) => bulge !== 0)) return `arc segments in a ${STRETCHED}`;
  // Mirroring puts each arc on the other side of its chord, hence the changed sign. Subtracting
  // from 0 keeps a straight segment at 0, where negating would give -0.
  return {
    kind: "polyline",
    points: vertices.map((vertex) => mapPoint(transform, dxfPoint(vertex, 10))),
    bulges: similarity?.mirrors ? bulges.map((bulge) => 0 - bulge) : bulges,
    closed: (dxfNumber(record, 70) & 1) !== 0,
  };
}

/**
 * No check for stretching is needed: mapping the control points of a spline maps the curve
 * exactly, even when x and y are scaled differently.
 */
function readSpline(record: DxfRecord, world: Transform2D): DrawingEntity {
  const pointsAt = (code: number): readonly Vec2[] =>
    dxfVertices(record, code).map((vertex) => mapPoint(world, dxfPoint(vertex, code)));
  const controlPoints = pointsAt(10);
  const weights = dxfNumbers(record, 41);
  // Weights count if there is one for each control point and at least one differs from 1.
  // Otherwise the spline is passed on as non-rational, with null.
  const isRational = weights.length === controlPoints.length && weights.some((weight) => Math.abs(weight - 1) > 1e-12);
  return {
    kind: "spline",
    degree: dxfNumber(record, 71, 3),
    controlPoints,
    knots: dxfNumbers(record, 40),
    weights: isRational ? weights : null,
    fitPoints: pointsAt(11),
    closed: (dxfNumber(record, 70) & (1 | 2)) !== 0,
  };
}
