/*
 * Words the split tool's prompt and builds its badges from the draft. Both look for the splitter
 * in the same order, elements, profile, surface and then plane, so that they name the same one.
 * Choices come back as patches of the draft.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftBadge, DraftMeta } from "#store/tools/draft-tool.ts";

import { itemsCentre } from "../axes-and-planes/items-box.ts";
import { planeBadge } from "../axes-and-planes/plane-controls.ts";

import { BY_PLANE, splitBodyIds, type SplitDraft } from "./draft.ts";
import { splitElementSummary } from "./elements.ts";

export function splitMeta(draft: SplitDraft): DraftMeta {
  const bodies = draft.bodyIds ? `${countText(splitBodyIds(draft).length, "body", "bodies")}. ` : "";
  return {
    label: "Split Body",
    shortcut: "",
    prompt: `${bodies}${methodText(draft)} Double-click a body to split it too.`,
  };
}

/**
 * Counts elements, not pieces: three curves of one sketch are "1 element" here but "3 sketch
 * curves" in the badge.
 */
function methodText({ elements, profile, surface }: SplitDraft): string {
  if (elements) {
    return `Split with ${countText(elements.length, "element")}. Click more faces, edges, sketch curves or profiles to add them (again to remove).`;
  }
  if (profile) {
    return "Split with the sketch profile (through the body). Click more faces, edges or sketch curves to split with them too.";
  }
  return surface
    ? "Split along the whole cylinder of the face (the inside becomes new). Click more elements to split with them too."
    : "Drag the plane or type its offset; click a face, an edge, a sketch curve or profile to split with it.";
}

export const splitBadges = (draft: SplitDraft): readonly DraftBadge<SplitDraft>[] => [
  splitterBadge(draft),
  choiceBadge({
    ariaLabel: "Keep original",
    label: "Result",
    value: draft.keepOriginal ? "keep" : "split",
    labels: { split: "Split the body", keep: "Keep original" },
    // Gives true or undefined, never false, as the History row does.
    choose: (result) => ({ keepOriginal: result === "keep" || undefined }),
  }),
];

function splitterBadge(draft: SplitDraft): DraftBadge<SplitDraft> {
  if (draft.elements) return insteadOfPlane("elements", splitElementSummary(draft.elements, "face"));
  if (draft.profile) return insteadOfPlane("profile", "Profile");
  if (draft.surface) return insteadOfPlane("surface", "Cylindrical face");
  // Centred on the draft's first body alone, whatever other bodies are split with it.
  return planeBadge("Split plane", draft, ({ bodyId }, evaluation) => itemsCentre(evaluation, { bodyIds: [bodyId] }));
}

/**
 * Offers the present splitter and "Plane". The present one is already chosen, so `choose` needn't
 * look at its argument and goes back to the plane.
 */
const insteadOfPlane = (value: string, label: string): DraftBadge<SplitDraft> =>
  choiceBadge({ ariaLabel: "Split with", value, labels: { [value]: label, plane: "Plane" }, choose: () => BY_PLANE });
