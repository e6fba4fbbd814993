/*
 * Throws a FeatureError for a sweep whose path runs within the profile's plane or whose body would
 * pass through itself, and otherwise returns nothing. The profile's outline is carried from its
 * home station to the stations along the path, which gives a row of sections for each stretch.
 * Those rows, each with a test for what its mitred corners leave over, then go to runsIntoItself.
 */
import { vecAdd, vecDot, vecMix, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { transformDirectionBy, transformPointBy } from "#foundation/geometry/placement.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { Section } from "#kernel/operations/solids/piercing.ts";

import { outlinePath, outlinePoints } from "../path/outline-path.ts";

import { CANNOT_FOLLOW } from "./pipe.ts";
import type { ProfileOnPath } from "./position.ts";
import { runsIntoItself, type Run } from "./runs-into-itself.ts";
import { scaleAt, type Scaling } from "./scale-law.ts";
import { motionBetween, type Station, type Stretch } from "./stations.ts";

/**
 * Only the sign counts: positive is ahead of the mitre plane through the point of a, negative
 * behind it.
 */
const beyond = (point: Vec3, a: Station, b: Station) => vecDot(vecSub(point, a.point), vecAdd(a.tangent, b.tangent));

/** Fails for a sweep that would pass through itself. */
export function checkCourse(
  oc: Oc,
  { profile, path }: ProfileOnPath,
  home: Station,
  stretches: readonly Stretch[],
  { scaling, parallel }: { readonly scaling: Scaling; readonly parallel: boolean },
): void {
  // For unit vectors the limit is about 0.06° off the plane.
  const isFlat = (tangent: Vec3) => Math.abs(vecDot(profile.normal, tangent)) < 1e-3;
  // Turned with the path, the profile only has to lead out of its plane at first.
  const hasFlatLeg = parallel && path.curve.legs.some(({ tangentAt }) => [0, 0.5, 1].map(tangentAt).every(isFlat));
  if (isFlat(home.tangent) || hasFlatLeg) {
    throw new FeatureError("Sweep failed: the path runs within the profile's plane; it has to lead out of it");
  }
  const outline = outlinePoints(outlinePath(oc, profile, profile.normal, CANNOT_FOLLOW).curve);
  const sectionAt = (station: Station): Section => {
    const motion = motionBetween(home, station, parallel);
    const place = (point: Vec3) =>
      vecMix(station.point, transformPointBy(motion, point), scaleAt(scaling, station.share));
    return {
      outline: outline.map(place),
      normal: transformDirectionBy(motion, profile.normal),
      center: place(profile.center),
    };
  };
  // On a closed path the index wraps, so -1 of 4 stretches gives 3; on an open one it gives
  // undefined, and that end has no mitre.
  const neighbour = (index: number) => stretches[path.closed ? (index + stretches.length) % stretches.length : index];
  const runs = stretches.map(({ stations, start, end }, index): Run => {
    const [before, after] = [neighbour(index - 1)?.end, neighbour(index + 1)?.start];
    const hasCorners = stretches.length > 1;
    return {
      sections: stations.map(sectionAt),
      // Near a corner the sections of both stretches overlap on its inside. Without the cut at the
      // mitre planes that would count as a collision.
      keeps: (point) =>
        !hasCorners || ((!before || beyond(point, start, before) > 0) && (!after || beyond(point, end, after) < 0)),
    };
  });
  if (runsIntoItself(runs, path.closed)) {
    throw new FeatureError(
      "Sweep failed: the profile would run into itself along this path; make it smaller, or the bends of the path wider",
    );
  }
}
