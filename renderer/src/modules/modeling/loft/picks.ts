/*
 * Turns a click into a changed loft draft, or returns the same draft when the click means nothing
 * to it. Guides are tried before profiles: a sketch curve or an edge returns early, and only the
 * other picks can add or remove a profile.
 */
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { toggleKeepingOne } from "#foundation/basics/values/toggle-item.ts";
import { nonEmpty, withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import { isSameRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import { pickedEdgeRef, pickedProfile } from "#store/tools/picked-references.ts";

import { connectorFields, NO_CONNECTOR, type LoftDraft } from "./draft.ts";
import { toggleGuideCurve, toggleGuideEdge } from "./guides.ts";

export function acceptLoftPick(draft: LoftDraft, pick: DraftPick, evaluation: EvaluationResult): LoftDraft {
  const { guides = [] } = draft;
  if (pick.kind === "sketchLine")
    return withFields(draft, { guides: nonEmpty(toggleGuideCurve(guides, pick, evaluation)) });
  const edge = pickedEdgeRef(pick, evaluation);
  if (edge) return withFields(draft, { guides: nonEmpty(toggleGuideEdge(guides, edge, evaluation)) });
  const profile = pickedProfile(pick, evaluation);
  const profiles = profile ? toggleKeepingOne(draft.profiles, profile, isSameProfile) : draft.profiles;
  // This compares the list itself, not its content: a click without a profile leaves the same
  // list, and the connector with its turns is then left alone.
  if (profiles === draft.profiles) return draft;
  // Fewer than three profiles can't close, and the option that would open them again is gone.
  const periodic = profiles.length >= 3 ? draft.periodic : undefined;
  // The new profiles have to be in place before the connector is made again from them. Its turns
  // go back to zero, since they belong to positions in the old list.
  const changed = withFields(draft, { profiles, periodic });
  // A connector has a point on every profile.
  return draft.connectors ? withFields(changed, connectorFields(changed, evaluation) ?? NO_CONNECTOR) : changed;
}

const isSameProfile = (a: ExtrudeProfile, b: ExtrudeProfile): boolean =>
  a.kind === "face" && b.kind === "face" ? isSameRef(a.face, b.face) : sameContent(a, b);
