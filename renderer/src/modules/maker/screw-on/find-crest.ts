import {
  areCoaxial,
  bestThreadCrest,
  cylinderCrests,
  isThreadedCylinder,
  type ThreadCrest,
} from "#foundation/model/crests/cylinder-crest.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";

/** The crest of a body's thread, or of the one that a face belongs to; of either kind unless one is asked for. */
export function findThreadCrest(
  evaluation: EvaluationResult,
  { bodyId, key }: { readonly bodyId: string; readonly key?: string },
  internal?: boolean,
): ThreadCrest | null {
  const body = findBody(evaluation, bodyId);
  if (!body) return null;
  const face = key === undefined ? undefined : findFace(body, key);
  const picked =
    face &&
    cylinderCrests(body).find((crest) => crest.face === face && crest.internal === (internal ?? crest.internal));
  if (picked && isThreadedCylinder(picked)) return picked;
  const best = bestThreadCrest(body, internal);
  // The head of a screw stands for its thread; any other plain cylinder is left for the kernel to refuse.
  return picked && !(best && areCoaxial(best, picked)) ? picked : best;
}
