/*
 * Turns a pick into a face reference, but only if the signature of the face gives a cylinder as
 * its surface; otherwise null.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import { pickedFaceRef } from "#store/tools/picked-references.ts";

export function pickCylinderFace(pick: DraftPick, evaluation: EvaluationResult): FaceRef | null {
  const face = pickedFaceRef(pick, evaluation);
  return face?.signature.surface === "cylinder" ? face : null;
}
