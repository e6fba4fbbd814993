/*
 * Supplies the texts and badges shown while a revolve is being drafted. The prompt follows the
 * draft's state: first the axis, then the values of the chosen path. Each badge turns a choice
 * into a partial change of the draft, and the hand badge appears only while there is a helix.
 */
import type { Helix } from "#foundation/model/feature-kinds/modeling/revolve.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import { operationBadge } from "#store/tools/draft-operation.ts";
import type { DraftBadge, DraftMeta } from "#store/tools/draft-tool.ts";

import { axisBadge } from "../axes-and-planes/axis-option.ts";

import type { RevolveDraft } from "./draft.ts";
import { defaultHelix, withHand } from "./helix.ts";
import { worldAxisForProfile } from "./infer-axis.ts";

/**
 * The keys are the values of the path choice, shared by the badge and the history card.
 */
export const REVOLVE_PATH_LABELS = { revolve: "Revolve", helix: "Helix" } as const;

export const revolveMeta = (draft: RevolveDraft): DraftMeta => ({
  label: "Revolve",
  shortcut: "V",
  prompt: prompt(draft),
});

function prompt({ axis, helix }: RevolveDraft): string {
  // Without an axis there is nothing to turn about, so this comes before any word on angle or
  // helix.
  if (!axis) return "Pick the axis: a straight edge, a sketch line or a world axis (or X/Y/Z).";
  const values = helix
    ? "Helix: drag the arrow for the height or type the pitch and turns."
    : "Drag the arc or type an angle.";
  return `${values} Click an edge, a sketch line or a world axis to change the axis.`;
}

export const revolveBadges = (draft: RevolveDraft): readonly DraftBadge<RevolveDraft>[] => [
  operationBadge(draft),
  choiceBadge({
    ariaLabel: "Revolve path",
    label: "Path",
    value: draft.helix ? "helix" : "revolve",
    labels: REVOLVE_PATH_LABELS,
    // Works from the draft as passed in at the time of the choice. The default pitch is used as it
    // comes, without the lower limit that the history card sets.
    choose: (path, now: RevolveDraft, evaluation) => ({
      helix: path === "helix" ? defaultHelix(evaluation, now) : undefined,
    }),
  }),
  ...(draft.helix ? [handBadge(draft.helix)] : []),
  axisBadge("Revolve axis", draft, (axis, { profile }, evaluation) => {
    // If the chosen world axis is the one inferred for the profile, the inferred reference is
    // used, because it may carry an origin that makes the axis touch the profile. Any other axis
    // is taken without an origin.
    const inferred = worldAxisForProfile(evaluation, profile);
    return inferred?.axis === axis ? inferred : { kind: "world", axis };
  }),
];

const handBadge = ({ leftHanded }: Helix): DraftBadge<RevolveDraft> =>
  choiceBadge({
    ariaLabel: "Helix hand",
    label: "Hand",
    value: leftHanded ? "left" : "right",
    labels: { right: "Right-hand", left: "Left-hand" },
    // With no helix in the draft the field stays undefined, so choosing a hand can't create one.
    choose: (hand, { helix }) => ({ helix: helix && withHand(helix, hand) }),
  });
