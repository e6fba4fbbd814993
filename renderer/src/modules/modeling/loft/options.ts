/*
 * Gives the loft tool its prompt and its badges, and translates between the flags of a loft and
 * the named options that stand for them. Each choice returns only the fields that it changes, and
 * the badges are derived anew from the draft.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { LoftFeature } from "#foundation/model/feature-kinds/modeling/loft.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import { operationBadge } from "#store/tools/draft-operation.ts";
import type { DraftBadge, DraftMeta } from "#store/tools/draft-tool.ts";

import { connectorFields, NO_CONNECTOR, type LoftDraft } from "./draft.ts";
import { CONTINUITY_LABELS, LOFT_ENDS, withContinuity, type LoftEnd } from "./ends.ts";

export function loftMeta({ profiles, guides }: LoftDraft): DraftMeta {
  // An absent list of guides leaves its part out of the text, so nothing is said about zero
  // guides.
  const held = `${countText(profiles.length, "profile")} in order${guides ? `, ${countText(guides.length, "guide")}` : ""}`;
  const prompt = `${held}. Click profiles to add or remove; click sketch curves or edges as guides.`;
  return { label: "Loft", shortcut: "", prompt };
}

/** What the tool and the History card both offer. */
export const loftChoices = ({ ruled, periodic }: Pick<LoftFeature, "ruled" | "periodic">) =>
  ({
    sides: {
      value: ruled ? "ruled" : "smooth",
      labels: { smooth: "Smooth", ruled: "Straight" },
      choose: (sides: string) => ({ ruled: sides === "ruled" }),
    },
    closed: {
      value: periodic ? "periodic" : "open",
      labels: { open: "Open", periodic: "Periodic" },
      // An open loft has no `periodic` field at all, whereas `ruled` is stored as true or false.
      choose: (shape: string) => ({ periodic: shape === "periodic" || undefined }),
    },
  }) as const;

export function loftBadges(draft: LoftDraft): readonly DraftBadge<LoftDraft>[] {
  const { sides, closed } = loftChoices(draft);
  // Built for every draft but offered only from three profiles, the least that loftStep lets
  // close.
  const closedBadge: DraftBadge<LoftDraft> = choiceBadge({
    ariaLabel: "Loft closed",
    label: "Closed",
    usual: "open",
    ...closed,
  });
  return [
    operationBadge(draft),
    choiceBadge({ ariaLabel: "Loft sides", label: "Sides", ...sides }),
    ...(draft.profiles.length >= 3 ? [closedBadge] : []),
    ...(draft.periodic ? [] : LOFT_ENDS.map((end) => endBadge(draft, end))),
    choiceBadge({
      ariaLabel: "Loft connector",
      label: "Connector",
      value: draft.connectors ? "on" : "off",
      labels: { off: "Off", on: "On" },
      usual: "off",
      // On starts the connector with all turns at zero. If a profile isn't evaluated,
      // connectorFields gives null and the choice ends like Off, with points and turns both
      // cleared.
      choose: (connector, now: LoftDraft, evaluation) =>
        (connector === "on" && connectorFields(now, evaluation)) || NO_CONNECTOR,
    }),
  ];
}

const endBadge = (draft: LoftDraft, { end, label }: LoftEnd): DraftBadge<LoftDraft> =>
  choiceBadge({
    ariaLabel: `Loft ${end}`,
    label,
    value: draft[end]?.continuity ?? "none",
    labels: CONTINUITY_LABELS,
    usual: "none",
    // The condition is read from `now` and not from the draft that the badge was built with, so a
    // magnitude set in between is kept.
    choose: (continuity, now) => ({ [end]: withContinuity(now[end], continuity) }),
  });
