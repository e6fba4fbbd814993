/*
 * Finds an axis for a profile that has none picked yet. Construction lines of the profile's own
 * sketch are tried first, and world axes parallel to its plane only if no line qualifies. Both
 * ways measure how far the profile reaches to either side of an axis as a signed pair, turn that
 * pair into candidates and take the nearest. Distances run along a unit direction that lies in the
 * plane and square to the axis.
 */
import { vecCross, vecDistance, vecDot, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import { outlineBounds } from "#foundation/model/evaluation/outline-bounds.ts";
import { evaluatedRegions, profileOutline, type ProfileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import { axisVector, WORLD_AXES, type AxisRef } from "#foundation/model/references/axis-refs.ts";

import { pointAlong } from "../axes-and-planes/about-axis.ts";

type WorldAxisRef = Extract<AxisRef, { readonly kind: "world" }>;

/**
 * An axis that could serve, with the distance from it to the nearest part of the profile.
 */
interface Candidate<Axis> {
  readonly axis: Axis;
  readonly distance: number;
}

/**
 * Distances below this count as touching, so that rounding neither makes an axis cross a profile
 * it borders nor decides between equal candidates.
 */
const TOUCHING_MM = 1e-6;

/** The nearest construction line beside the profile, else a world axis in its plane. */
export const inferRevolveAxis = (evaluation: EvaluationResult, profile: ExtrudeProfile): AxisRef | null =>
  constructionLineAxis(evaluation, profile) ?? worldAxisForProfile(evaluation, profile);

function constructionLineAxis(evaluation: EvaluationResult, profile: ExtrudeProfile): AxisRef | null {
  const outline = profileOutline(evaluation, profile);
  // Only sketch profiles have construction lines to offer; for others null lets the caller go on
  // to the world axes.
  if (profile.kind !== "sketch" || !outline) return null;
  const { featureId } = profile;
  const lines = (findSketch(evaluation, featureId)?.curves ?? []).filter(
    ({ kind, construction }) => kind === "line" && construction,
  );
  if (lines.length === 0) return null;
  const around = outline.points;
  return nearest(
    lines.flatMap(({ entityId, points }) => {
      const [first, last] = [points[0], points.at(-1)];
      // A line this short, or one whose ends meet, gives no dependable direction.
      if (!first || !last || vecDistance(first, last) < MIN_FEATURE_SIZE) return [];
      // The reach is measured from the line's first point, but any point on the line would give
      // the same, as the direction is square to it.
      const reach = reachAlong(around, first, sideOf(outline, vecSub(last, first)));
      return beside<AxisRef>({ kind: "sketchLine", featureId, entityId }, reach);
    }),
  );
}

/** In a plane that misses the origin, the axis is moved to touch the profile on its nearer side. */
export function worldAxisForProfile(evaluation: EvaluationResult, profile: ExtrudeProfile): WorldAxisRef | null {
  const outline = profileOutline(evaluation, profile);
  if (!outline) return null;
  const { center, normal } = outline;
  const reach = (origin: Vec3, direction: Vec3): readonly [number, number] =>
    reachOfProfile(evaluation, profile, outline, origin, direction);
  // The distance of the plane from the world origin, measured along its normal.
  const isThroughOrigin = Math.abs(vecDot(center, normal)) < TOUCHING_MM;
  return nearest(
    WORLD_AXES.filter((axis) => Math.abs(vecDot(axisVector(axis), normal)) <= 1e-9).flatMap((axis) => {
      const side = sideOf(outline, axisVector(axis));
      // The axes themselves lie in this plane, so they are used unmoved, and one that crosses the
      // profile drops out.
      if (isThroughOrigin) return beside<WorldAxisRef>({ kind: "world", axis }, reach([0, 0, 0], side));
      const [least, most] = reach(center, side);
      // The reach is taken from the outline's center. From -12 to 8 the rim is 8, the nearer side;
      // from -8 to 8 the tie goes to -8, and the tolerance keeps rounding from flipping that
      // choice. The axis is then placed at the rim, where it touches the profile without crossing
      // it.
      const rim = Math.abs(least) <= Math.abs(most) + TOUCHING_MM ? least : most;
      return [{ axis: { kind: "world", axis, origin: pointAlong(center, side, rim) }, distance: Math.abs(rim) }];
    }),
  );
}

/**
 * For a normal along Z and an axis along X this is Y: the way across the axis within the plane.
 * Its unit length makes the dot products real distances.
 */
const sideOf = ({ normal }: ProfileOutline, direction: Vec3): Vec3 => vecNormalize(vecCross(normal, direction));

/**
 * Exactly one part that isn't zero. A direction with a tiny remainder from rounding doesn't pass
 * and takes the slower way, which gives the same reach.
 */
const isAlongAxis = (direction: Vec3): boolean => direction.filter((part) => part !== 0).length === 1;

/** As `reachAlong` its points, which large drawings needn't make for this. */
function reachOfProfile(
  evaluation: EvaluationResult,
  profile: ExtrudeProfile,
  outline: ProfileOutline,
  origin: Vec3,
  direction: Vec3,
): readonly [number, number] {
  const regions = profile.kind === "sketch" ? evaluatedRegions(evaluation, profile)?.regions : undefined;
  // Along a coordinate axis the extremes of a bounding box are those of the shape, so its two
  // corners are enough. In a slanted direction a box would reach too far, hence the condition.
  const box =
    regions && isAlongAxis(direction) ? joinBounds(regions.flatMap((region) => outlineBounds(region) ?? [])) : null;
  if (box) return reachAlong([box.min, box.max], origin, direction);
  // Also taken when there are no regions at all, since the missing result counts as a failed
  // check. Past this line each region has its numbers.
  if (!regions?.every(({ outlineNumbers }) => outlineNumbers)) return reachAlong(outline.points, origin, direction);
  const start = vecDot(origin, direction);
  let least = Infinity;
  let most = -Infinity;
  for (const { outlineNumbers: numbers = new Float64Array() } of regions) {
    // The numbers are flat x, y, z triples, read in place so that no point objects are built.
    for (let at = 0; at < numbers.length; at += 3) {
      const [x, y, z] = [numbers[at] ?? 0, numbers[at + 1] ?? 0, numbers[at + 2] ?? 0];
      const distance = x * direction[0] + y * direction[1] + z * direction[2] - start;
      least = Math.min(least, distance);
      most = Math.max(most, distance);
    }
  }
  return [least, most];
}

/** The least and the greatest signed distance of the points from the origin, along a unit direction. */
export function reachAlong(points: readonly Vec3[], origin: Vec3, direction: Vec3): readonly [number, number] {
  // Starting from the infinities lets the first point set both ends. Without points they are
  // returned as they are, with least above most.
  let least = Infinity;
  let most = -Infinity;
  const start = vecDot(origin, direction);
  for (const point of points) {
    const distance = vecDot(point, direction) - start;
    least = Math.min(least, distance);
    most = Math.max(most, distance);
  }
  return [least, most];
}

/** No candidate for an axis that crosses the profile, or that all of it lies on. */
function beside<Axis>(axis: Axis, [least, most]: readonly [number, number]): readonly Candidate<Axis>[] {
  // A reach of -2 to 6 crosses and is dropped; 4 to 10 and -10 to -4 both lie beside the axis at a
  // distance of 4. With 0 to 6 the profile touches the axis, which is allowed.
  const crosses = least < -TOUCHING_MM && most > TOUCHING_MM;
  const [near, far] = [Math.min(Math.abs(least), Math.abs(most)), Math.max(Math.abs(least), Math.abs(most))];
  return crosses || far < TOUCHING_MM ? [] : [{ axis, distance: near }];
}

/** Of those that are equally near, the first. */
function nearest<Axis>(candidates: readonly Candidate<Axis>[]): Axis | null {
  // With no candidates the minimum is Infinity, nothing is found and the result is null. The
  // tolerance below makes distances that differ only by rounding equal, so the order of the list
  // decides.
  const least = Math.min(...candidates.map(({ distance }) => distance));
  return candidates.find(({ distance }) => distance <= least + TOUCHING_MM)?.axis ?? null;
}
