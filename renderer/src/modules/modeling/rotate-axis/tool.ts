/*
 * Defines the two-step tool that rotates or copies things about an axis. Picks change the draft,
 * the handle changes its angle, and rotateStep makes the step from it. Badges, guides and handles
 * are derived from the current draft and evaluation, so they follow each change.
 */
import { countsText } from "#foundation/basics/text/count-text.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { axisLine } from "#foundation/model/evaluation/axis-line.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { twoSteps } from "#store/tools/two-steps.ts";

import { axisGuide, clampTurn, grabbableArc } from "../axes-and-planes/about-axis.ts";
import { axisBadge } from "../axes-and-planes/axis-option.ts";

import { createRotateDraft, rotateStep, type RotateDraft } from "./draft.ts";
import { acceptRotatePick } from "./picks.ts";
import { axisThroughTargets, rotateTargetsCentre, targetCounts } from "./targets.ts";

/**
 * Indexed by draft.step, so the order must match the two steps named below.
 */
const PROMPTS = [
  "Click bodies (double-click), faces, edges, profiles, sketches, planes or images to add or remove, then Next.",
  "Drag the arc or type an angle; click an edge, a sketch line or a world axis for the axis.",
] as const;

export const rotateAxisTool = defineDraftTool<RotateDraft>({
  module: "modeling",
  kinds: ["rotateAxis"],
  createDraft: (_, source) => createRotateDraft(source),
  acceptPick: acceptRotatePick,
  toFeature: rotateStep,
  meta: (draft) => ({
    label: "Rotate Around Axis",
    shortcut: "",
    prompt: `${countsText(Object.values(targetCounts(draft)))}. ${PROMPTS[draft.step]}`,
  }),
  badges: (draft) => [
    choiceBadge({
      ariaLabel: "Rotate or copy",
      label: "Result",
      value: draft.copy ? "copy" : "move",
      labels: { move: "Rotate", copy: "Copy" },
      choose: (result) => ({ copy: result === "copy" }),
    }),
    axisBadge("Rotation axis", draft, axisThroughTargets),
  ],
  handles,
  // The guide and the arc use the same centre, which keeps them together on the axis.
  guides: (draft, evaluation) => axisGuide(axisLine(evaluation, draft.axis), rotateTargetsCentre(evaluation, draft)),
  steps: twoSteps("Targets", "Axis"),
  // A copy leaves the originals as they are. Otherwise the owners of the picked faces and edges
  // change too, and the Set lists a body once even if several of its faces turn.
  modifiedBodyIds: ({ copy, bodyIds, faces = [], edges = [] }) =>
    copy ? [] : [...new Set([...bodyIds, ...[...faces, ...edges].map(({ bodyId }) => bodyId)])],
  picksSketchLines: () => true,
});

/**
 * Without an evaluated axis there is no arc to drag. With an axis but no measurable target, such
 * as images alone, the arc sits at the axis line's own point.
 */
function handles(draft: RotateDraft, evaluation: EvaluationResult): readonly DraftHandle<RotateDraft>[] {
  const line = axisLine(evaluation, draft.axis);
  if (!line) return [];
  return [
    {
      kind: "angle",
      id: "angle",
      label: "Rotation angle",
      unit: "deg",
      value: draft.angle,
      ...grabbableArc(rotateTargetsCentre(evaluation, draft) ?? line.point, line),
      // Works on the draft passed in at that moment, not on the one the handle was drawn from.
      apply: (now, value) => withFields(now, { angle: clampTurn(value) }),
    },
  ];
}
