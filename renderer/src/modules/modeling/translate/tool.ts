/*
 * Defines the translate tool, which moves or copies bodies and sketches from a start point to an
 * end point. Picks and step changes go to the functions of the draft module, while the prompt, the
 * badge, the number chips and the guides are worked out from the draft alone. A chip edits the end
 * point, so clicked and typed moves end up in the same two points.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { vecAdd, withComponent } from "#foundation/basics/math/vec3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import { crosshairLines } from "#store/tools/crosshair-lines.ts";
import type { DraftGuides, DraftHandle } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import {
  acceptTranslatePick,
  createTranslateDraft,
  goToStep,
  OBJECTS_STEP,
  START_STEP,
  TRANSLATE_STEP_LABELS,
  translateFeature,
  withHold,
  type TranslateDraft,
} from "./draft.ts";

/**
 * The step is tested before the points, so an earlier step shows its own instruction even while an
 * end point is set.
 */
function prompt({ step, bodyIds, sketchIds, to, snapped = "point" }: TranslateDraft): string {
  if (step === OBJECTS_STEP) {
    const sketches = sketchIds.length > 0 ? `, ${countText(sketchIds.length, "sketch", "sketches")}` : "";
    return `Click the bodies or sketches to move (${countText(bodyIds.length, "body", "bodies")}${sketches}), then Next.`;
  }
  if (step === START_STEP) return "Click the start point: a vertex, an edge midpoint or centre, or a point on a face.";
  return to
    ? `Moved to a ${snapped}. Type a value, click another end point, or Done.`
    : `Start: ${snapped}. Click the end point.`;
}

/** Stacked above the end point, X at the top. */
function handles({ from, to }: TranslateDraft): readonly DraftHandle<TranslateDraft>[] {
  if (!from || !to) return [];
  // With 4 + 5 * (2 - axis), the chips of X, Y and Z stand 14, 9 and 4 above the end point.
  return ([0, 1, 2] as const).map((axis) => ({
    kind: "chip",
    id: `d${axis}`,
    label: `Move ${"XYZ".charAt(axis)}`,
    prefix: `Δ${"XYZ".charAt(axis)}`,
    unit: "mm",
    value: roundTo(to[axis] - from[axis], 6),
    at: vecAdd(to, [0, 0, 4 + 5 * (2 - axis)]),
    // The typed value counts from the start point, not from the present end: with X starting at 5,
    // typing 10 puts the end at X 15 and leaves Y and Z as they are. The end point captured with
    // the chip is used only if the draft has none.
    apply: (draft, value) =>
      withFields(draft, { to: withComponent(draft.to ?? to, axis, roundTo(from[axis] + value, 6)) }),
  }));
}

const guides = ({ from, to }: TranslateDraft): DraftGuides => ({
  lines: [
    ...[from, to].flatMap((point) => (point ? crosshairLines(point, 1.5) : [])),
    ...(from && to ? [[from, to] as const] : []),
  ],
  planes: [],
});

export const translateTool = defineDraftTool<TranslateDraft>({
  module: "modeling",
  kinds: ["translate"],
  createDraft: (_kind, source) => ({ ok: true, draft: createTranslateDraft(source) }),
  acceptPick: acceptTranslatePick,
  settle: withHold,
  toFeature: translateFeature,
  meta: (draft) => ({ label: "Translate", shortcut: "", prompt: prompt(draft) }),
  badges: ({ copy }) => [
    choiceBadge({
      ariaLabel: "Move or copy",
      label: "Result",
      value: copy ? "copy" : "move",
      labels: { move: "Move", copy: "Copy" },
      choose: (result) => ({ copy: result === "copy" }),
    }),
  ],
  handles,
  guides,
  steps: ({ step }) => ({ labels: TRANSLATE_STEP_LABELS, current: step, go: goToStep }),
  // A copy leaves its originals where they are, so only a move reports them as modified and has
  // them ghosted.
  modifiedBodyIds: ({ bodyIds, copy }) => (copy ? [] : bodyIds),
  ghostsModifiedBodies: ({ copy }) => !copy,
});
