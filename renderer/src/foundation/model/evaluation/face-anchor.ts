import { vecAt, vecMean, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FaceRef } from "../references/face-and-edge-refs.ts";
import type { PointAndNormal } from "../references/resolve-plane.ts";

import type { EvaluationResult } from "./evaluation-result.ts";
import { findBody, findFace } from "./find-topology.ts";

/**
 * Where a handle stands on a face, and the outward direction there. The centroid of a curved face lies off it, so its
 * middle triangle stands in. Null when the face is gone or isn't meshed.
 */
export function faceAnchor(
  evaluation: Pick<EvaluationResult, "bodies">,
  { bodyId, key }: Pick<FaceRef, "bodyId" | "key">,
): PointAndNormal | null {
  const body = findBody(evaluation, bodyId);
  const face = body && findFace(body, key);
  if (!face) return null;
  if (face.normal) return { point: face.centroid, normal: face.normal };
  if (face.triangleCount === 0) return null;
  const first = 3 * (face.triangleStart + Math.floor(face.triangleCount / 2));
  const corners = [...body.mesh.indices.subarray(first, first + 3)];
  const meanOf = (values: Float32Array): Vec3 => vecMean(corners.map((at) => vecAt(values, at)));
  return { point: meanOf(body.mesh.positions), normal: vecNormalize(meanOf(body.mesh.normals)) };
}
