/*
 * Builds what the thread tool shows for a draft: its prompt, its notes and the badges that change
 * it. Nothing is stored here. The badges are made from the draft's present values, and a choice
 * gives changed fields back. Size, standard and `sizeLocked` have to change together, since the
 * lock tells whether the user or the cylinder decides the size.
 */
import { round3 } from "#foundation/basics/math/round3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { threadNotes } from "#foundation/model/maker/thread-profile.ts";
import { resolveThreadSize, threadLabel, type ThreadDesignation } from "#foundation/model/maker/thread-sizes.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftBadge, DraftMeta } from "#store/tools/draft-tool.ts";

import type { ThreadDraft } from "./draft.ts";
import {
  CUSTOM_THREAD,
  nearestThreadSize,
  THREAD_FAMILY_LABELS,
  THREAD_FIT_OPTIONS,
  threadSizeOptions,
  threadSizesOfFamily,
} from "./sizes.ts";
import { threadCylinderInfo } from "./thread-cylinder.ts";

export function threadName(thread: ThreadDesignation): string {
  // A size that can't be resolved still shows, as the bare text in the draft.
  const size = resolveThreadSize(thread);
  return size ? threadLabel(size) : thread.size;
}

/** A custom thread of the present size. */
export function asCustomThread(thread: ThreadDesignation) {
  // The empty object lets both defaults step in when no size resolves, which gives "8x1.25". M6 ×
  // 1 becomes "6x1" with diameter 6 and pitch 1.
  const { d: diameter = CUSTOM_THREAD.diameter, pitch = CUSTOM_THREAD.pitch } = resolveThreadSize(thread) ?? {};
  return { family: "custom", size: `${diameter}x${pitch}`, diameter, pitch } as const;
}

/** Only such a cylinder gets a custom thread that nobody chose. */
const isTooWide = ({ family, sizeLocked }: ThreadDraft): boolean => family === "custom" && !sizeLocked;

export function threadMeta(draft: ThreadDraft): DraftMeta {
  const size = resolveThreadSize(draft);
  return {
    label: "Thread",
    shortcut: "",
    prompt: `${threadName(draft)}${draft.modelled ? "" : " (cosmetic)"}${isTooWide(draft) ? ", as no metric size is that wide" : ""}. Pick the size and fit; click another cylinder to move it.`,
    notes: size ? threadNotes(size, draft) : [],
  };
}

export const threadBadges = ({
  family,
  size,
  fit,
  modelled,
  length,
  leftHanded,
}: ThreadDraft): readonly DraftBadge<ThreadDraft>[] => [
  {
    ariaLabel: "Thread size",
    label: "Size",
    value: family === "custom" ? family : size,
    options: [...threadSizeOptions(family), { value: "custom", label: "Custom" }],
    // The list under a custom thread holds the metric sizes, so picking one of them also has to
    // leave the custom family. The lock keeps the choice when another cylinder is clicked.
    apply: (draft, value) =>
      withFields(draft, {
        ...(value === "custom"
          ? asCustomThread(draft)
          : { family: family === "custom" ? "metric" : family, size: value }),
        sizeLocked: true,
      }),
  },
  choiceBadge({
    ariaLabel: "Thread standard",
    label: "Standard",
    value: family,
    labels: THREAD_FAMILY_LABELS,
    usual: "metric",
    choose(chosen, draft, evaluation) {
      if (chosen === "custom") return { ...asCustomThread(draft), sizeLocked: true };
      // The cylinder has a radius and the table has diameters, hence the doubling. With no
      // cylinder the family's first size is taken, and with an empty family the present one stays.
      // Clearing the lock lets the size follow the cylinder again.
      const cylinder = threadCylinderInfo(evaluation, draft.face);
      const nearest = cylinder && nearestThreadSize(chosen, 2 * cylinder.radius, cylinder.internal);
      return { family: chosen, size: (nearest ?? threadSizesOfFamily(chosen)[0])?.size ?? size, sizeLocked: undefined };
    },
  }),
  {
    ariaLabel: "Print fit",
    label: "Fit",
    value: fit,
    options: THREAD_FIT_OPTIONS,
    apply(draft, value) {
      // An unknown value leaves the fit as the badge was built. A custom fit needs an allowance of
      // its own: one already in the draft is kept, otherwise it begins at 0.15.
      const chosen = THREAD_FIT_OPTIONS.find((option) => option.value === value)?.value ?? fit;
      return withFields(draft, {
        fit: chosen,
        ...(chosen === "custom" && { allowance: draft.allowance ?? CUSTOM_THREAD.allowance }),
      });
    },
  },
  choiceBadge({
    ariaLabel: "Thread geometry",
    label: "Geometry",
    value: modelled ? "modelled" : "cosmetic",
    labels: { modelled: "Modelled", cosmetic: "Cosmetic" },
    choose: (geometry) => ({ modelled: geometry === "modelled" }),
  }),
  choiceBadge({
    ariaLabel: "Thread length",
    label: "Length",
    value: length.kind,
    labels: { full: "Full length", length: "Length" },
    choose(kind, { face }, evaluation) {
      // A limited length begins at half the cylinder: 8 mm gives 4, an unknown cylinder counts as
      // 10 and gives 5, and one of 1.5 mm gives 1 rather than 0.75.
      const half = (threadCylinderInfo(evaluation, face)?.length ?? 10) / 2;
      return { length: kind === "full" ? { kind } : { kind, length: round3(Math.max(1, half)) } };
    },
  }),
  choiceBadge({
    ariaLabel: "Hand",
    label: "Hand",
    value: leftHanded ? "left" : "right",
    labels: { right: "Right-hand", left: "Left-hand" },
    usual: "right",
    choose: (hand) => ({ leftHanded: hand === "left" }),
  }),
];
