/*
 * Defines the scale tool by joining the draft functions and handles to the badges, prompt and
 * guides. The badges show and change the mode, the centre and whether the originals stay. Each
 * choice returns just the fields to change.
 */
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import { crosshairLines } from "#store/tools/crosshair-lines.ts";
import type { DraftBadge } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import { acceptScalePick, createScaleDraft, scaleCentres, scaleFeature, type ScaleDraft } from "./draft.ts";
import { scaleHandles } from "./handles.ts";

export const SCALING_LABELS = { uniform: "Uniform", axes: "Per axis" } as const;

function badges(shown: ScaleDraft, evaluation: EvaluationResult): readonly DraftBadge<ScaleDraft>[] {
  // The centre badge names the first of these within 1e-6 of the draft's centre, in the order
  // base, middle, origin. A centre elsewhere, such as a clicked corner, shows an empty value.
  const centres = scaleCentres(evaluation, shown.bodyIds);
  return [
    choiceBadge({
      ariaLabel: "Scaling",
      label: "Scaling",
      value: shown.factors ? "axes" : "uniform",
      labels: SCALING_LABELS,
      // Going per axis starts all three at the uniform factor, so the shape does not jump. Going
      // back takes the height: [2, 1, 4] becomes 4.
      choose: (scaling, { factor, factors }) =>
        scaling === "axes"
          ? { factors: [factor, factor, factor] }
          : { factors: undefined, factor: factors?.[2] ?? factor },
    }),
    choiceBadge({
      ariaLabel: "Scale centre",
      label: "About",
      value: Object.entries(centres).find(([, point]) => vecDistance(point, shown.center) <= 1e-6)?.[0] ?? "",
      labels: { base: "Base", middle: "Centre", origin: "Origin" },
      // Takes the point as it is now. The centre is stored as coordinates and does not follow when
      // bodies are added later.
      choose: (about) => ({ center: centres[about] }),
    }),
    choiceBadge({
      ariaLabel: "Scale or copy",
      label: "Result",
      value: shown.copy ? "copy" : "move",
      labels: { move: "Scale", copy: "Copy" },
      choose: (result) => ({ copy: result === "copy" }),
    }),
  ];
}

export const scaleTool = defineDraftTool<ScaleDraft>({
  module: "modeling",
  kinds: ["scale"],
  createDraft: (_kind, source) => createScaleDraft(source),
  acceptPick: acceptScalePick,
  toFeature: scaleFeature,
  meta: ({ bodyIds }) => ({
    label: "Scale",
    shortcut: "",
    prompt: `${countText(bodyIds.length, "body", "bodies")}. Drag an arrow or type a size or factor; click a face, edge or vertex for the centre.`,
  }),
  badges,
  handles: scaleHandles,
  guides: ({ center }) => ({ lines: crosshairLines(center, 3), planes: [] }),
  // A copy changes no existing body, so none is reported here or ghosted below.
  modifiedBodyIds: ({ bodyIds, copy }) => (copy ? [] : bodyIds),
  ghostsModifiedBodies: ({ copy }) => !copy,
});
