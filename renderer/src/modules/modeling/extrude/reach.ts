import { vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { placementMatrix } from "#foundation/geometry/placement.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { profileOutline, type ProfileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import { boxCorners } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExtrudeExtent } from "#foundation/model/feature-kinds/document/extrude.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";

import { bodyInWay, SHARES_OF_WAY } from "../operation/body-in-way.ts";
import { bodiesHitByProfileExtrusion } from "../operation/extrusion-path.ts";

/** What an extrusion goes up to. */
export type ExtentTarget = Extract<ExtrudeExtent, { readonly kind: "toObject" }>["target"];

export interface ExtrudeOptions {
  readonly extent?: ExtrudeExtent["kind"] | undefined;
  readonly extentTarget?: ExtentTarget | undefined;
  readonly sides?: "one" | "symmetric" | "two" | undefined;
  /** How far the second side goes. */
  readonly distance2?: number | undefined;
  readonly startOffset?: number | undefined;
  /** In degrees. */
  readonly taper?: number | undefined;
}

/** How far profiles are pushed along the normal of their plane. */
export interface Extrusion extends ExtrudeOptions {
  readonly profile: ExtrudeProfile;
  /** Negative against the normal. */
  readonly distance: number;
}

/** Farther than any part reaches. */
const ENDLESS_MM = 100_000;

/** Those that it passes through or, with a slack in millimetres, comes that near to. */
export function bodiesInPath(extrusion: Extrusion, evaluation: EvaluationResult, slack = 0): readonly string[] {
  const { profile } = extrusion;
  if (profile.kind !== "sketch") return [];
  const [from, to] = pathOf(extrusion, evaluation);
  return bodiesHitByProfileExtrusion(evaluation, profile, from - slack, to + slack);
}

/** The body that the sides of the extrusion lie against. */
export function bodyBeside(extrusion: Extrusion, evaluation: EvaluationResult): string | undefined {
  const { profile } = extrusion;
  const normal = profileOutline(evaluation, profile)?.normal;
  if (!normal) return undefined;
  const [from, to] = pathOf(extrusion, evaluation);
  const places = SHARES_OF_WAY.map((share) =>
    placementMatrix({ kind: "translate", vector: vecScale(normal, from + (to - from) * share) }),
  );
  return bodyInWay(evaluation, [{ profile, places }]);
}

/** From where to where along the normal of the profile. */
function pathOf(extrusion: Extrusion, evaluation: EvaluationResult): readonly [from: number, to: number] {
  const { sides = "one", distance2 = 0, startOffset = 0 } = extrusion;
  const end = reachOf(extrusion, evaluation);
  const otherEnd = { one: 0, symmetric: -end, two: -distance2 * Math.sign(end) }[sides];
  return [startOffset + Math.min(otherEnd, end, 0), startOffset + Math.max(otherEnd, end, 0)];
}

/** Where it ends, as seen from its start. Up to a flat face it goes only as far as it is sure not to pass it. */
function reachOf(extrusion: Extrusion, evaluation: EvaluationResult): number {
  const { profile, distance, extent = "distance", extentTarget, startOffset = 0 } = extrusion;
  if (extent === "distance") return distance;
  const side = distance > 0 ? 1 : -1;
  const plane = extentTarget?.kind === "face" ? extentTarget.face.signature : null;
  const outline = profileOutline(evaluation, profile);
  if (!plane?.normal || !outline) return ENDLESS_MM * side;
  let reach = ENDLESS_MM;
  for (const height of heightsOfPlane(plane.centroid, plane.normal, outline)) {
    const depth = side * (height - startOffset);
    if (depth > 0) reach = Math.min(reach, depth);
  }
  return reach * side;
}

/** How far the plane is from each point of the outline, along the outline's normal. */
function heightsOfPlane(place: Vec3, normal: Vec3, outline: ProfileOutline): readonly number[] {
  const slope = vecDot(outline.normal, normal);
  return outline.points.map((point) => vecDot(vecSub(place, point), normal) / slope);
}

/** Along the normal of the profile; none where they aren't known. */
export function heightsOfTarget(
  { profile }: Extrusion,
  target: ExtentTarget,
  evaluation: EvaluationResult,
): readonly number[] {
  const outline = profileOutline(evaluation, profile);
  if (!outline) return [];
  const { centroid, normal } = target.kind === "face" ? target.face.signature : {};
  if (centroid && normal) return heightsOfPlane(centroid, normal, outline);
  const body = findBody(evaluation, target.kind === "face" ? target.face.bodyId : target.bodyId);
  return body ? boxCorners(body).map((corner) => vecDot(vecSub(corner, outline.center), outline.normal)) : [];
}
