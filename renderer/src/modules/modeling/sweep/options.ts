/*
 * Gives the sweep draft its words and its option badges. The prompt follows the kind of path the
 * draft has now. `sweepChoices` takes just the three option fields, so it serves a stored step as
 * well as a draft; `sweepBadges` spreads its entries into badges. Each entry pairs the value in
 * force with a `choose` that returns the fields to change, and a default is stored as an undefined
 * field.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { SweepFeature, SweepProfilePosition } from "#foundation/model/feature-kinds/modeling/sweep.ts";
import type { PathRef } from "#foundation/model/feature-kinds/path-ref.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import { operationBadge } from "#store/tools/draft-operation.ts";
import type { DraftBadge, DraftMeta } from "#store/tools/draft-tool.ts";

import type { SweepDraft } from "./draft.ts";

export const sweepMeta = ({ path }: SweepDraft): DraftMeta => ({ label: "Sweep", shortcut: "W", prompt: prompt(path) });

/**
 * There is no default case: under strict checks, a new kind of path stops this from compiling
 * until it has a prompt of its own.
 */
function prompt(path: PathRef): string {
  switch (path.kind) {
    case "edges":
      return `Path: ${countText(path.edges.length, "edge")}. Click edges to add or remove.`;
    case "sketchCurves":
      return `Path: ${countText(path.curves.length, "sketch curve")}. Click sketch curves to add or remove.`;
    case "sketch":
      return "Path: a sketch outline. Click edges or sketch curves for another path.";
    case "line":
      return "Straight path: drag the arrow or type a length. Click edges or sketch curves for a path.";
  }
}

/** What the tool and the History card both offer. */
export const sweepChoices = (sweep: Pick<SweepFeature, "orientation" | "profilePosition" | "corner">) =>
  ({
    orientation: {
      value: sweep.orientation ?? "normal",
      labels: { normal: "Normal to path", parallel: "Parallel to profile" },
      // Parallel clears `twist` in the same change, so an earlier twist doesn't stay on the step.
      // Going back to normal clears only `orientation`; the twist doesn't return.
      choose: (orientation: "normal" | "parallel") =>
        orientation === "parallel" ? { orientation, twist: undefined } : { orientation: undefined },
    },
    position: {
      value: sweep.profilePosition ?? "auto",
      labels: {
        auto: "Auto",
        intersection: "Path intersection",
        closestPoint: "Closest point",
        closestEndpoint: "Closest endpoint",
      },
      // "auto" exists only in the choice. It is written as undefined, which the `??` above reads
      // back as "auto".
      choose: (position: SweepProfilePosition | "auto") => ({
        profilePosition: position === "auto" ? undefined : position,
      }),
    },
    corner: {
      value: sweep.corner ?? "auto",
      labels: { auto: "Follow path", mitre: "Mitre", round: "Round" },
      choose: (corner: "auto" | "mitre" | "round") => ({ corner: corner === "auto" ? undefined : corner }),
    },
  }) as const;

export function sweepBadges(draft: SweepDraft): readonly DraftBadge<SweepDraft>[] {
  const { orientation, position, corner } = sweepChoices(draft);
  return [
    operationBadge(draft),
    choiceBadge({ ariaLabel: "Sweep orientation", label: "Orientation", ...orientation }),
    choiceBadge({ ariaLabel: "Sweep profile position", label: "Profile at", usual: "auto", ...position }),
    choiceBadge({ ariaLabel: "Sweep corners", label: "Corners", usual: "auto", ...corner }),
  ];
}
