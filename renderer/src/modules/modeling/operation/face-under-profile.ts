import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { pointOnFace } from "#foundation/model/evaluation/point-on-face.ts";
import { evaluatedRegions, type SketchProfileRef } from "#foundation/model/evaluation/profile-outline.ts";

import { isOffRim, samplesOf } from "./extrusion-path.ts";

/** The face of a body on which a profile lies. */
export interface Contact {
  readonly bodyId: string;
  readonly faceKey: string;
  /** 1 when the face looks along the profile's normal. */
  readonly sign: 1 | -1;
}

const PARALLEL = 1e-6;
const COPLANAR_MM = 1e-4;
const SAMPLES_A_REGION = 112;
const SAMPLES_IN_ALL = 1000;

/**
 * The first flat face that some part of the profile lies on; one that it only touches, as in a hole, is none. What else
 * stands on the face that the sketch was drawn on comes after the body of that face.
 */
export function faceUnderSketchProfile(
  evaluation: EvaluationResult,
  profile: SketchProfileRef,
  drawnOnBodyId?: string,
): Contact | null {
  const sketch = evaluatedRegions(evaluation, profile);
  if (!sketch) return null;
  const { origin, normal } = sketch.frame;
  const wanted = Math.min(SAMPLES_A_REGION, SAMPLES_IN_ALL / sketch.regions.length);
  const samples = sketch.regions.flatMap((region) => samplesOf(region, wanted).map((point) => ({ point, region })));
  const drawnOn = evaluation.bodies.filter(({ id }) => id === drawnOnBodyId);
  for (const body of [...drawnOn, ...evaluation.bodies]) {
    for (const face of body.faces) {
      const facing = face.normal ? vecDot(face.normal, normal) : 0;
      if (Math.abs(Math.abs(facing) - 1) > PARALLEL) continue;
      if (Math.abs(vecDot(normal, vecSub(face.centroid, origin))) > COPLANAR_MM) continue;
      if (samples.some(({ point, region }) => pointOnFace(body, face, point) && isOffRim(point, region))) {
        return { bodyId: body.id, faceKey: face.key, sign: facing > 0 ? 1 : -1 };
      }
    }
  }
  return null;
}
