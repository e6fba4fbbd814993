/*
 * Looks through a body's cylindrical faces for one that shares the thread's axis, that the root
 * radius reaches or passes, and whose edges overlap the threaded span. The first match decides.
 */
import { vecDistance, vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import type { ThreadCylinder } from "./thread-cylinder.ts";

/** The thickness of a tube's wall that a thread with that root goes through; undefined where material is left. */
export function wallCutThrough(
  { oc, topologyOf }: KernelContext,
  { shape, faces }: BodyRecord,
  { frame, radius, internal, span }: ThreadCylinder,
  rootRadius: number,
): number | undefined {
  const side = internal ? 1 : -1;
  for (const [index, { id }] of faces.entries()) {
    if (id.type !== "cylinder" || id.convex !== internal) continue;
    const wall = side * (id.radius - radius);
    // For an external thread of radius 5 with root 4 and a bore of 4.2, side is -1, wall is 0.8
    // and the root lies 0.2 beyond the bore, so 0.8 is returned.
    if (wall <= 0 || side * (rootRadius - id.radius) < 0) continue;
    if (Math.abs(vecDot(id.axis, frame.n)) < 1 - 1e-7 || vecDistance(id.point, frame.origin) > 1e-3) continue;
    const { faceEdges, edges } = topologyOf(shape);
    const borders = (faceEdges[index] ?? []).flatMap((edge) => edges.slice(edge, edge + 1));
    const heights = sampleEdges(oc, borders).map((point) => vecDot(vecSub(point, frame.origin), frame.n));
    // A face that merely touches an end of the span does not count.
    if (Math.max(...heights) > span.lo + 1e-6 && Math.min(...heights) < span.hi - 1e-6) return wall;
  }
  return undefined;
}
