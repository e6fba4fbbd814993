/*
 * Gives a body the shape and faces of a second body and takes that second one out of the model.
 * The faces are first renamed through the step's key map, so that references to the old faces
 * still find one, then numbered afresh and handed to the first body.
 */
import type { ReplaceBodyFeature } from "#foundation/model/feature-kinds/recognition/replace-body.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { replaceShape } from "#kernel/model/replace-shape.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

export function evaluateReplaceBody(
  { bodyId, withBodyId, faceKeys = {} }: ReplaceBodyFeature,
  state: EvaluationState,
): void {
  const body = requireBody(state, bodyId);
  const rebuilt = state.bodies.get(withBodyId);
  if (!rebuilt) throw new FeatureError(`Missing reference: the rebuilt body "${withBodyId}"`);
  if (rebuilt === body) throw new FeatureError("A body cannot replace itself");

  const newKeys = new Map(Object.entries(faceKeys));
  const faces = rebuilt.faces.map((face) => renamed(face, newKeys));
  state.bodies.delete(withBodyId);
  state.order = state.order.filter((id) => id !== withBodyId);
  replaceShape(state, body, { shape: rebuilt.shape, faces: numberFaceNames(faces, faces) });
}

function renamed(face: FaceRecord, newKeys: ReadonlyMap<string, string>): FaceRecord {
  // An exact entry wins; failing that, new:top#2 takes the entry of new:top, and numbers are given
  // again later.
  const key = newKeys.get(face.key) ?? newKeys.get(stripDuplicateSuffix(face.key));
  if (key === undefined) return face;
  // The former key stays as the first alias, without duplicates and without the key now in use.
  return { ...face, key, aliases: [...new Set([face.key, ...face.aliases])].filter((alias) => alias !== key) };
}
