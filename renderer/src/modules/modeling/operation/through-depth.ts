import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { nearestHitOnTree } from "#foundation/geometry/triangles/tree/tree-ray.ts";
import { MIN_FEATURE_SIZE, type FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluatedProfile } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findFace, findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { pointOnFace } from "#foundation/model/evaluation/point-on-face.ts";
import { evaluatedRegions, type SketchProfileRef } from "#foundation/model/evaluation/profile-outline.ts";
import { treeOfBody } from "#foundation/model/evaluation/tree-of-body.ts";
import { regionPolygon } from "#foundation/model/profiles/loop-polygon.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { planePoint } from "#foundation/model/references/plane-frame.ts";
import { planeFrameOf } from "#foundation/model/references/resolve-plane.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";
import { sketchAsShown } from "#foundation/sketch-solver/sketch-as-shown.ts";

import type { Contact } from "./face-under-profile.ts";
import { spreadOver } from "./spread-over.ts";

const OUTLINE_SAMPLES = 32;
/** Lets a ray leave the face that it starts on. */
const NUDGE_MM = 1e-4;
/** Points of meshes are stored in single precision. */
const NOISE_MM = 1e-5;

/** To a whole micrometre, never less: what is left of a wall would close the hole. */
const roundedUp = (depth: number): number => Math.ceil((depth - NOISE_MM) * 1000) / 1000;

interface Drawn {
  readonly normal: Vec3;
  readonly regions: readonly Pick<EvaluatedProfile, "center" | "outline">[];
}

/** Reads the step itself, since a sketch that was just finished may not be evaluated yet. A copy has no such step. */
function whatIsDrawn(
  features: readonly FeatureRecord[],
  evaluation: EvaluationResult,
  profile: SketchProfileRef,
): Drawn | null {
  const sketch = sketchFeatureById(features, profile.featureId);
  if (!sketch) {
    const copy = evaluatedRegions(evaluation, profile);
    return copy && { normal: copy.frame.normal, regions: copy.regions };
  }
  const frame = findSketch(evaluation, profile.featureId)?.frame ?? planeFrameOf(sketch.plane, evaluation);
  if (!frame) return null;
  const regions = sketchProfiles(sketchAsShown(sketch, evaluation)).filter(
    ({ key }) => profile.regions?.includes(key) !== false,
  );
  return {
    normal: frame.normal,
    regions: regions.map(({ sample, outer }) => ({
      center: planePoint(frame, ...sample),
      outline: regionPolygon(outer).map((point) => planePoint(frame, ...point)),
    })),
  };
}

/** The distance with which a profile cuts through the wall that it is drawn on; null unless it lies wholly on the face. */
export function throughDepth(
  features: readonly FeatureRecord[],
  evaluation: EvaluationResult,
  profile: SketchProfileRef,
  { bodyId, faceKey, sign }: Contact,
): number | null {
  const body = findBody(evaluation, bodyId);
  const face = body && findFace(body, faceKey);
  const drawn = face?.normal && whatIsDrawn(features, evaluation, profile);
  if (!body || !face || !drawn) return null;
  const direction = vecScale(drawn.normal, -sign);
  let depth = 0;
  for (const { center, outline } of drawn.regions) {
    const samples = [center, ...spreadOver(outline, OUTLINE_SAMPLES)];
    if (!samples.every((point) => pointOnFace(body, face, point))) return null;
    const hit = nearestHitOnTree(treeOfBody(body.mesh), vecAdd(center, vecScale(direction, NUDGE_MM)), direction);
    depth = Math.max(depth, (hit?.t ?? Infinity) + NUDGE_MM);
  }
  const rounded = roundedUp(depth);
  return rounded >= MIN_FEATURE_SIZE && rounded < Infinity ? -sign * rounded : null;
}
