import { vecCross, vecDistance, vecLength } from "#foundation/basics/math/vec3.ts";
import type { CircleThroughPoints } from "#foundation/geometry/circle-through-points.ts";
import { edgeCircle } from "#foundation/model/evaluation/circle-centre.ts";
import { exactDirection } from "#foundation/model/evaluation/exact-direction.ts";
import type { ResultBody, ResultEdge } from "#foundation/model/evaluation/result-body.ts";

/** How far apart two measurements of one place may lie, in millimetres. */
export const SAME_PLACE = 1e-3;

/** The circle of an edge that goes all the way round, alone or with others: imported files write a rim in halves. */
export function fullCircleOfEdge(body: ResultBody, edge: ResultEdge): CircleThroughPoints | null {
  const [circle, radius] = [edgeCircle(edge), edge.radius];
  if (!circle || radius === null) return null;
  const isOnIt = (other: ResultEdge): boolean => {
    const its = Math.abs((other.radius ?? Infinity) - radius) < SAME_PLACE && edgeCircle(other);
    if (!its || vecDistance(its.center, circle.center) > SAME_PLACE) return false;
    return vecLength(vecCross(its.axis, circle.axis)) < 1e-3;
  };
  const length = body.edges.filter(isOnIt).reduce((sum, other) => sum + other.length, 0);
  if (Math.abs(length - 2 * Math.PI * radius) > 1e-3 * length) return null;
  const faces = edge.faceIndices.flatMap((index) => body.faces[index] ?? []);
  return { center: circle.center, axis: exactDirection(body, faces, circle.axis), radius };
}
