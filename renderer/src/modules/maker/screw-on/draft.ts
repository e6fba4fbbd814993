/*
 * Builds the draft of a screw-on step from picks, and turns a finished draft into the feature.
 * Picks run one by one through screwOnAcceptPick, both for the initial selection and for later
 * clicks. The first threaded pick becomes the part that moves; a pick on another body then becomes
 * the target. Each step returns a new draft, or the same one if the pick is of no use.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { crestFaceRef, type ThreadCrest } from "#foundation/model/crests/cylinder-crest.ts";
import { threadSpanOfCrest } from "#foundation/model/crests/thread-entry.ts";
import { measureThreadLead } from "#foundation/model/crests/thread-lead.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ScrewOnFeature } from "#foundation/model/feature-kinds/maker/threads.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import { pickToReference, type DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";

import { findThreadCrest } from "./find-crest.ts";

export interface ScrewOnDraft extends FeatureDraft {
  readonly kind: "screwOn";
  /** The crest of the part that moves. */
  readonly face: FaceRef | null;
  readonly target: FaceRef | null;
  /**
   * In millimetres. It starts from the moving part's usable thread and may be lowered when a
   * target is picked.
   */
  readonly advance: number;
  readonly flip: boolean;
  readonly otherEnd: boolean;
}

const NOTHING_PICKED: ScrewOnDraft = {
  kind: "screwOn",
  face: null,
  target: null,
  advance: 5,
  flip: false,
  otherEnd: false,
};

/** The part's whole thread, as far as the one that it goes onto reaches. */
export const defaultScrewOnAdvance = (...threads: readonly ThreadCrest[]): number =>
  roundTo(Math.min(...threads.map(usableLength)), 2);

/** The advance counts from tooth to tooth, and each thread begins up to a turn before its first whole one. */
function usableLength(crest: ThreadCrest): number {
  const { lo, hi, loFree, hiFree } = threadSpanOfCrest(crest);
  // An end that is not free costs two leads; a lead that cannot be measured counts as 0. With a
  // lead of 1, a span of 6 gives 6 when both ends are free and otherwise 4. A span of 1.5 would go
  // below zero, hence the floor at 0.
  const reserve = loFree && hiFree ? 0 : 2 * (measureThreadLead(crest)?.lead ?? 0);
  return Math.max(0, hi - lo - reserve);
}

/**
 * Selection order matters: the first item with a usable thread is the one that moves.
 */
export const createScrewOnDraft = ({ selection, evaluation }: DraftSource): ScrewOnDraft =>
  selection
    .flatMap((item) => pickToReference(item) ?? [])
    .reduce((draft, pick) => screwOnAcceptPick(draft, pick, evaluation), NOTHING_PICKED);

/**
 * Returns the very same object when a pick is refused, so callers can tell by identity that
 * nothing changed.
 */
export function screwOnAcceptPick(draft: ScrewOnDraft, pick: DraftPick, evaluation: EvaluationResult): ScrewOnDraft {
  if (pick.kind !== "body" && pick.kind !== "face" && pick.kind !== "edge") return draft;
  // A face carries its key, which narrows the search to that face; a body or an edge leaves the
  // whole body to be searched.
  const picked = { bodyId: pick.bodyId, ...(pick.kind === "face" && { key: pick.faceKey }) };
  if (!draft.face) {
    const part = findThreadCrest(evaluation, picked);
    return part ? { ...draft, face: crestFaceRef(part), advance: defaultScrewOnAdvance(part) } : draft;
  }
  // On its own body the moving part keeps its kind of thread. On another body the opposite kind is
  // wanted, so a nut looks for an external thread. If the moving crest is no longer found, either
  // kind will do.
  const internal = findThreadCrest(evaluation, draft.face)?.internal;
  const isOnPart = pick.bodyId === draft.face.bodyId;
  const crest = findThreadCrest(evaluation, picked, isOnPart || internal === undefined ? internal : !internal);
  if (!crest) return draft;
  if (isOnPart) return { ...draft, face: crestFaceRef(crest) };
  // The advance is lowered but not raised: from 5.2, a target with 3 usable gives 3, and a longer
  // target picked next leaves it at 3.
  return { ...draft, target: crestFaceRef(crest), advance: Math.min(draft.advance, defaultScrewOnAdvance(crest)) };
}

/**
 * A flag that is false is left out of the step instead of being stored.
 */
export const screwOnFeature = (
  { face, target, advance, flip, otherEnd }: Pick<ScrewOnFeature, "face" | "target" | "advance" | "flip" | "otherEnd">,
  identity: StepIdentity,
): ScrewOnFeature => ({
  ...identity,
  suppressed: false,
  kind: "screwOn",
  face,
  target,
  advance,
  ...(flip && { flip }),
  ...(otherEnd && { otherEnd }),
});
