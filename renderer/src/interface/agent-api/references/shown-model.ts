import { bodyMotion, liesAsBefore } from "#foundation/model/evaluation/body-motion.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import { renumberedEdge, renumberedFace } from "#foundation/model/evaluation/renumbered.ts";

/** By the model of the whole History: what clients read instead while the user has rolled that back. */
const shownModels = new WeakMap<EvaluationResult, EvaluationResult>();

export const rememberShownModel = (whole: EvaluationResult, shown: EvaluationResult): void =>
  void shownModels.set(whole, shown);

/** What the face or edge is called in the model that a change builds on. Later steps may have numbered it anew. */
export function presentKey(evaluation: EvaluationResult, bodyId: string, key: string): string {
  const shown = shownModels.get(evaluation);
  const [before, after] = [shown && findBody(shown, bodyId), findBody(evaluation, bodyId)];
  if (!before || !after || before === after) return key;
  const isEdge = key.includes("|");
  if (!(isEdge ? findEdge : findFace)(before, key, "exact")) return key;
  const body = { before, after, motion: liesAsBefore(before, after) ? null : bodyMotion(before, after) };
  return (isEdge ? renumberedEdge : renumberedFace)(body, key)?.key ?? key;
}
