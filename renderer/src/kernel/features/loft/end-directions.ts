import {
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecMix,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import { faceNormalAt } from "#kernel/library/geometry/face-normals.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";

import type { LoftProfile } from "./loft-profile.ts";
import type { EndSlope } from "./sides.ts";

/** A direction that lies almost in the profile's plane counts as rising by this much. */
const LEAST_RISE = 0.2;
/** Faces whose normals differ by less run into each other smoothly, and have no line in common to follow. */
const SMOOTH = 1e-3;

/** Square to a sketch; at the face of a body, on along the faces round it. */
export function endSlope(
  { oc, resolveFace }: KernelContext,
  state: EvaluationState,
  ref: ExtrudeProfile,
  { curve, center, normal, legSegments }: LoftProfile,
  end: "start" | "end",
): EndSlope {
  if (ref.kind === "sketch") return () => normal;
  const body = requireBody(state, ref.face.bodyId);
  // Whatever there is to warn of came with the profile.
  const { topology, index } = resolveFace(body, ref.face, () => {});
  const count = curve.legs.length;

  const neighbourNormal = (leg: number, fraction: number): Vec3 | null => {
    const edge = topology.faceEdges[index]?.[legSegments[leg] ?? -1] ?? -1;
    const neighbour = faceBeyond(topology, edge, index);
    const face = topology.faces[neighbour];
    return face ? (body.faces[neighbour]?.normal ?? faceNormalAt(oc, face, curve.at(leg + fraction))) : null;
  };
  const slopeOf = (line: Vec3, point: Vec3): Vec3 => {
    const direction = vecNormalize(line);
    const rise = vecDot(direction, normal);
    // From a rounded rim the sides go on inwards.
    const onwards =
      Math.abs(rise) > 1e-6 ? rise : vecDot(direction, end === "start" ? vecSub(center, point) : vecSub(point, center));
    return vecScale(direction, (onwards < 0 ? -1 : 1) / Math.max(LEAST_RISE, Math.abs(rise)));
  };
  const squareToEdge = (leg: number, fraction: number): Vec3 => {
    const [side, tangent] = [neighbourNormal(leg, fraction), curve.legs[leg]?.tangentAt(fraction)];
    return side && tangent ? slopeOf(vecCross(side, tangent), curve.at(leg + fraction)) : normal;
  };
  const corners = curve.legs.map((_, leg) => {
    const before = (leg + count - 1) % count;
    const [first, second] = [neighbourNormal(before, 1), neighbourNormal(leg, 0)];
    const line = first && second && vecCross(first, second);
    return line && vecLength(line) > SMOOTH
      ? slopeOf(line, curve.at(leg))
      : vecMix(squareToEdge(before, 1), squareToEdge(leg, 0), 0.5);
  });
  const towardsCorners = corners.map(
    (corner, leg) =>
      [
        vecSub(corner, squareToEdge(leg, 0)),
        vecSub(corners[(leg + 1) % count] ?? corner, squareToEdge(leg, 1)),
      ] as const,
  );
  return (leg, fraction) => {
    const [first, last] = towardsCorners[leg] ?? [];
    return first && last ? vecAdd(squareToEdge(leg, fraction), vecMix(first, last, fraction)) : normal;
  };
}
