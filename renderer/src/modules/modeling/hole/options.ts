/*
 * Describes a hole draft for its card: a prompt that sums it up, and badges that turn a choice
 * into changed draft fields. Type, size and fit all bear on the dimensions and so go through
 * resized, while depth and thread set their one field directly. Values and labels come from the
 * shown draft, but a choice is worked out from the draft handed to it.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { shortDecimal } from "#foundation/basics/text/display-units.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftBadge, DraftMeta } from "#store/tools/draft-tool.ts";

import { resized, type HoleDraft } from "./draft.ts";
import {
  HOLE_EXTENT_LABELS,
  HOLE_SIZES,
  HOLE_TYPE_LABELS,
  holeExtent,
  holePresetLabel,
  PRINTED_FITS,
  type HoleSizing,
} from "./sizes.ts";

const SIZE_LABELS: Readonly<Record<string, string>> = {
  ...Object.fromEntries(HOLE_SIZES.map(({ thread }) => [thread, thread])),
  custom: "Custom",
};

/**
 * The printed fits get their text from the table, so "fit:snug" reads "Printed snug fit (+0.1)".
 */
const FIT_LABELS: Readonly<Partial<Record<HoleSizing, string>>> = {
  clearanceFine: "Clearance, close (ISO 273)",
  clearanceNormal: "Clearance, normal (ISO 273)",
  clearanceCoarse: "Clearance, loose (ISO 273)",
  tapDrill: "Tap drill",
  ...Object.fromEntries(
    Object.entries(PRINTED_FITS).map(([fit, { label, allowance }]) => [fit, `Printed ${label} (+${allowance})`]),
  ),
  custom: "Custom",
};

export const holeMeta = (draft: HoleDraft): DraftMeta => ({
  label: "Hole",
  shortcut: "",
  prompt: `${countText(draft.placements.length, "hole")}, ${holePresetLabel(draft)} Ø${shortDecimal(draft.diameter, 2)}. Click the face to add a hole, click a hole to remove it.`,
});

export const holeBadges = (shown: HoleDraft): readonly DraftBadge<HoleDraft>[] => [
  choiceBadge({
    ariaLabel: "Hole type",
    label: "Type",
    value: shown.holeType,
    labels: HOLE_TYPE_LABELS,
    choose: (holeType, draft) => resized(draft, { holeType }),
  }),
  choiceBadge({
    ariaLabel: "Hole depth",
    label: "Depth",
    value: shown.extent.kind,
    labels: HOLE_EXTENT_LABELS,
    choose: (kind, { diameter }) => ({ extent: holeExtent(kind, diameter) }),
  }),
  choiceBadge({
    ariaLabel: "Hole size",
    label: "Size",
    value: shown.sizing === "custom" ? "custom" : shown.size,
    labels: SIZE_LABELS,
    // Custom only changes the sizing, so size and diameter stay as they are. Coming back from
    // custom, a size also needs a fit to look up, and normal clearance is taken: M6 then gives
    // 6.6.
    choose: (size, draft) =>
      size === "custom"
        ? { sizing: "custom" }
        : resized(draft, { size, sizing: draft.sizing === "custom" ? "clearanceNormal" : draft.sizing }),
  }),
  choiceBadge({
    ariaLabel: "Hole fit",
    label: "Fit",
    value: shown.sizing,
    labels: FIT_LABELS,
    usual: "clearanceNormal",
    choose: (sizing, draft) => resized(draft, { sizing }),
  }),
  choiceBadge({
    ariaLabel: "Cosmetic thread",
    label: "Thread",
    value: shown.cosmeticThread ? "on" : "off",
    labels: { off: "None", on: `${shown.size} cosmetic` },
    usual: "off",
    // The draft keeps only on or off; the thread's name comes from its size, so the label changes
    // along with that.
    choose: (thread) => ({ cosmeticThread: thread === "on" }),
  }),
];
