/*
 * Writes the History card's explanation of a replace-body step, naming the body and the step that
 * rebuilt it.
 */
import { nameById } from "#foundation/basics/values/by-id-or-name.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ReplaceBodyFeature } from "#foundation/model/feature-kinds/recognition/replace-body.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";
import type { DocumentState } from "#store/document/document-state.ts";

export function replaceBodyRows(
  { bodyId, withBodyId, faceKeys = {} }: ReplaceBodyFeature,
  { evaluation, features }: DocumentState,
): readonly StepRow[] {
  // Without an evaluation, or when the body isn't in it, the id stands in for the name.
  const bodyName = (evaluation && findBody(evaluation, bodyId)?.name) ?? bodyId;
  // A body id is read as `body:` plus the id of its step, so `body:part` looks up the step `part`.
  const stepId = withBodyId.replace(/^body:/u, "");
  const stepName = nameById(features, stepId);
  const count = Object.keys(faceKeys).length;
  const references = count > 0 ? `${count} face references` : "references";
  return [
    {
      note: `${bodyName} takes the geometry rebuilt by “${stepName}” and the steps above it; its name, colour and ${references} stay. Suppress this step to see the imported geometry again.`,
    },
  ];
}
