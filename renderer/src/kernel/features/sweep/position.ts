/*
 * Decides where on a path a profile sits and brings the two together. Depending on the chosen
 * position it moves the profile onto the path, leaves both as they are, or slides the path back to
 * a profile that lies before one of its ends. The path may come back reversed or with other edges,
 * so a param holds only for the path returned beside it.
 */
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
import { gapBefore, slidBack } from "./slide-path.ts";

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
  // The turn is about the centre and leaves it in place, so the shift, measured from the unmoved
  // centre, still brings it exactly onto the path.
  const movedTo = (spine: EdgePath, param: number): ProfileOnPath => {
    const tangent = spine.curve.tangentAt(param);
    // A profile may face either way. Taking the side nearer the tangent keeps the turn to 90° at
    // most: a normal of -y on a path along y needs no turn instead of half a one.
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
  const nearest = path.curve.nearestTo(center);
  const unmoved = { profile, path, param: crossing ?? nearest };
  const gapAt = (param: number) => vecDistance(path.curve.at(param), center);
  // Here the profile already meets the path at its nearest point, so there is no gap to close.
  const isMet = crossing !== undefined && gapAt(crossing) <= gapAt(nearest);
  const share = path.curve.distanceAt(nearest) / path.curve.length;
  // A closed path has no end to slide, and a profile beside the middle of a path is not before it.
  if (profilePosition || isMet || path.closed || isInside(share)) return unmoved;
  // The profile is next to an end that lies beyond its plane, even if the path meets that elsewhere.
  const isAtStart = share < 0.5;
  // The gap is measured and closed at the start of a path only, so for the far end the path is
  // reversed here and turned back afterwards.
  const fromEnd = isAtStart ? path : reversedPath(oc, path);
  const gap = gapBefore(fromEnd.curve, profile);
  if (gap === 0) return unmoved;
  // Held parallel, the profile keeps its distance from the path without tilting, so the path can
  // stay.
  const slid = orientation === "parallel" ? fromEnd : slidBack(oc, fromEnd, gap);
  return isAtStart
    ? { profile, path: slid, param: 0 }
    : { profile, path: reversedPath(oc, slid), param: slid.edges.length };
}

function nearestCrossing(curve: SampledPath, { center, normal }: ResolvedProfile): number | undefined {
  const gapAt = (param: number) => vecDistance(curve.at(param), center);
  const [first, ...others] = curve.crossings(center, normal);
  // A later crossing has to be nearer by more than rounding, so of two equally near ones the first
  // stays.
  return first === undefined
    ? undefined
    : others.reduce((best, param) => (gapAt(param) < gapAt(best) - 1e-9 ? param : best), first);
}

/**
 * Shapes and plain coordinates get the same motion, since later steps use both and they must
 * agree. The given profile is left as it was.
 */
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
