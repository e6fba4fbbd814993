/*
 * Supplies the offset tool's prompt and badges. The mode badge offers what availableOffsetModes
 * finds for the current faces and converts the distance through switchOffsetMode, while the
 * clearance badge sets a negative distance directly and appears only for a plain offset.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import { CLEARANCE_STEPS } from "#store/tools/clearance-steps.ts";
import type { DraftBadge } from "#store/tools/draft-tool.ts";

import { OFFSET_MODE_LABELS, type OffsetFaceDraft } from "./draft.ts";
import { availableOffsetModes, switchOffsetMode } from "./modes.ts";

type Badge = DraftBadge<OffsetFaceDraft>;

export function offsetFacePrompt({ mode, faces }: OffsetFaceDraft): string {
  if (mode === "total") {
    return "Drag the arrow or type the distance to the opposite face; click a parallel face to measure to it instead.";
  }
  // Total has returned above, so the word filled in here is radius or diameter.
  return mode
    ? `Drag the arrow or type the ${mode} of the face; it is kept when earlier steps change.`
    : `Drag the arrow or type a distance (negative removes material). ${countText(faces.length, "face")}.`;
}

export function offsetFaceBadges(draft: OffsetFaceDraft, evaluation: EvaluationResult): readonly Badge[] {
  const modes = availableOffsetModes(draft, evaluation);
  const modeBadge: Badge = {
    ariaLabel: "Offset mode",
    label: "Mode",
    value: draft.mode ?? "offset",
    options: modes.map((value) => ({ value, label: OFFSET_MODE_LABELS[value] })),
    apply(changed, value, shown) {
      // An unknown value or the mode already in use finds nothing, and the draft comes back
      // untouched.
      const chosen = modes.find((mode) => mode === value && mode !== (changed.mode ?? "offset"));
      return chosen ? switchOffsetMode(changed, chosen, shown) : changed;
    },
  };
  // A single mode is no choice, so its badge is left out; that is the case for a plain offset of
  // several faces.
  return [...(modes.length > 1 ? [modeBadge] : []), ...(draft.mode ? [] : [clearanceBadge(draft)])];
}

/**
 * Steps are positive but stand for negative distances: a step of 0.2 would match -0.2. The
 * tolerance absorbs floating-point error.
 */
const clearanceBadge = ({ distance }: OffsetFaceDraft): Badge =>
  choiceBadge<OffsetFaceDraft, string>({
    ariaLabel: "Clearance",
    label: "Clearance (mm)",
    presentation: "segmented",
    value: String(CLEARANCE_STEPS.find((step) => Math.abs(distance + step) < 1e-9) ?? ""),
    labels: Object.fromEntries(CLEARANCE_STEPS.map((step) => [step, `−${step}`])),
    choose: (step) => ({ distance: -Number(step) }),
  });
