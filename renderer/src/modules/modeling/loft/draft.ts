/*
 * Starts a loft from the selection, holds it while it is edited, and turns it into the step. A
 * connector is held in two forms, the turns that the user sets and the points computed from them,
 * and the step takes only the points. The two forms therefore change together, through
 * connectorFields or NO_CONNECTOR.
 */
import { nonEmpty, withFields, type FieldChanges } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { LoftFeature } from "#foundation/model/feature-kinds/modeling/loft.ts";
import type { PathRef } from "#foundation/model/feature-kinds/path-ref.ts";
import { operationFields, type OperationDraft } from "#store/tools/draft-operation.ts";
import type { DraftCreation, DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";
import { profilesFromSelection, selectedOfKind } from "#store/tools/selected-references.ts";

import { autoOperation } from "../operation/auto-operation.ts";
import { modelInSight } from "../operation/model-in-sight.ts";

import { loftConnectorPoints } from "./connectors.ts";
import { toggleGuideCurve } from "./guides.ts";

export interface LoftDraft
  extends
    OperationDraft,
    Pick<LoftFeature, "profiles" | "ruled" | "guides" | "periodic" | "start" | "end" | "connectors"> {
  readonly kind: "loft";
  /** In degrees, for each profile after the first; the one connector is made from them. */
  readonly connectorTurns?: readonly number[];
}

export function createLoftDraft(source: DraftSource): DraftCreation<LoftDraft> {
  const { evaluation } = source;
  const profiles = profilesFromSelection(source);
  if (profiles.length < 2) return { ok: false, reason: "Select two or more profiles on different planes, in order." };
  // The selected curves go one by one through the same toggle as clicks, so those that touch end
  // to end gather in one guide.
  const guides = selectedOfKind(source, "sketchCurve").reduce<readonly PathRef[]>(
    (held, curve) => toggleGuideCurve(held, curve, evaluation),
    [],
  );
  const draft: LoftDraft = {
    kind: "loft",
    profiles,
    ruled: false,
    ...autoOperation(modelInSight(source), profiles),
  };
  return { ok: true, draft: withFields(draft, { guides: nonEmpty(guides) }) };
}

export const NO_CONNECTOR: FieldChanges<LoftDraft> = { connectors: undefined, connectorTurns: undefined };

/** The fields of a connector with these turns, or without any; none where its points can't be found. */
export function connectorFields(
  { profiles }: LoftDraft,
  evaluation: EvaluationResult,
  connectorTurns: readonly number[] = profiles.slice(1).map(() => 0),
): FieldChanges<LoftDraft> | null {
  // Without given turns each later profile gets zero: three profiles give [0, 0].
  const points = loftConnectorPoints(evaluation, profiles, connectorTurns);
  // A null from the points is passed on, so that the caller decides whether to keep the old
  // connector or drop it.
  return points && { connectors: [points], connectorTurns };
}

export function loftStep(draft: LoftDraft, identity: StepIdentity): LoftFeature | null {
  const { kind, profiles, ruled, guides, periodic, start, end, connectors } = draft;
  // Clicking can take a draft down to one profile, which is no loft yet.
  if (profiles.length < 2) return null;
  const step: LoftFeature = { ...identity, suppressed: false, kind, profiles, ruled, ...operationFields(draft) };
  // A closed loop has no ends, so the step leaves the conditions out; the draft still holds them
  // for when it is opened again.
  const ends = periodic ? { periodic: profiles.length >= 3 || undefined } : { start, end };
  return withFields(step, { guides, ...ends, connectors });
}
