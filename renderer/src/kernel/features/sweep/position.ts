import { vecDistance, vecDot, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import {
  rotationAboutPoint,
  placementMatrix,
  placementProduct,
  transformDirectionBy,
  transformPointBy,
  turnBetween,
  UNIT_MATRIX,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import type { SweepFeature } from "#foundation/model/feature-kinds/modeling/sweep.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc } from "#kernel/library/oc.ts";
import { locationOf } from "#kernel/library/transformation.ts";
import type { ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

import { pathFrom, reversedPath, type EdgePath } from "../path/edge-path.ts";
import type { SampledPath } from "../path/path-samples.ts";

import { isInside } from "./scale-law.ts";
import { slidToProfile } from "./slide-path.ts";

/** A profile at its place on a path. */
export interface ProfileOnPath {
  readonly profile: ResolvedProfile;
  readonly path: EdgePath;
  /** Of the path, where the profile is. */
  readonly param: number;
}

export function profileOnPath(
  oc: Oc,
  profile: ResolvedProfile,
  path: EdgePath,
  { profilePosition, orientation }: Pick<SweepFeature, "profilePosition" | "orientation">,
): ProfileOnPath {
  const { center, normal } = profile;
  const movedTo = (spine: EdgePath, param: number): ProfileOnPath => {
    const tangent = spine.curve.tangentAt(param);
    const facing = vecScale(normal, vecDot(normal, tangent) < 0 ? -1 : 1);
    const turn = rotationAboutPoint(orientation === "parallel" ? UNIT_MATRIX : turnBetween(facing, tangent), center);
    const shift = placementMatrix({ kind: "translate", vector: vecSub(spine.curve.at(param), center) });
    return { profile: movedProfile(oc, profile, placementProduct(shift, turn)), path: spine, param };
  };
  if (profilePosition === "closestEndpoint") return movedTo(pathFrom(oc, path, center), 0);
  if (profilePosition === "closestPoint") return movedTo(path, path.curve.nearestTo(center));

  const crossing = nearestCrossing(path.curve, profile);
  if (crossing === undefined && profilePosition === "intersection") {
    throw new FeatureError(
      "The path does not cross the profile’s plane (Profile position: Path intersection); choose another profile position",
    );
  }
  if (crossing !== undefined) return { profile, path, param: crossing };
  const param = path.curve.nearestTo(center);
  const share = path.curve.distanceAt(param) / path.curve.length;
  if (orientation === "parallel" || path.closed || isInside(share)) return { profile, path, param };
  if (share < 0.5) return { profile, path: slidToProfile(oc, path, profile), param: 0 };
  const slid = reversedPath(oc, slidToProfile(oc, reversedPath(oc, path), profile));
  return { profile, path: slid, param: slid.edges.length };
}

function nearestCrossing(curve: SampledPath, { center, normal }: ResolvedProfile): number | undefined {
  const gapAt = (param: number) => vecDistance(curve.at(param), center);
  const [first, ...others] = curve.crossings(center, normal);
  return first === undefined
    ? undefined
    : others.reduce((best, param) => (gapAt(param) < gapAt(best) - 1e-9 ? param : best), first);
}

export function movedProfile(oc: Oc, profile: ResolvedProfile, motion: RigidTransform): ResolvedProfile {
  const location = locationOf(oc, motion);
  return {
    face: oc.TopoDS.Face(profile.face.Moved(location, false)),
    profileIndex: profile.profileIndex,
    segments: profile.segments.map(({ edge, segment, midpoint }) => ({
      edge: oc.TopoDS.Edge(edge.Moved(location, false)),
      segment,
      midpoint: transformPointBy(motion, midpoint),
    })),
    normal: transformDirectionBy(motion, profile.normal),
    center: transformPointBy(motion, profile.center),
    outline: profile.outline.map((point) => transformPointBy(motion, point)),
  };
}
