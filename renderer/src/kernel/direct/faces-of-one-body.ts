/*
 * Resolves a list of face references to faces of a single body, and fails when the list is empty,
 * spans several bodies or names a face twice.
 */
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, ResolvedFace } from "#kernel/model/kernel-context.ts";
import { requireBody } from "#kernel/references/require-body.ts";

export interface FacesOfBody {
  readonly body: BodyRecord;
  /** In the order of the references. */
  readonly resolved: readonly [ResolvedFace, ...ResolvedFace[]];
}

export function resolveFacesOfOneBody(
  { fail, resolveFace }: KernelContext,
  state: EvaluationState,
  [first, ...others]: readonly FaceRef[],
  whenEmpty = "Select at least one face",
): FacesOfBody {
  if (!first) return fail(whenEmpty);
  // Checked before anything is resolved, because the references are all looked up in the body of
  // the first.
  if (others.some(({ bodyId }) => bodyId !== first.bodyId)) fail("All faces must belong to one body");
  const body = requireBody(state, first.bodyId);
  const resolve = (ref: FaceRef) => resolveFace(body, ref, (message) => state.warn(message));
  const resolved = [resolve(first), ...others.map(resolve)] as const;
  // Compared by position after resolving, since two different references can lead to the same
  // face.
  if (new Set(resolved.map(({ index }) => index)).size < resolved.length) fail("A face is listed twice");
  return { body, resolved };
}
