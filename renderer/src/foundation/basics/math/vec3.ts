import { clamp } from "./clamp.ts";
import { angleOf } from "./direction.ts";

/** A point or vector in space, in millimetres. */
export type Vec3 = readonly [x: number, y: number, z: number];

/** Along X, Y and Z. */
export const WORLD_DIRECTIONS: readonly [Vec3, Vec3, Vec3] = [
  [1, 0, 0],
  [0, 1, 0],
  [0, 0, 1],
];

/** One of many that lie in a row, such as the points or the normals of a mesh. */
export const vecAt = (coordinates: Float32Array, index: number): Vec3 => [
  coordinates[3 * index] ?? 0,
  coordinates[3 * index + 1] ?? 0,
  coordinates[3 * index + 2] ?? 0,
];

export const vecAdd = (a: Vec3, b: Vec3): Vec3 => [a[0] + b[0], a[1] + b[1], a[2] + b[2]];
export const vecSub = (a: Vec3, b: Vec3): Vec3 => [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
export const vecScale = (a: Vec3, factor: number): Vec3 => [a[0] * factor, a[1] * factor, a[2] * factor];
export const vecDot = (a: Vec3, b: Vec3): number => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
export const vecCross = (a: Vec3, b: Vec3): Vec3 => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];
export const vecLength = (a: Vec3): number => Math.hypot(a[0], a[1], a[2]);

/** A zero vector stays zero. */
export function vecNormalize(a: Vec3): Vec3 {
  const length = vecLength(a) || 1;
  return [a[0] / length, a[1] / length, a[2] / length];
}

export const vecNegate = (a: Vec3): Vec3 => [-a[0], -a[1], -a[2]];
export const vecDistance = (a: Vec3, b: Vec3): number => Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);

/** The point at a share of the way from the first to the second. */
export const vecMix = (a: Vec3, b: Vec3, share: number): Vec3 => vecAdd(a, vecScale(vecSub(b, a), share));

/** What is left of the vector without its part along a direction of length 1. */
export const vecAcross = (a: Vec3, direction: Vec3): Vec3 => vecSub(a, vecScale(direction, vecDot(a, direction)));

/** Of length 1, for a direction of length 1. */
export const anyPerpendicular = (direction: Vec3): Vec3 =>
  vecNormalize(vecCross(direction, Math.abs(direction[0]) < 0.9 ? [1, 0, 0] : [0, 1, 0]));

/** With another value along X, Y or Z. */
export const withComponent = ([x, y, z]: Vec3, axis: 0 | 1 | 2, value: number): Vec3 => [
  axis === 0 ? value : x,
  axis === 1 ? value : y,
  axis === 2 ? value : z,
];

export const vecMidpoint = (a: Vec3, b: Vec3): Vec3 => vecScale(vecAdd(a, b), 0.5);

/** Of at least one point. */
export const vecMean = (points: readonly Vec3[]): Vec3 => vecScale(points.reduce(vecAdd), 1 / points.length);

/** The point nearest to `point` on the line through `origin` along the unit direction. */
export const footOnLine = (point: Vec3, origin: Vec3, direction: Vec3): Vec3 =>
  vecAdd(origin, vecScale(direction, vecDot(vecSub(point, origin), direction)));

/** How many times `d1` the point of the first line that is nearest to the second lies from `p1`; 0 for parallel lines. */
export function closestLineParameter(p1: Vec3, d1: Vec3, p2: Vec3, d2: Vec3): number {
  const between = vecSub(p1, p2);
  const a = vecDot(d1, d1);
  const b = vecDot(d1, d2);
  const c = vecDot(d2, d2);
  const determinant = a * c - b * b;
  return Math.abs(determinant) < 1e-9 ? 0 : (b * vecDot(d2, between) - c * vecDot(d1, between)) / determinant;
}

/** The point nearest to `point` in the plane through `origin` with the unit normal. */
export const footOnPlane = (point: Vec3, origin: Vec3, normal: Vec3): Vec3 =>
  vecSub(point, vecScale(normal, vecDot(vecSub(point, origin), normal)));

/** From a point to the nearest one between the two ends. */
export function distanceToSegment(point: Vec3, start: Vec3, end: Vec3): number {
  const way = vecSub(end, start);
  const share = vecDot(vecSub(point, start), way) / (vecDot(way, way) || 1);
  return vecDistance(point, vecAdd(start, vecScale(way, clamp(share, 0, 1))));
}

/** In radians, from 0 to π. */
export const vecAngle = (a: Vec3, b: Vec3): number => angleOf([vecDot(a, b), vecLength(vecCross(a, b))]);

/** Of a direction and its opposite, the one whose first component that isn't zero is positive. */
export const leadingPositive = (direction: Vec3): Vec3 =>
  (direction.find((component) => Math.abs(component) > 1e-9) ?? 0) < 0 ? vecNegate(direction) : direction;
