/*
 * Recognises a plane, cylinder, cone, sphere or torus from points and normals sampled on a
 * surface. Each fit only proposes a candidate, drawn from how the normals spread or from circles
 * along the rows of samples. Whether it holds is decided by liesOn, which measures every sample
 * with heightAbove, so a poor proposal does no harm. The first candidate within the tolerance
 * wins, which makes the order of the fits matter.
 */
import {
  vecAcross,
  vecAdd,
  vecDot,
  vecLength,
  vecMean,
  vecNegate,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { circleThroughPoints } from "#foundation/geometry/circle-through-points.ts";
import { fitCircle2D } from "#foundation/geometry/triangles/fit-circle.ts";
import { flatFrame } from "#foundation/geometry/triangles/flat-frame.ts";
import { symmetricEigen3 } from "#foundation/geometry/triangles/symmetric-eigen.ts";

import type { SurfaceSample } from "./sample-splines.ts";

interface Placed {
  /**
   * On the axis of a cylinder or cone, and the centre of a sphere or torus.
   */
  readonly point: Vec3;
  /** Of length 1. */
  readonly axis: Vec3;
}

export type PlainSurface = Placed &
  (
    | { readonly type: "plane" }
    | { readonly type: "cylinder"; readonly radius: number }
    /** The radius is that at the point; along the axis it grows by the angle, in radians. */
    | { readonly type: "cone"; readonly radius: number; readonly angle: number }
    | { readonly type: "sphere"; readonly radius: number }
    | { readonly type: "torus"; readonly radius: number; readonly thickness: number }
  );

/** How far the place is from the surface; below zero inside, or under a plane. */
export function heightAbove(surface: PlainSurface, place: Vec3): number {
  const arm = vecSub(place, surface.point);
  const along = vecDot(arm, surface.axis);
  const away = vecLength(vecAcross(arm, surface.axis));
  switch (surface.type) {
    case "plane":
      return along;
    case "cylinder":
      return away - surface.radius;
    case "cone":
      // Measured square to the wall. With radius 3 and an angle of 45 degrees, a place 2 along and
      // 5 away gives 2 · cos 45° - 2 · sin 45° = 0: it lies on the cone.
      return (away - surface.radius) * Math.cos(surface.angle) - along * Math.sin(surface.angle);
    case "sphere":
      return vecLength(arm) - surface.radius;
    case "torus":
      // With radius 10 and thickness 2, a place 13 away and 4 along is hypot(3, 4) - 2 = 3
      // outside.
      return Math.hypot(away - surface.radius, along) - surface.thickness;
  }
}

export type Samples = readonly (readonly SurfaceSample[])[];

export const liesOn = (surface: PlainSurface, samples: Samples, tolerance: number): boolean =>
  samples.every((row) => row.every(({ point }) => Math.abs(heightAbove(surface, point)) <= tolerance));

/** The simplest surface on which all samples lie, but for the tolerance; null for one that is truly free-form. */
export function fitSurface(samples: Samples, tolerance: number): PlainSurface | null {
  const all = samples.flat();
  // A normal of length zero tells no direction, but its point is still checked by liesOn.
  const normals = all.map(({ normal }) => normal).filter((normal) => vecLength(normal) > 0);
  if (normals.length < 3) return null;
  for (const fit of [fitPlane, fitCylinder, fitCone]) {
    const surface = fit(all, normals);
    if (surface && liesOn(surface, samples, tolerance)) return surface;
  }
  // The circles may run along either direction of the grid, so it is also tried transposed.
  const columns = (samples[0] ?? []).map((_, column) => samples.flatMap((row) => row[column] ?? []));
  for (const rings of [samples, columns]) {
    const surface = fitRound(rings, tolerance);
    if (surface && liesOn(surface, samples, tolerance)) return surface;
  }
  return null;
}

type Fit = (samples: readonly SurfaceSample[], normals: readonly Vec3[]) => PlainSurface | null;

const middleOf = (samples: readonly SurfaceSample[]): Vec3 => vecMean(samples.map(({ point }) => point));

const fitPlane: Fit = (samples, normals) => {
  // The normals of a plane are all parallel, so the widest spread is along them.
  const axis = spreadOf(normals).at(-1)?.vector;
  return axis ? { type: "plane", point: middleOf(samples), axis } : null;
};

/** Its normals all stand square to the axis. */
const fitCylinder: Fit = (samples, normals) => {
  // No normal has a part along the axis, so the spread there is the narrowest, near 0.
  const axis = spreadOf(normals)[0]?.vector;
  if (!axis) return null;
  const [u, v] = flatFrame(axis);
  const middle = middleOf(samples);
  const circle = fitCircle2D(
    samples.map(({ point }) => {
      const arm = vecSub(point, middle);
      return [vecDot(arm, u), vecDot(arm, v)];
    }),
  );
  if (!circle) return null;
  const { centre, radius } = circle;
  const point = vecAdd(middle, vecAdd(vecScale(u, centre[0]), vecScale(v, centre[1])));
  return { type: "cylinder", point, axis, radius };
};

/** Its normals all make the same angle with the axis, and its tangent planes meet in the tip. */
const fitCone: Fit = (samples, normals) => {
  const mean = vecMean(normals);
  // Without their mean the normals lose the constant part along the axis, which leaves that
  // direction with the narrowest spread.
  const found = spreadOf(normals.map((normal) => vecSub(normal, mean)))[0]?.vector;
  if (!found) return null;
  const middle = middleOf(samples);
  const pull = vecMean(samples.map(({ point, normal }) => vecScale(normal, vecDot(normal, vecSub(point, middle)))));
  // Finds the place nearest to all tangent planes by dividing by the spread in each of its
  // directions. The pull is a mean over samples and the spread one over normals, hence the ratio
  // of the counts.
  const toTip = spreadOf(normals).reduce<Vec3>(
    (sum, { value, vector }) =>
      vecAdd(sum, vecScale(vector, (vecDot(vector, pull) * samples.length) / normals.length / value)),
    [0, 0, 0],
  );
  // The axis must point away from the tip, since the radius is to grow along it.
  const axis = vecDot(toTip, found) > 0 ? vecNegate(found) : found;
  const length = -vecDot(toTip, axis);
  const angle = Math.asin(Math.min(1, Math.abs(vecDot(mean, axis))));
  const radius = length * Math.tan(angle);
  // Also refuses the NaN or infinity that a spread of 0 leads to.
  if (!(radius > 0 && Number.isFinite(radius))) return null;
  return { type: "cone", point: vecAdd(middle, vecAdd(toTip, vecScale(axis, length))), axis, radius, angle };
};

/** A sphere or torus, when the rings are its circles of latitude. */
function fitRound(rings: Samples, tolerance: number): PlainSurface | null {
  const circles = rings.flatMap((ring) => {
    // Taken at 0, 1/3 and 2/3 of the ring: the last sample of a closed ring would repeat the
    // first.
    const [first, second, third] = [0, 1, 2].map((part) => ring[Math.floor((part * (ring.length - 1)) / 3)]?.point);
    return (first && second && third && circleThroughPoints(first, second, third)) ?? [];
  });
  const widest = circles.toSorted((a, b) => b.radius - a.radius)[0];
  if (!widest || circles.some(({ axis }) => Math.abs(vecDot(axis, widest.axis)) < 1 - 1e-9)) return null;
  const { center, axis } = widest;
  const profile = fitCircle2D(
    rings.flat().map(({ point }) => {
      // Turns every sample into one half-plane beside the axis, where a sphere or torus shows as a
      // circle.
      const arm = vecSub(point, center);
      return [vecLength(vecAcross(arm, axis)), vecDot(arm, axis)];
    }),
  );
  if (!profile) return null;
  const [radius, along] = profile.centre;
  const placed = { point: vecAdd(center, vecScale(axis, along)), axis };
  if (Math.abs(radius) <= tolerance) return { ...placed, type: "sphere", radius: profile.radius };
  // A tube as thick as its ring or thicker would reach the axis, and is refused.
  return radius > profile.radius ? { ...placed, type: "torus", radius, thickness: profile.radius } : null;
}

/** The directions of the vectors' mean spread, the narrowest first. */
function spreadOf(vectors: readonly Vec3[]) {
  // One row of the mean of each vector times itself; the mean is not subtracted, which fitCone
  // does beforehand.
  const row = (column: 0 | 1 | 2): Vec3 => vecMean(vectors.map((vector) => vecScale(vector, vector[column])));
  return symmetricEigen3([row(0), row(1), row(2)]);
}
