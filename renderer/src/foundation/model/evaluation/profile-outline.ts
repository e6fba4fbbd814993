import { vecMean, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { ExtrudeProfile } from "../feature-kinds/profile-ref.ts";
import type { PlaneFrame } from "../references/plane-frame.ts";

import { edgePoints } from "./edge-points.ts";
import type { EvaluatedProfile } from "./evaluated-sketch.ts";
import type { EvaluationResult } from "./evaluation-result.ts";
import { findBody, findFace } from "./find-topology.ts";

export type SketchProfileRef = Extract<ExtrudeProfile, { readonly kind: "sketch" }>;

export interface ProfileOutline {
  readonly center: Vec3;
  readonly normal: Vec3;
  readonly points: readonly Vec3[];
}

/** The regions that a reference names; null while none of them is evaluated. */
export function evaluatedRegions(
  { sketches }: Pick<EvaluationResult, "sketches">,
  profile: SketchProfileRef,
): { readonly frame: PlaneFrame; readonly regions: readonly EvaluatedProfile[] } | null {
  const sketch = sketches.find(({ featureId }) => featureId === profile.featureId);
  const regions = sketch?.profiles.filter(({ key }) => profile.regions?.includes(key) !== false) ?? [];
  return sketch && regions.length > 0 ? { frame: sketch.frame, regions } : null;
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
  const sketch = evaluatedRegions(evaluation, profile);
  return (
    sketch && {
      center: vecMean(sketch.regions.map(({ center }) => center)),
      normal: sketch.frame.normal,
      // Most callers want only the place, and a drawing has a hundred thousand points.
      get points() {
        return sketch.regions.flatMap(({ outline }) => outline);
      },
    }
  );
}
