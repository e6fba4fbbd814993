import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { bodyMotion, liesAsBefore } from "#foundation/model/evaluation/body-motion.ts";
import { bodyPlacement, motionBetween } from "#foundation/model/evaluation/body-placement.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import { renumberedEdge, renumberedFace } from "#foundation/model/evaluation/renumbered.ts";

interface PresentModel {
  readonly evaluation: EvaluationResult;
  readonly features: readonly FeatureRecord[];
}

/** By the model of the whole History: what clients read instead while the user has rolled that back. */
const shownModels = new WeakMap<EvaluationResult, EvaluationResult>();

export const rememberShownModel = (whole: EvaluationResult, shown: EvaluationResult): void =>
  void shownModels.set(whole, shown);

/** Where a point beside a body lies in the model that a change builds on. Later steps may have moved the body. */
export function presentPoint({ evaluation, features }: PresentModel, bodyId: string, point: Vec3): Vec3 {
  const shown = shownModels.get(evaluation);
  const [before, after] = [shown ?? evaluation, evaluation].map((model) => bodyPlacement(bodyId, features, model));
  return !before || !after || sameContent(before, after) ? point : motionBetween(before, after).carry(point);
}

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
