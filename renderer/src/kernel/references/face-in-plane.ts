import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { creatingFeatureOf } from "#foundation/model/references/topology-keys.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { facesMeantBy } from "./faces-by-key.ts";
import { faceUnderPoints } from "./flush-face.ts";
import { requireBody } from "./require-body.ts";
import { requireFace } from "./require-face-and-edge.ts";
import { signatureOnBody } from "./signature-on-body.ts";

type Services = Pick<KernelContext, "resolveFace">;

/** The numbers of the pieces where notches or posts have divided a face that was whole, as they still lie in one plane. */
export function piecesOfFace(faces: readonly FaceRecord[], ref: FaceRef): readonly number[] {
  const pieces = facesMeantBy(faces, ref.key);
  const first = faces[pieces[0] ?? -1];
  const isDivided =
    pieces.length > 1 &&
    first?.normal &&
    pieces.every((index) => {
      const piece = faces[index];
      return piece && piece.key !== ref.key && sameFaceIdentity(piece.id, first.id);
    });
  return isDivided ? pieces : [];
}

/** The numbers of the faces in the plane that the reference means: the face itself, or all its pieces. */
export function piecesInPlane(context: Services, state: EvaluationState, ref: FaceRef): readonly number[] {
  const pieces = piecesOfFace(requireBody(state, ref.bodyId).faces, ref);
  return pieces.length > 0 ? pieces : [requireFace(context, state, ref).index];
}

/** The numbers of the faces that the same step made in the plane of this one, itself among them. */
export function flushFaces(faces: readonly FaceRecord[], index: number): readonly number[] {
  const face = faces[index];
  if (!face) return [];
  const step = creatingFeatureOf(face.key);
  return faces.flatMap(({ key, id }, i) => (creatingFeatureOf(key) === step && sameFaceIdentity(id, face.id) ? i : []));
}

type PlaneServices = Services & Pick<KernelContext, "oc" | "topologyOf" | "noteMoved">;

/** As `faceInPlane`, with the numbers of all pieces of the face. */
export function faceWithPieces(
  context: PlaneServices,
  state: EvaluationState,
  recorded: FaceRef,
): { readonly face: FaceRecord; readonly pieces: readonly number[] } {
  const { clicked } = signatureOnBody(recorded.signature, requireBody(state, recorded.bodyId));
  const ref = clicked ? faceUnderPoints(context, state, recorded, () => [clicked]) : recorded;
  const { faces } = requireBody(state, ref.bodyId);
  const pieces = piecesInPlane(context, state, ref);
  const face = pieces
    .flatMap((index) => faces[index] ?? [])
    .reduce((largest, piece) => (piece.area > largest.area ? piece : largest));
  return { face, pieces };
}

/**
 * For steps that need no more than the plane of a face; of several pieces, the largest. If it was flush with another one
 * and they have parted, the one that was clicked.
 */
export const faceInPlane = (context: PlaneServices, state: EvaluationState, recorded: FaceRef): FaceRecord =>
  faceWithPieces(context, state, recorded).face;
