/*
 * Supplies the wording and the choices of the align tool. alignChoices translates the booleans
 * `flip` and `center` into named options and back, and the prompt and badges depend on which shape
 * kind the two references have in common. Each `choose` returns a partial change, which leaves the
 * other fields alone.
 */
import { commonShapeKind } from "#foundation/model/references/align-reference.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftBadge, DraftMeta } from "#store/tools/draft-tool.ts";

import type { AlignDraft } from "./draft.ts";

export const alignMeta = (draft: AlignDraft): DraftMeta => ({ label: "Align", shortcut: "", prompt: prompt(draft) });

function prompt({ step, from, to }: AlignDraft): string {
  if (step === 0)
    return "Click the face, edge or sketch profile that moves (double-click bodies to move along), then Next.";
  // By now both references are set, so the text can follow the pair; only two planes have slide
  // arrows to mention.
  return commonShapeKind(from, to) === "plane"
    ? "It moves onto the target plane. Type a gap, drag the slide arrows (they snap where corners line up), or click to change the references."
    : "It moves onto the target axis or centre. Type an offset along the axis, or click to change the references.";
}

/** What the tool and the History card both offer. */
export const alignChoices = ({ flip, center }: Pick<AlignDraft, "flip" | "center">) =>
  ({
    faces: {
      label: "Faces",
      value: flip ? "flush" : "opposed",
      labels: { opposed: "Face to face", flush: "Same direction" },
      // Has to mirror `value` above: a true `flip` shows as "flush", and choosing "flush" gives
      // true again. Another string gives false.
      choose: (direction: string) => ({ flip: direction === "flush" }),
    },
    axes: {
      value: flip ? "flipped" : "same",
      labels: { same: "Along the axis", flipped: "Flipped 180°" },
      choose: (direction: string) => ({ flip: direction === "flipped" }),
    },
    position: {
      label: "Position",
      value: center ? "center" : "keep",
      labels: { center: "Centred", keep: "Keep position" },
      choose: (position: string) => ({ center: position === "center" }),
    },
  }) as const;

export function alignBadges(draft: AlignDraft): readonly DraftBadge<AlignDraft>[] {
  const { faces, axes, position } = alignChoices(draft);
  const centre: DraftBadge<AlignDraft> = choiceBadge({ ariaLabel: "Centre", ...position });
  switch (commonShapeKind(draft.from, draft.to)) {
    case "plane":
      return [choiceBadge({ ariaLabel: "Face direction", ...faces }), centre];
    case "line":
      return [choiceBadge({ ariaLabel: "Axis direction", label: "Direction", ...axes }), centre];
    // Two centres coincide in a point, which leaves neither a direction nor a position to choose.
    case "point":
      return [];
    // A mixed pair, such as a centre and an axis, shares no shape kind, so just the centring is
    // offered.
    case undefined:
      return [centre];
  }
}
