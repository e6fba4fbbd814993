/*
 * Picks the first planar face of an evaluated body that fits an outward direction and a set of
 * points, or undefined if there is none. Each point must be near the face's plane and within one
 * of the face's triangles.
 */
import {
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecNormalize,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { pointOf } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { BodyMesh, ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";

/**
 * An absolute distance from the plane in flatFaceHolding, but a factor on the longest edge in
 * triangleHolds.
 */
const REACH = 0.001;

function triangleHolds(mesh: BodyMesh, triangle: number, point: Vec3): boolean {
  const corner = (at: number): Vec3 => pointOf(mesh, mesh.indices[3 * triangle + at] ?? 0);
  const [a, b, c] = [corner(0), corner(1), corner(2)];
  const across = vecCross(vecSub(b, a), vecSub(c, a));
  // Without area there is no normal to test against.
  if (vecLength(across) < 1e-12) return false;
  const normal = vecNormalize(across);
  // The tested values are edge length times distance. With a longest edge of 10 the slack is 0.01,
  // so a point may lie 0.001 outside that edge, or 0.005 outside an edge of 2.
  const slack = REACH * Math.max(vecDistance(a, b), vecDistance(b, c), vecDistance(c, a));
  const isInside = (from: Vec3, to: Vec3): boolean =>
    vecDot(vecCross(vecSub(to, from), vecSub(point, from)), normal) >= -slack;
  return isInside(a, b) && isInside(b, c) && isInside(c, a);
}

/** The flat face that looks in a direction and has all the points on it. */
export const flatFaceHolding = (
  { faces, mesh }: ResultBody,
  points: readonly Vec3[],
  outwards: Vec3,
): ResultFace | undefined =>
  faces.find(
    ({ surface, normal, centroid, triangleStart, triangleCount }) =>
      surface === "plane" &&
      normal !== null &&
      vecDot(normal, outwards) > 0.999999 &&
      points.every(
        (point) =>
          Math.abs(vecDot(vecSub(centroid, point), outwards)) <= REACH &&
          Array.from({ length: triangleCount }, (_, at) => triangleStart + at).some((triangle) =>
            triangleHolds(mesh, triangle, point),
          ),
      ),
  );
