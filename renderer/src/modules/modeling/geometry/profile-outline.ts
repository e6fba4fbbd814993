/*
 * Finds the centre, normal and outline points of the flat face or the sketch regions that an
 * extrusion starts from.
 */
import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { edgePoints } from "#foundation/model/evaluation/edge-points.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";

export interface ProfileOutline {
  readonly center: Vec3;
  readonly normal: Vec3;
  readonly points: readonly Vec3[];
}

/** Where a profile lies; null while it isn't evaluated, and for a face that isn't flat. */
export function profileOutline(evaluation: EvaluationResult, profile: ExtrudeProfile): ProfileOutline | null {
  if (profile.kind === "face") {
    const body = findBody(evaluation, profile.face.bodyId);
    const face = body && findFace(body, profile.face.key);
    if (!body || !face?.normal) return null;
    const points = face.edgeIndices.flatMap((index) => edgePoints(body.edges[index]?.segments ?? new Float32Array()));
    return { center: face.centroid, normal: face.normal, points };
  }
  const sketch = evaluation.sketches.find(({ featureId }) => featureId === profile.featureId);
  // A profile without `regions` takes in the whole sketch, since `undefined !== false` holds; an
  // empty list takes in nothing and ends in null.
  const regions = sketch?.profiles.filter(({ key }) => profile.regions?.includes(key) !== false) ?? [];
  // This also keeps an empty list from `meanPoint`.
  if (!sketch || regions.length === 0) return null;
  return {
    center: meanPoint(regions.map(({ center }) => center)),
    normal: sketch.frame.normal,
    points: regions.flatMap(({ outline }) => outline),
  };
}

/**
 * Needs at least one point, as it divides by their number. Each counts the same, whatever the size
 * of its region: [0, 0, 0] and [10, 4, 0] give [5, 2, 0].
 */
export const meanPoint = (points: readonly Vec3[]): Vec3 =>
  vecScale(
    points.reduce<Vec3>((sum, point) => vecAdd(sum, point), [0, 0, 0]),
    1 / points.length,
  );
