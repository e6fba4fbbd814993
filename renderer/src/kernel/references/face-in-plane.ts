import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

import type { EvaluationState } from "../model/evaluation-state.ts";
import type { KernelContext } from "../model/kernel-context.ts";
import { sameFaceIdentity } from "../naming/face-identity.ts";
import type { FaceRecord } from "../naming/face-record.ts";

import { facesMeantBy } from "./faces-by-key.ts";
import { requireBody } from "./require-body.ts";
import { requireFace } from "./require-face-and-edge.ts";

/**
 * A face in the plane that the reference means. Where a notch has divided the face, any piece will do: they still lie in
 * one plane.
 */
export function faceInPlane(
  context: Pick<KernelContext, "resolveFace">,
  state: EvaluationState,
  ref: FaceRef,
): FaceRecord {
  const { faces } = requireBody(state, ref.bodyId);
  const [first, ...others] = facesMeantBy(faces, ref.key).flatMap((index) => faces[index] ?? []);
  const isOnePlane = first?.normal && others.length > 0 && others.every(({ id }) => sameFaceIdentity(id, first.id));
  return isOnePlane ? first : requireFace(context, state, ref).geom;
}
