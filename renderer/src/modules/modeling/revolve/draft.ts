/*
 * Holds the state of a revolve while it is being edited, and converts it at both ends: a selection
 * becomes a draft, and a draft becomes a step. A profile is needed to begin, but the axis may
 * still be missing; until it is there the draft yields no step.
 */
import type { Helix, RevolveFeature } from "#foundation/model/feature-kinds/modeling/revolve.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import type { AxisRef } from "#foundation/model/references/axis-refs.ts";
import { operationFields, type OperationDraft } from "#store/tools/draft-operation.ts";
import type { DraftCreation, DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";
import { profileFromSelection, selectedAxis } from "#store/tools/selected-references.ts";

import { autoOperation } from "../operation/auto-operation.ts";
import { modelInSight } from "../operation/model-in-sight.ts";

import { inferRevolveAxis } from "./infer-axis.ts";

export interface RevolveDraft extends OperationDraft {
  readonly kind: "revolve";
  readonly profile: ExtrudeProfile;
  /** Null until one is picked, where none suggests itself. */
  readonly axis: AxisRef | null;
  readonly angle: number;
  readonly helix?: Helix;
}

export function createRevolveDraft(source: DraftSource): DraftCreation<RevolveDraft> {
  const profile = profileFromSelection(source);
  if (!profile) {
    return { ok: false, reason: "Select one sketch profile or planar face (and optionally an axis edge)." };
  }
  const { evaluation } = source;
  // A selected axis goes before an inferred one. Both may be missing, and the draft is created all
  // the same.
  const axis = selectedAxis(source) ?? inferRevolveAxis(evaluation, profile);
  // The operation is proposed from the model in sight and the profile, then spread into the draft.
  const operation = autoOperation(modelInSight(source), [profile]);
  return { ok: true, draft: { kind: "revolve", profile, axis, angle: 360, ...operation } };
}

export function revolveStep(draft: RevolveDraft, identity: StepIdentity): RevolveFeature | null {
  const { kind, profile, axis, angle, helix } = draft;
  if (!axis) return null;
  return {
    ...identity,
    suppressed: false,
    kind,
    profile,
    axis,
    angle,
    ...(helix && { helix }),
    ...operationFields(draft),
  };
}
