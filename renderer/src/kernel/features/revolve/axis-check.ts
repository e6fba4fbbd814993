import { vecCross, vecDot, vecLength, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { spanAlong } from "#kernel/library/geometry/span-along.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

export const ON_AXIS = 1e-6;

/**
 * Refuses an axis about which the profile would turn through itself; it may touch the profile. On a helix, `lead` is
 * what the profile advances along the axis while it turns right-handed by one radian.
 */
export function checkRevolveAxis(oc: Oc, { point, dir }: AxisLine, profile: ResolvedProfile, lead = 0): void {
  const { normal, center } = profile;
  const across = vecCross(normal, dir);
  if (vecLength(across) < ON_AXIS) throw new FeatureError("The revolve axis must not be perpendicular to the profile");
  const inPlane = Math.abs(vecDot(dir, normal)) < ON_AXIS && Math.abs(vecDot(vecSub(point, center), normal)) < ON_AXIS;
  const [least, most] = spanAlong(oc, profile.face, point, vecNormalize(across));
  // Along this line the profile slides in its own plane, and its two sides move apart.
  const standstill = (-lead * vecDot(normal, dir)) / vecLength(across);
  if ([0, standstill].some((line) => least < line - ON_AXIS && most > line + ON_AXIS)) {
    throw new FeatureError(
      inPlane
        ? "The profile crosses the revolve axis"
        : "The profile would revolve through itself (the axis passes over it); move the axis beside the profile or into the sketch plane",
    );
  }
  if (inPlane && Math.max(-least, most) < ON_AXIS) throw new FeatureError("The profile lies on the axis");
}
