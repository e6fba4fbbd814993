/*
 * Defines the interactive tool that screws one threaded part onto another. Picks update the draft,
 * and the prompt, badges, arrow and guide line are derived anew from the draft and the current
 * evaluation. The target's crest is looked up each time, so these follow the model when it
 * changes. Dragging or typing changes the draft through a handle's apply, and a feature results
 * once both parts are picked.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { anyPerpendicular, vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { threadEntry, threadSpanOfCrest } from "#foundation/model/crests/thread-entry.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftBadge, DraftGuides, DraftHandle } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import { createScrewOnDraft, screwOnAcceptPick, screwOnFeature, type ScrewOnDraft } from "./draft.ts";
import { findThreadCrest } from "./find-crest.ts";

/**
 * Null when there is no target yet or its thread is no longer found; the callers below then show
 * less instead of failing.
 */
const targetCrest = ({ target }: ScrewOnDraft, evaluation: EvaluationResult) =>
  target && findThreadCrest(evaluation, target);

function promptOf({ face, target }: ScrewOnDraft): string {
  if (!face) return "Click the part to screw on: a nut or a screw with a modelled thread.";
  return target
    ? "Drag the arrow to screw it on or off, or type the advance. Click another part to change it."
    : "Click the threaded part it goes onto: a bolt or a tapped hole.";
}

function screwOnBadges(draft: ScrewOnDraft, evaluation: EvaluationResult): readonly DraftBadge<ScrewOnDraft>[] {
  const crest = targetCrest(draft, evaluation);
  // Tells whether the target can be entered from both ends, which decides if the entry badge is
  // offered.
  const span = crest && threadSpanOfCrest(crest);
  const orientation: DraftBadge<ScrewOnDraft> = choiceBadge({
    ariaLabel: "Part orientation",
    value: draft.flip ? "flipped" : "normal",
    labels: { normal: "As it lies", flipped: "Turned over" },
    // The draft holds plain booleans; a false one is left out later, when screwOnFeature makes the
    // step.
    choose: (value) => ({ flip: value === "flipped" }),
  });
  const entry: DraftBadge<ScrewOnDraft> = choiceBadge({
    ariaLabel: "Thread entry",
    value: draft.otherEnd ? "other" : "default",
    labels: { default: "This end", other: "Other end" },
    choose: (value) => ({ otherEnd: value === "other" }),
  });
  // A chosen other end stays on offer, or it could not be taken back on a bolt with a head.
  return (span?.loFree && span.hiFree) || draft.otherEnd ? [orientation, entry] : [orientation];
}

function screwOnHandles(draft: ScrewOnDraft, evaluation: EvaluationResult): readonly DraftHandle<ScrewOnDraft>[] {
  const crest = targetCrest(draft, evaluation);
  if (!crest) return [];
  // The chosen end sets both where the arrow starts and which way it points, so the same advance
  // counts from the opposite side when otherEnd is on.
  const { entry, into, length } = threadEntry(crest, draft.otherEnd);
  // Moves the arrow sideways, clear of the parts: a crest radius of 3 puts it 10.6 from the axis.
  // Being perpendicular to the axis, this does not alter the advance it shows.
  const aside = vecScale(anyPerpendicular(into), 2.2 * crest.radius + 4);
  return [
    {
      kind: "linear",
      id: "advance",
      label: "Advance",
      unit: "mm",
      value: draft.advance,
      base: vecAdd(vecAdd(entry, aside), vecScale(into, draft.advance)),
      dir: into,
      length: 8,
      // Limited by the target's thread length, so a typed 99 on a thread of 10 gives 10 and a
      // negative value gives 0. The length is the one at the time the handle was made.
      apply: (former, value) => withFields(former, { advance: roundTo(clamp(value, 0, length), 2) }),
    },
  ];
}

function screwOnGuides(draft: ScrewOnDraft, evaluation: EvaluationResult): DraftGuides {
  const crest = targetCrest(draft, evaluation);
  if (!crest) return { lines: [], planes: [] };
  const { entry, into, length } = threadEntry(crest);
  // Lets the guide line run past the thread on both sides: a length of 10 gives 8 beyond each end,
  // 26 in total.
  const beyond = 0.3 * length + 5;
  return {
    lines: [[vecAdd(entry, vecScale(into, -beyond)), vecAdd(entry, vecScale(into, length + beyond))]],
    planes: [],
  };
}

export const screwOnDraftTool = defineDraftTool<ScrewOnDraft>({
  module: "maker",
  kinds: ["screwOn"],
  // Succeeds even if the selection holds no thread; the prompt then asks for the parts one after
  // the other.
  createDraft: (_kind, source) => ({ ok: true, draft: createScrewOnDraft(source) }),
  acceptPick: screwOnAcceptPick,
  // Stays null until both parts are picked, so an unfinished draft yields no step.
  toFeature: ({ face, target, ...others }, identity) =>
    face && target && screwOnFeature({ ...others, face, target }, identity),
  meta: (draft) => ({ label: "Screw On", shortcut: "", prompt: promptOf(draft) }),
  badges: screwOnBadges,
  handles: screwOnHandles,
  guides: screwOnGuides,
  // Names the moving part alone, since the target stays as it is.
  modifiedBodyIds: ({ face }) => (face ? [face.bodyId] : []),
});
