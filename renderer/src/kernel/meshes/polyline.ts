import { vecDistance, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** The straight pieces of an edge in order: pairs of points, six numbers each. None at the tip of a cone. */
export type Polyline = Float32Array;

export const isSamePolyline = (a: Polyline, b: Polyline | undefined): boolean =>
  a === b || (a.length === b?.length && a.every((value, index) => value === b[index]));

/** How far the border of a face may run beside its surface, in millimetres. */
export const ON_BORDER = 1e-3;

/** Whether a point of a polyline is at the place: far from the origin its numbers are too coarse for a fixed distance. */
export const isAt = (point: Vec3, place: Vec3): boolean =>
  vecDistance(point, place) <= ON_BORDER + 2e-7 * vecLength(place);
