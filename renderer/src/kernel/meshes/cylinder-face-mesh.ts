import {
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { edgeCourse } from "#foundation/model/evaluation/edge-points.ts";
import { writeTriples } from "#kernel/protocol/write-triples.ts";
import type { FaceIdentity } from "#kernel/topology/face-record.ts";

import type { Triangles } from "./face-mesh.ts";
import type { Polyline } from "./polyline.ts";

/**
 * Meshes a cylinder between two like arcs, such as the wall of a hole or a rounded edge, in a tenth of the time that the
 * library takes. Null when the points of the arcs don't lie opposite one another.
 */
export function cylinderFaceMesh(
  { axis, point: origin, convex }: Extract<FaceIdentity, { type: "cylinder" }>,
  first: Polyline,
  second: Polyline,
): Triangles | null {
  const near = edgeCourse(first);
  const [start, next] = near;
  const end = edgeCourse(second);
  if (!start || !next || near.length !== end.length) return null;
  const reach = vecDistance(next, start) / 10;
  const isOpposite = (point: Vec3, index: number): boolean =>
    vecLength(vecCross(vecSub(point, near[index] ?? start), axis)) < reach;
  const far = [end, end.toReversed()].find((points) => points.every(isOpposite));
  const [opposite] = far ?? [];
  if (!far || !opposite) return null;

  const outward = (point: Vec3): Vec3 => {
    const arm = vecSub(point, origin);
    const away = vecSub(arm, vecScale(axis, vecDot(arm, axis)));
    return vecNormalize(convex ? away : vecScale(away, -1));
  };
  const corners = [...near, ...far];
  const runsForward = vecDot(vecCross(vecSub(next, start), vecSub(opposite, start)), outward(start)) > 0;
  const triangles = near.slice(1).flatMap((_, index): Vec3[] => {
    const [a, b] = runsForward ? [index, index + 1] : [index + 1, index];
    return [
      [a, b, b + near.length],
      [a, b + near.length, a + near.length],
    ];
  });
  return {
    positions: writeTriples(new Float32Array(3 * corners.length), corners),
    normals: writeTriples(new Float32Array(3 * corners.length), corners.map(outward)),
    indices: writeTriples(new Uint32Array(3 * triangles.length), triangles),
  };
}
