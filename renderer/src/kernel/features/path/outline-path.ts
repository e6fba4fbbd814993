/*
 * Chains the edges of a profile into a path with a fixed sense of rotation and spreads points
 * along such a path. The sense comes from the sampled curve, so curved outlines are judged by
 * their shape and not just by their corners.
 */
import { vecCross, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { chainEdges } from "#kernel/library/geometry/chain-edges.ts";
import type { Oc } from "#kernel/library/oc.ts";
import { outerWireOnly } from "#kernel/operations/pieces/closed-solid.ts";
import type { ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

import { edgePath, reversedPath, type EdgePath } from "./edge-path.ts";
import type { SampledPath } from "./path-samples.ts";

/** The outline of a profile without holes, counter-clockwise as seen from where the direction points to. */
export function outlinePath(oc: Oc, profile: ResolvedProfile, direction: Vec3, notClosed: string): EdgePath {
  const { face, segments, center } = profile;
  outerWireOnly(oc, face);
  const edges = segments.map(({ edge }) => oc.TopoDS.Edge(edge.Oriented("TopAbs_FORWARD")));
  const path = edgePath(oc, chainEdges(oc, edges, notClosed));
  const arms = path.curve.samples.map(({ point }) => vecSub(point, center));
  // The sum is twice the signed area when the direction has length 1. A square with corners at ±1
  // gives 4 × 2 = 8 counter-clockwise and -8 clockwise.
  const area = arms.reduce((sum, arm, index) => sum + vecDot(vecCross(arm, arms[index + 1] ?? arm), direction), 0);
  return area < 0 ? reversedPath(oc, path) : path;
}

/** A few dozen points round the outline, its corners among them. */
export function outlinePoints(curve: SampledPath): readonly Vec3[] {
  return curve.legs.flatMap((leg, index) => {
    // Points are shared out by length, rounded up: each side of a square gets 12. A leg's end is
    // left out because the next leg starts there.
    const count = Math.ceil((48 * (curve.distanceAt(index + 1) - curve.distanceAt(index))) / curve.length);
    return Array.from({ length: count }, (_, step) => leg.at(step / count));
  });
}
