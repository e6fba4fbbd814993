import { vecAcross, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { FaceIdentity } from "#kernel/topology/face-record.ts";

export type TargetSurface = Exclude<FaceIdentity, { readonly type: "other" }>;

export interface TargetDistance {
  /** Along the normal, to the crossing that was chosen. */
  readonly distance: number;
  /** The body's side of that crossing is the inside of the cylinder. */
  readonly isMaterialInside: boolean;
  /** Half way between a cylinder's two crossings. */
  readonly middle: number;
}

/** Where the normal from the point meets the surface; with `flip` at the farther side of a cylinder. */
export function distanceToTarget(point: Vec3, normal: Vec3, target: TargetSurface, flip: boolean): TargetDistance {
  if (target.type === "plane") {
    const cosine = vecDot(normal, target.normal);
    if (Math.abs(cosine) < 1e-6) throw new FeatureError("The replacing face is perpendicular to the face to replace");
    const distance = (target.offset - vecDot(point, target.normal)) / cosine;
    return { distance, isMaterialInside: false, middle: distance };
  }
  const [start, way] = [vecAcross(vecSub(point, target.point), target.axis), vecAcross(normal, target.axis)];
  const speed = vecDot(way, way);
  if (speed < 1e-12) throw new FeatureError("The face normal runs along the cylinder axis; it never meets the surface");
  const middle = -vecDot(start, way) / speed;
  const squared = middle ** 2 - (vecDot(start, start) - target.radius ** 2) / speed;
  if (squared < 0) throw new FeatureError("The replacing cylinder does not lie in front of or behind the face");
  // The normal enters the cylinder before the middle, and leaves it after.
  const leaves = middle < 0 !== flip;
  return { distance: middle + (leaves ? 1 : -1) * Math.sqrt(squared), isMaterialInside: leaves, middle };
}
