/*
 * Holds the state of an align operation while it is edited, and turns it into the stored step.
 * Picks become references through pickedAlignReference, pairProblem decides whether two of them
 * fit together, and withMovingBodies derives the moving bodies from the accepted pair. That last
 * call has to follow a change of `from` or `to`, or `bodyId` would still name the body of the old
 * reference.
 */
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { nonEmpty, withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findCurve } from "#foundation/model/evaluation/find-topology.ts";
import type { AlignFeature } from "#foundation/model/feature-kinds/modeling/align.ts";
import {
  alignCompatibility,
  commonShapeKind,
  faceShapeKind,
  referenceOwner,
  type AlignReference,
} from "#foundation/model/references/align-reference.ts";
import { pickToReference, type DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftCreation, DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";
import { pickAxisReference, pickedFaceRef, pickPlaneReference } from "#store/tools/picked-references.ts";
import { selectedWholeBodyIds } from "#store/tools/selected-references.ts";
import type { TwoStepDraft } from "#store/tools/two-steps.ts";

interface Ends {
  readonly from: AlignReference;
  readonly to: AlignReference;
}

export interface AlignDraft
  extends
    TwoStepDraft,
    Ends,
    Pick<AlignFeature, "bodyId" | "bodyIds" | "flip" | "center" | "offset" | "turn" | "shift"> {
  readonly kind: "align";
}

export function createAlignDraft(source: DraftSource): DraftCreation<AlignDraft> {
  // Whole bodies don't count towards the pair; they return below as bodies that move along. Of the
  // other items the first one moves and the second is the target, so the order of selection
  // matters.
  const items = source.selection.filter(({ kind }) => kind !== "body");
  const [from, to] = items.slice(0, 2).map((item) => {
    const pick = pickToReference(item);
    return pick && pickedAlignReference(pick, source.evaluation);
  });
  if (!from || !to || items.length > 2) {
    const reason = "Select a face, edge or sketch profile to move, then a face, edge, sketch or datum to align it to.";
    return { ok: false, reason };
  }
  const reason = pairProblem({ from, to });
  if (reason !== undefined) return { ok: false, reason };
  // Both references are known here, so the draft opens at step 1, where the next pick replaces the
  // target. `bodyId` is filled in by withMovingBodies.
  const draft: AlignDraft = { kind: "align", bodyId: "", from, to, flip: false, center: true, offset: 0, step: 1 };
  return { ok: true, draft: withMovingBodies(draft, selectedWholeBodyIds(source)) };
}

export function pairProblem({ from, to }: Ends): string | undefined {
  // A `from` without an owner belongs to no body or sketch, so there is nothing to move. `to` may
  // lack one. Undefined as the final result means that the pair can be aligned.
  const owner = referenceOwner(from);
  if (!owner) return "Select the moving face, edge or profile first.";
  if (sameContent(owner, referenceOwner(to))) return "The two references must be on different bodies or sketches.";
  return alignCompatibility(from, to);
}

/** Null for what has no plane, axis or centre. */
export function pickedAlignReference(pick: DraftPick, evaluation: EvaluationResult): AlignReference | null {
  if (pick.kind === "sketchProfile") {
    const { featureId, regionKey } = pick;
    return { kind: "sketch", featureId, ...(regionKey !== undefined && { regionKey }) };
  }
  // A curved or unknown sketch entity gives no axis, so it is turned away before the lookups
  // below.
  if (pick.kind === "sketchLine" && findCurve(evaluation, pick.featureId, pick.entityId)?.kind !== "line") return null;
  const face = pickedFaceRef(pick, evaluation);
  // A picked face settles the matter: without a shape kind the result is null, and the axis and
  // plane lookups aren't tried.
  if (face) return faceShapeKind(face.signature) ? { kind: "face", face } : null;
  const axis = pickAxisReference(pick, evaluation);
  if (axis) return { kind: "axis", axis };
  const plane = pickPlaneReference(pick, evaluation);
  return plane && { kind: "plane", plane };
}

/** Empty for what isn't on a body. */
export function ownerBodyId(reference: AlignReference): string {
  const owner = referenceOwner(reference);
  return owner?.kind === "body" ? owner.id : "";
}

/** The body of `from` moves, and the others along with it; that of `to` never does. */
export function withMovingBodies(draft: AlignDraft, others: readonly string[] = draft.bodyIds ?? []): AlignDraft {
  const [bodyId, targetId] = [ownerBodyId(draft.from), ownerBodyId(draft.to)];
  // With `from` on A, `to` on B and others [A, B, C], `bodyIds` keeps just C: A would be listed
  // twice, and B has to stay in place.
  return withFields(draft, { bodyId, bodyIds: nonEmpty(others.filter((id) => id !== bodyId && id !== targetId)) });
}

/**
 * `bodyId` is empty when no body owns `from`, as with a sketch, and an empty id must not reach
 * code that looks bodies up.
 */
export const movingBodyIds = ({ bodyId, bodyIds = [] }: AlignDraft): readonly string[] =>
  bodyId === "" ? bodyIds : [bodyId, ...bodyIds];

export function alignStep(draft: AlignDraft, identity: StepIdentity): AlignFeature {
  // `step` is editing state and isn't stored. The references go under one pair of names, not both,
  // since `from` and `to` would win over `face` and `target`.
  const { step: _step, from, to, ...fields } = draft;
  const isFacePair = from.kind === "face" && to.kind === "face" && commonShapeKind(from, to) === "plane";
  return {
    ...identity,
    suppressed: false,
    ...fields,
    ...(isFacePair ? { face: from.face, target: to.face } : { from, to }),
  };
}
