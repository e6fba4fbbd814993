/*
 * Derives three axes from a picked face or edge, looked up by its key in the bodies that are
 * passed in, so the axes follow the position those bodies have. The normal or direction found
 * there is completed to a full frame by planeAxes. The result is null when the body, the element
 * or a usable direction is missing.
 */
import { vecAt, vecCross, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import { frameFromNormal } from "#foundation/model/references/plane-frame.ts";
import type { SelectionItemOf } from "#foundation/model/selection/selection-item.ts";

/** Three unit vectors that fit a flat face or an edge, the last one along its normal or direction. */
export function referenceAxes(
  pick: SelectionItemOf<"face" | "edge">,
  bodies: readonly ResultBody[],
): readonly [Vec3, Vec3, Vec3] | null {
  const body = findBody({ bodies }, pick.bodyId);
  const edge = body && pick.kind === "edge" ? findEdge(body, pick.edgeKey) : undefined;
  const face = body && pick.kind === "face" ? findFace(body, pick.faceKey) : undefined;
  const direction = edge ? edgeDirection(edge) : face?.normal;
  return direction ? planeAxes(direction) : null;
}

export function planeAxes(normal: Vec3): readonly [Vec3, Vec3, Vec3] {
  const frame = frameFromNormal(normal, [0, 0, 0]);
  return [frame.u, frame.v, frame.normal];
}

/** Of a circle, the direction of its axis. */
function edgeDirection({ direction, curve, segments }: ResultEdge): Vec3 | null {
  const count = segments.length / 3;
  if (direction || curve !== "circle" || count < 6) return direction;
  const start = vecAt(segments, 0);
  // Points a third and two thirds of the way round, seen from the start, span the circle's plane,
  // so their cross product is perpendicular to it. With 12 points these are numbers 4 and 8.
  const axis = vecCross(
    vecSub(vecAt(segments, Math.floor(count / 3)), start),
    vecSub(vecAt(segments, Math.floor((2 * count) / 3)), start),
  );
  // Points that coincide or lie on one line give a product near zero, which has no direction.
  return vecLength(axis) > 1e-12 ? axis : null;
}
