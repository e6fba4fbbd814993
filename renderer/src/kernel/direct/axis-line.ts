/*
 * Splits the way from an axis line to a place into a part along the line and a part square to it,
 * which gives true lengths only if `dir` is a unit vector.
 */
import { vecAcross, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";

/** Of unit vectors, whichever way they point. */
export const areParallel = (a: Vec3, b: Vec3, tolerance = 1e-6): boolean => 1 - Math.abs(vecDot(a, b)) <= tolerance;

/**
 * Negative for places behind `point`.
 */
export const positionAlong = ({ point, dir }: AxisLine, place: Vec3): number => vecDot(vecSub(place, point), dir);

/** From the line straight out to the place. */
export const awayFrom = ({ point, dir }: AxisLine, place: Vec3): Vec3 => vecAcross(vecSub(place, point), dir);

export const distanceFrom = (line: AxisLine, place: Vec3): number => vecLength(awayFrom(line, place));

/**
 * Opposite directions count too.
 */
export const areCoaxial = (a: AxisLine, b: AxisLine): boolean =>
  areParallel(a.dir, b.dir) && distanceFrom(a, b.point) <= 1e-5;
