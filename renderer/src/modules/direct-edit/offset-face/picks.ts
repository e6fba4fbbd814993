/*
 * Decides what a clicked face does to an offset draft: it becomes the opposite face in total mode,
 * or else joins or leaves the list.
 */
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import { pickedFaceRef } from "#store/tools/picked-references.ts";

import { toggleFaceRef } from "../face-list.ts";

import type { OffsetFaceDraft } from "./draft.ts";
import { modeScale, remeasured, switchOffsetMode } from "./modes.ts";

export function acceptOffsetFacePick(
  draft: OffsetFaceDraft,
  pick: DraftPick,
  evaluation: EvaluationResult,
): OffsetFaceDraft {
  const face = pickedFaceRef(pick, evaluation);
  if (!face) return draft;
  const measuredToIt = withFields(draft, { opposite: face });
  // The first face has no gap to itself, so clicking it falls through to the toggle.
  if (draft.mode === "total" && modeScale(measuredToIt, evaluation)) {
    // The offset stays and the total is retold: 12 over a gap of 10 becomes 17 over a gap of 15.
    return withFields(measuredToIt, { distance: remeasured(draft, measuredToIt, evaluation) ?? draft.distance });
  }
  const faces = toggleFaceRef(draft.faces, face);
  // Several faces have no radius or thickness in common.
  return withFields(faces.length > 1 ? switchOffsetMode(draft, "offset", evaluation) : draft, { faces });
}
