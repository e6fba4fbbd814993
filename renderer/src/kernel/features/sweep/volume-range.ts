import { vecAngle, vecDistance, vecDot, vecMix, vecSub } from "#foundation/basics/math/vec3.ts";
import { transformDirectionBy, transformPointBy } from "#foundation/geometry/placement.ts";
import type { SweepFeature } from "#foundation/model/feature-kinds/modeling/sweep.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { reachOf } from "#kernel/operations/solids/piercing.ts";

import type { ProfileOnPath } from "./position.ts";
import { scaleAt, type Scaling } from "./scale-law.ts";
import { motionBetween, type Station, type Stretch } from "./stations.ts";

/** As a share of the volume: the stations are only samples. */
const SLACK = 0.02;

/** What a sweep must hold: the profile's area times the way of its centroid, give or take its corners. */
export function volumeRange(
  context: KernelContext,
  { profile, path }: ProfileOnPath,
  { corner }: Pick<SweepFeature, "corner">,
  { home, stretches, scaling }: { home: Station; stretches: readonly Stretch[]; scaling: Scaling },
): readonly [least: number, most: number] {
  const { area = 0, centroid = profile.center } = context.describeShape(profile.face)[0] ?? {};
  const reach = reachOf(profile) + vecDistance(profile.center, home.point);
  // What a mitre adds outside of the path it takes away inside, but for a profile beside the path, or next to a bend.
  const margin = corner === "round" ? 2 * reach : 2 * vecDistance(centroid, home.point) + reach / 2;
  let [volume, corners] = [0, 0];
  for (const [index, { stations, end }] of stretches.entries()) {
    const sections = stations.map((station) => {
      const [motion, size] = [motionBetween(home, station, false), scaleAt(scaling, station.share)];
      const point = vecMix(station.point, transformPointBy(motion, centroid), size);
      return { point, normal: transformDirectionBy(motion, profile.normal), area: area * size ** 2 };
    });
    for (const [step, here] of sections.entries()) {
      const there = sections[step + 1] ?? here;
      volume += (Math.abs(vecDot(vecSub(there.point, here.point), here.normal)) * (here.area + there.area)) / 2;
    }
    const next = stretches[path.closed ? (index + 1) % stretches.length : index + 1]?.start ?? end;
    corners += area * margin * scaleAt(scaling, end.share) ** 3 * Math.tan(vecAngle(end.tangent, next.tangent) / 2);
  }
  return [volume * (1 - SLACK) - corners, volume * (1 + SLACK) + corners];
}
