/*
 * Keeps the draft of a move from point to point and turns it into a step. The draft passes through
 * three stages: what to move, the start point and the end point; `goToStep` guards the way between
 * them, and `acceptTranslatePick` reads a click by the stage that is open. `withHold` adds a hold
 * worked out from the finished move, and `translateFeature` gives null until something to move and
 * both points are there.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { roundPoint } from "#foundation/basics/math/round3.ts";
import { vecMean, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { toggleId } from "#foundation/basics/values/toggle-item.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { composePlacements, shiftSteps } from "#foundation/geometry/placement.ts";
import { heldBy } from "#foundation/model/assembly/held-by.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { TranslateFeature } from "#foundation/model/feature-kinds/modeling/translate.ts";
import type { HoldsParts } from "#foundation/model/references/part-hold.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";
import { pointOnBody } from "#store/tools/point-on-body.ts";
import { selectedBodyIds } from "#store/tools/selected-references.ts";

export const TRANSLATE_STEP_LABELS = ["Bodies", "Start point", "End point"] as const;
/**
 * These are places in `TRANSLATE_STEP_LABELS` and must keep its order; `goToStep` also compares
 * them by size.
 */
export const [OBJECTS_STEP, START_STEP, END_STEP] = [0, 1, 2];

export interface TranslateDraft extends FeatureDraft, HoldsParts {
  readonly kind: "translate";
  readonly bodyIds: readonly string[];
  readonly sketchIds: readonly string[];
  /**
   * Null until the point is picked; the checks below go by that, so a point at the origin still
   * counts as picked.
   */
  readonly from: Vec3 | null;
  readonly to: Vec3 | null;
  readonly copy: boolean;
  readonly step: number;
  /** What lies at the point that was picked last. */
  readonly snapped?: string;
}

const movesSomething = ({ bodyIds, sketchIds }: TranslateDraft): boolean => bodyIds.length + sketchIds.length > 0;

export function createTranslateDraft({ selection }: DraftSource): TranslateDraft {
  const sketchIds = selection.flatMap((item) =>
    item.kind === "sketchProfile" || item.kind === "sketchCurve" ? item.featureId : [],
  );
  const draft: TranslateDraft = {
    kind: "translate",
    bodyIds: selectedBodyIds(selection),
    sketchIds: [...new Set(sketchIds)],
    from: null,
    to: null,
    copy: false,
    step: OBJECTS_STEP,
  };
  // With something selected the draft opens at the start point. With nothing to move, `goToStep`
  // refuses and it stays at the first stage.
  return goToStep(draft, START_STEP);
}

/** A step opens only when those before it are done. */
export function goToStep(draft: TranslateDraft, wanted: number): TranslateDraft {
  // A wanted step out of range goes to the nearest end, so 5 becomes 2, the end point.
  const step = clamp(wanted, OBJECTS_STEP, END_STEP);
  // Each later stage needs something to move, and the last one a start point too. Going back to
  // the first stage is open at any time.
  const isTooEarly = (step > OBJECTS_STEP && !movesSomething(draft)) || (step === END_STEP && !draft.from);
  return isTooEarly ? draft : withFields(draft, { step });
}

export function acceptTranslatePick(
  draft: TranslateDraft,
  pick: DraftPick,
  evaluation: EvaluationResult,
): TranslateDraft {
  // In the first stage a click puts a sketch or body on the list or takes it off. The lists may
  // become empty here, and `goToStep` then holds the later stages shut.
  if (draft.step === OBJECTS_STEP) {
    if (pick.kind === "sketchProfile" || pick.kind === "sketchLine") {
      return { ...draft, sketchIds: toggleId(draft.sketchIds, pick.featureId) };
    }
    return "bodyId" in pick ? { ...draft, bodyIds: toggleId(draft.bodyIds, pick.bodyId) } : draft;
  }
  const found = pickedPoint(evaluation, pick);
  if (!found) return draft;
  const point = roundPoint(found.point, 6);
  // A click in the start stage sets `from` and moves on. The end stage stays open after its click,
  // so a further click replaces `to` and leaves the start alone.
  const end = draft.step === START_STEP ? { from: point } : { to: point };
  return withFields(draft, { ...end, step: END_STEP, snapped: found.snap });
}

function pickedPoint(
  evaluation: EvaluationResult,
  pick: DraftPick,
): { readonly point: Vec3; readonly snap: string } | null {
  if (pick.kind === "face" || pick.kind === "edge") return pointOnBody(evaluation, pick);
  if (pick.kind !== "sketchProfile") return null;
  const profiles = findSketch(evaluation, pick.featureId)?.profiles ?? [];
  // An unknown region key falls back to the sketch's first profile, and a sketch without profiles
  // gives no point. The point is the mean of the outline's points: (0, 0), (4, 0), (4, 2) and (0,
  // 2) give (2, 1).
  const outline = (profiles.find(({ key }) => key === pick.regionKey) ?? profiles[0])?.outline ?? [];
  return outline.length > 0 ? { point: vecMean(outline), snap: "profile centre" } : null;
}

/** With the hole that the bodies are moved into. */
export function withHold({ heldBy: _former, ...draft }: TranslateDraft, source: DraftSource): TranslateDraft {
  const { bodyIds, sketchIds, from, to, copy } = draft;
  // The former hold was already taken off in the parameters, so a draft that now copies, moves a
  // sketch or lacks a point goes on without one instead of keeping an outdated hold.
  if (!from || !to || copy || sketchIds.length > 0) return draft;
  return { ...draft, ...heldBy(bodyIds, composePlacements(shiftSteps(vecSub(to, from))), source) };
}

export function translateFeature(draft: TranslateDraft, { id, name }: StepIdentity): TranslateFeature | null {
  const { kind, bodyIds, sketchIds, from, to, copy, heldBy: hold } = draft;
  if (!movesSomething(draft) || !from || !to) return null;
  // Without sketches this is false, and spreading false adds nothing, so the step has no
  // `sketchIds` field rather than an empty list. The hold below is left out in the same way.
  const sketches = sketchIds.length > 0 && { sketchIds };
  return { id, name, suppressed: false, kind, bodyIds, ...sketches, from, to, copy, ...(hold && { heldBy: hold }) };
}
