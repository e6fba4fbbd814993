/*
 * Holds what a rotation turns, as lists by kind, and works out counts and a centre from them. The
 * counts feed the prompt and the check for an empty selection. The centre places the angle handle
 * and the guide, and becomes the origin of a world axis, so that things turn about their own
 * middle.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Count } from "#foundation/basics/text/count-text.ts";
import { toggleId } from "#foundation/basics/values/toggle-item.ts";
import { boxAround, boxCentre } from "#foundation/geometry/box3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { RotateAxisFeature, SketchRegions } from "#foundation/model/feature-kinds/modeling/rotate-axis.ts";
import type { AxisRef, WorldAxis } from "#foundation/model/references/axis-refs.ts";

import { itemsBox } from "../axes-and-planes/items-box.ts";

export type RotateTargets = Pick<
  RotateAxisFeature,
  "bodyIds" | "sketchIds" | "datumIds" | "imageIds" | "faces" | "edges" | "sketchRegions"
>;

type TargetKind = "bodies" | "faces" | "edges" | "sketches" | "profiles" | "datums" | "images";

/**
 * Each entry is a count with its singular and, where given, its plural. Profiles are counted by
 * region and not by sketch: entries with 2 and 1 regions give 3.
 */
export const targetCounts = (targets: RotateTargets): Readonly<Record<TargetKind, Count>> => ({
  bodies: [targets.bodyIds.length, "body", "bodies"],
  faces: [targets.faces?.length ?? 0, "face"],
  edges: [targets.edges?.length ?? 0, "edge"],
  sketches: [targets.sketchIds?.length ?? 0, "sketch", "sketches"],
  profiles: [targets.sketchRegions?.flatMap(({ regions }) => regions).length ?? 0, "profile"],
  datums: [targets.datumIds?.length ?? 0, "construction plane/axis", "construction planes/axes"],
  images: [targets.imageIds?.length ?? 0, "image"],
});

export const hasTargets = (targets: RotateTargets): boolean =>
  Object.values(targetCounts(targets)).some(([count]) => count > 0);

/**
 * Toggles one region within its sketch's entry. The changed entry moves to the end, and an entry
 * without regions is dropped, so there is no entry that names a sketch but no profile.
 */
export function toggleSketchRegion(
  entries: readonly SketchRegions[],
  featureId: string,
  regionKey: string,
): readonly SketchRegions[] {
  const regions = toggleId(entries.find((entry) => entry.featureId === featureId)?.regions ?? [], regionKey);
  const others = entries.filter((entry) => entry.featureId !== featureId);
  return regions.length > 0 ? [...others, { featureId, regions }] : others;
}

/** Null when there is nothing to measure. */
export function rotateTargetsCentre(
  evaluation: EvaluationResult,
  { bodyIds, faces = [], edges = [], sketchIds = [], sketchRegions = [], datumIds = [] }: RotateTargets,
): Vec3 | null {
  // Without a region list, undefined !== false holds and all profiles of the sketch count. A
  // sketch that is not evaluated gives no centres.
  const profileCentres = (featureId: string, regions?: readonly string[]): readonly Vec3[] =>
    (findSketch(evaluation, featureId)?.profiles ?? [])
      .filter(({ key }) => regions?.includes(key) !== false)
      .map(({ center }) => center);
  // The result is the middle of the box around these points, not their average. Images add no
  // point.
  const points = [
    ...(itemsBox(evaluation, { bodyIds }) ?? []),
    ...faces.map(({ signature }) => signature.centroid),
    ...edges.map(({ signature }) => signature.midpoint),
    ...sketchIds.flatMap((featureId) => profileCentres(featureId)),
    ...sketchRegions.flatMap(({ featureId, regions }) => profileCentres(featureId, regions)),
    ...(evaluation.datums ?? []).filter(({ featureId }) => datumIds.includes(featureId)).map(({ center }) => center),
  ];
  return points.length > 0 ? boxCentre(boxAround(points)) : null;
}

/**
 * The origin is left out when there is no centre.
 */
export function axisThroughTargets(axis: WorldAxis, targets: RotateTargets, evaluation: EvaluationResult): AxisRef {
  const origin = rotateTargetsCentre(evaluation, targets);
  return { kind: "world", axis, ...(origin && { origin }) };
}
