import { vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import { nearestHitOnTree } from "#foundation/geometry/triangles/tree-ray.ts";
import { MIN_FEATURE_SIZE, type FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findFace, findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { pointOnFace } from "#foundation/model/evaluation/point-on-face.ts";
import type { SketchProfileRef } from "#foundation/model/evaluation/profile-outline.ts";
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

/**
 * The distance with which a profile cuts through the wall that it is drawn on; null unless it lies wholly on the face.
 * It reads the step itself, since a sketch that was just finished may not be evaluated yet.
 */
export function throughDepth(
  features: readonly FeatureRecord[],
  evaluation: EvaluationResult,
  { featureId, regions }: SketchProfileRef,
  { bodyId, faceKey, sign }: Contact,
): number | null {
  const sketch = sketchFeatureById(features, featureId);
  const body = findBody(evaluation, bodyId);
  const face = body && findFace(body, faceKey);
  if (!sketch || !body || !face?.normal) return null;
  const frame = findSketch(evaluation, featureId)?.frame ?? planeFrameOf(sketch.plane, evaluation);
  if (!frame) return null;
  const direction = vecScale(frame.normal, -sign);
  let depth = 0;
  for (const { key, sample, outer } of sketchProfiles(sketchAsShown(sketch, evaluation))) {
    if (regions?.includes(key) === false) continue;
    const samples = [sample, ...spreadOver(regionPolygon(outer), OUTLINE_SAMPLES)];
    if (!samples.every((point) => pointOnFace(body, face, planePoint(frame, ...point)))) return null;
    const origin = vecAdd(planePoint(frame, ...sample), vecScale(direction, NUDGE_MM));
    const hit = nearestHitOnTree(treeOfBody(body.mesh), origin, direction);
    depth = Math.max(depth, (hit?.t ?? Infinity) + NUDGE_MM);
  }
  const rounded = roundedUp(depth);
  return rounded >= MIN_FEATURE_SIZE && rounded < Infinity ? -sign * rounded : null;
}
