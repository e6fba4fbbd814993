import {
  leadingPositive,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { FaceIdentity } from "#kernel/topology/face-record.ts";

const PARALLEL = 1 - 1e-7;

/** One cylinder has one identity, whichever way its axis was given and at whatever point. */
export function cylinderIdentity(axis: Vec3, point: Vec3, radius: number, convex: boolean): FaceIdentity {
  const along = leadingPositive(vecNormalize(axis));
  return { type: "cylinder", axis: along, point: vecSub(point, vecScale(along, vecDot(point, along))), radius, convex };
}

export function sameFaceIdentity(a: FaceIdentity, b: FaceIdentity, tolerance = 1e-4): boolean {
  if (a.type === "plane" && b.type === "plane") {
    return Math.abs(a.offset - b.offset) < tolerance && vecDot(a.normal, b.normal) > PARALLEL;
  }
  if (a.type === "cylinder" && b.type === "cylinder") {
    return (
      a.convex === b.convex &&
      Math.abs(a.radius - b.radius) < tolerance &&
      Math.abs(vecDot(a.axis, b.axis)) > PARALLEL &&
      vecDistance(a.point, b.point) < tolerance
    );
  }
  if (a.type === "other" && b.type === "other") {
    return (
      a.kind === b.kind &&
      Math.abs(a.area - b.area) <= Math.max(tolerance, 1e-6 * Math.max(a.area, b.area)) &&
      vecDistance(a.centroid, b.centroid) < 10 * tolerance
    );
  }
  return false;
}

/** Whether the point is on the plane or cylinder, be it beyond the face; other surfaces are not known well enough. */
export function liesOnFaceSurface(id: FaceIdentity, point: Vec3): boolean {
  if (id.type === "other") return false;
  const gap =
    id.type === "plane"
      ? vecDot(id.normal, point) - id.offset
      : vecLength(vecCross(id.axis, vecSub(point, id.point))) - id.radius;
  return Math.abs(gap) < 1e-4;
}
