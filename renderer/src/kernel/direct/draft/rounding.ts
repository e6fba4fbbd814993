import {
  footOnPlane,
  vecAdd,
  vecCross,
  vecDot,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

import type { Taper } from "./taper.ts";

/** A round wall that runs smoothly into two flat ones. Its points lie in the neutral plane of the taper. */
export interface Rounding {
  readonly name: FaceName;
  readonly radius: number;
  readonly centre: Vec3;
  /** Turning about the pull direction, it goes from the first to the second. */
  readonly ends: readonly [Vec3, Vec3];
  /** Where the flat walls would meet. */
  readonly corner: Vec3;
}

const SAME_DIRECTION = 1 - 1e-8;

/** Nothing for any other wall of the prism. */
export function roundingAt(
  { topologyOf }: Pick<KernelContext, "topologyOf">,
  { shape, faces }: NamedShape,
  index: number,
  { pull, neutralPoint }: Taper,
): Rounding | undefined {
  const wall = faces[index];
  if (wall?.id.type !== "cylinder") return undefined;
  const centre = footOnPlane(wall.id.point, neutralPoint, pull);
  const topology = topologyOf(shape);
  const [one, other] = (topology.faceEdges[index] ?? []).flatMap((edge) => {
    const geometry = topology.edgeGeoms[edge];
    if (geometry?.curve !== "line") return [];
    const end = footOnPlane(geometry.midpoint, neutralPoint, pull);
    const normal = faces[faceBeyond(topology, edge, index)]?.normal;
    const isSmooth = normal && Math.abs(vecDot(normal, vecNormalize(vecSub(end, centre)))) > SAME_DIRECTION;
    return { end, normal: isSmooth ? normal : null };
  });
  if (!one?.normal || !other?.normal) return undefined;
  const along = vecCross(pull, one.normal);
  const toCorner = vecDot(vecSub(other.end, one.end), other.normal) / vecDot(along, other.normal);
  const corner = vecAdd(one.end, vecScale(along, toCorner));
  // The flat walls beside more than half a circle meet behind it.
  if (!(vecDot(vecSub(wall.centroid, centre), vecSub(corner, centre)) > 0)) return undefined;
  const isInOrder = vecDot(vecCross(vecSub(one.end, centre), vecSub(other.end, centre)), pull) > 0;
  const ends = isInOrder ? ([one.end, other.end] as const) : ([other.end, one.end] as const);
  return { name: wall, radius: wall.id.radius, centre, ends, corner };
}
