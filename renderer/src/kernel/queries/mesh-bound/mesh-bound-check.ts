/*
 * Judges from two meshes whether the real bodies are apart, touch with a bounded shared volume,
 * overlap, or can't be told apart this way. A positive gap settles the matter early; otherwise the
 * near pairs gathered by the search are examined for crossings and shared insides, and what
 * remains is bounded by volume. All of this happens in the coordinates of B, and points are moved
 * to the world only in the outcome.
 */
import { vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  inversePlacement,
  placementProduct,
  transformPointBy,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import type { ClearanceRequest } from "#kernel/protocol/measuring.ts";

import { bandVolume } from "./band-volume.ts";
import type { ClearanceMesh } from "./clearance-mesh.ts";
import { coplanarOverlapArea } from "./clipped-area.ts";
import { mayLieInside } from "./containment.ts";
import { crossingPoint, probeOverlap } from "./crossing.ts";
import { liesIn, spanOver } from "./facet-sides.ts";
import type { Facet } from "./facets.ts";
import { meshPair } from "./mesh-pair.ts";
import { NearPairs } from "./near-pairs.ts";
import { searchGap, type SurfaceGap } from "./search.ts";

/** True of the real surfaces, not only of the meshes. Points are in the world. */
export type MeshBoundOutcome =
  | ({ readonly kind: "clear" } & SurfaceGap)
  | { readonly kind: "touch"; readonly volumeBound: number; readonly point: Vec3 }
  | { readonly kind: "overlap"; readonly volumeLower: number; readonly point: Vec3 }
  | { readonly kind: "unknown"; readonly reason: UnknownReason };

/**
 * Each reason names the step at which the check gave up, not a finding about the real bodies.
 */
type UnknownReason =
  | "too many near triangles"
  | "a inside b"
  | "b inside a"
  | "touching"
  | "meshes cross"
  | "coplanar faces on the same side"
  | "deviation band too large";

const unknown = (reason: UnknownReason): MeshBoundOutcome => ({ kind: "unknown", reason });

/** From the coordinates of A's model to those of B's. */
export const relativePose = (poseA: RigidTransform, poseB: RigidTransform): RigidTransform =>
  placementProduct(inversePlacement(poseB), poseA);

/**
 * Two facets in one plane with the same outward direction have both bodies behind them, so the
 * bodies share volume there. Facets with opposite normals merely rest on each other. The area must
 * exceed epsilon squared, so that a common edge or corner doesn't count.
 */
const shareTheirInside = (a: Facet, b: Facet, epsilon: number): boolean =>
  vecDot(a.normal, b.normal) > 0 &&
  liesIn(spanOver(b, a), epsilon) &&
  liesIn(spanOver(a, b), epsilon) &&
  coplanarOverlapArea(a.corners, b.corners, b.normal) > epsilon ** 2;

/** Without `maxVolume` only clear pairs are settled; with it touching ones too, and with `overlapAbove` overlaps. */
export function meshBoundCheck(
  a: ClearanceMesh,
  poseA: RigidTransform,
  b: ClearanceMesh,
  poseB: RigidTransform,
  { maxVolume, overlapAbove }: NonNullable<ClearanceRequest["meshBound"]>,
): MeshBoundOutcome {
  const pair = meshPair(a, b, relativePose(poseA, poseB));
  const { epsilon } = pair;
  const inWorld = (point: Vec3): Vec3 => transformPointBy(poseB, point);
  // Surfaces that are apart or just touch say nothing about a body wholly within the other, so
  // both the clear and the touch outcome must pass through here.
  const unlessInside = (outcome: MeshBoundOutcome): MeshBoundOutcome => {
    if (mayLieInside(a, pair.aInB, b, epsilon)) return unknown("a inside b");
    return mayLieInside(b, pair.bInA, a, epsilon) ? unknown("b inside a") : outcome;
  };

  const near = new NearPairs(epsilon);
  // Without a list the search stops at the first place where the surfaces may meet. With one it
  // goes on to gather the pairs needed below.
  const { lower, pointA, pointB } = searchGap(pair, maxVolume === undefined ? null : near);
  if (lower > 0) return unlessInside({ kind: "clear", lower, pointA: inWorld(pointA), pointB: inWorld(pointB) });
  if (maxVolume === undefined) return unknown("touching");
  // A full list ended the search early. Pairs may be absent from it, so no volume bound could rest
  // on it.
  if (near.isFull) return unknown("too many near triangles");

  for (const facets of near.pairs) {
    const crossing = crossingPoint(...facets, epsilon);
    // The first crossing decides the answer: an overlap if a ball fits behind it, otherwise
    // unknown. Later pairs aren't tried.
    if (crossing) {
      const ball = overlapAbove === undefined ? null : probeOverlap(pair, crossing, facets, overlapAbove);
      return ball ? { kind: "overlap", ...ball, point: inWorld(ball.point) } : unknown("meshes cross");
    }
    if (shareTheirInside(...facets, epsilon)) return unknown("coplanar faces on the same side");
  }
  // The bound is worked out only after every near pair has passed the loop, as a crossing or a
  // shared inside would go deeper than the deviation band.
  const volumeBound = bandVolume(pair, near.pairs);
  if (volumeBound > maxVolume) return unknown("deviation band too large");
  // A bound equal to `maxVolume` still counts as touching.
  return unlessInside({ kind: "touch", volumeBound, point: inWorld(pointB) });
}
