/*
 * Builds the prompt and the on-screen badges of a running mirror draft, worked out from the draft
 * alone with nothing kept between calls. Whether the draft has an axis decides both: with one, the
 * prompt speaks of a half turn and the first badge offers to leave the axis; without one, a plane
 * badge takes that place. The badge choices hand back just the fields they change, not a whole
 * draft.
 */
import { countsText } from "#foundation/basics/text/count-text.ts";
import { bodiesBounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { MirrorFeature } from "#foundation/model/feature-kinds/modeling/mirror.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftBadge, DraftMeta } from "#store/tools/draft-tool.ts";

import { planeBadge } from "../axes-and-planes/plane-controls.ts";

import type { MirrorDraft } from "./draft.ts";

export const mirroredObjectsText = ({
  bodyIds,
  sketchIds = [],
  faces = [],
}: Pick<MirrorFeature, "bodyIds" | "sketchIds" | "faces">): string =>
  countsText([
    [bodyIds.length, "body", "bodies"],
    [sketchIds.length, "sketch", "sketches"],
    [faces.length, "face"],
  ]);

export function mirrorMeta(draft: MirrorDraft): DraftMeta {
  const mirror = draft.axis
    ? "About the axis (a half turn about it); click a planar face or plane to mirror across it instead"
    : "Click a planar face, a construction plane or an axis/edge, or pick a plane";
  const prompt = `${mirroredObjectsText(draft)}. ${mirror}; click bodies or sketches to add or remove.`;
  return { label: "Mirror", shortcut: "", prompt };
}

export const mirrorBadges = (draft: MirrorDraft): readonly DraftBadge<MirrorDraft>[] => [
  draft.axis
    ? choiceBadge({
        ariaLabel: "Mirror reference",
        label: "Mirror",
        value: "axis",
        labels: { axis: "About the axis", plane: "Use a plane" },
        // Only the axis is cleared. Prompt, badges and guides test it first, so without it the
        // draft counts as a plane mirror.
        choose: () => ({ axis: undefined }),
      })
    : planeBadge("Mirror plane", draft, ({ bodyIds }, evaluation) => bodiesBounds(evaluation, bodyIds)?.max),
  choiceBadge({
    ariaLabel: "Keep original",
    label: "Result",
    value: draft.keepOriginal ? "copy" : "move",
    labels: { copy: "Keep original", move: "Mirror in place" },
    choose: (result) => ({ keepOriginal: result === "copy" }),
  }),
  choiceBadge({
    ariaLabel: "Clicked faces",
    label: "A clicked face",
    value: draft.facePicks ?? "plane",
    labels: { plane: "Is the plane", target: "Is a target" },
    usual: "plane",
    // An unset facePicks shows as "plane", and changesBy compares with "target" alone, so unset
    // and "plane" act alike.
    choose: (facePicks) => ({ facePicks }),
  }),
];
