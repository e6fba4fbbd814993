/*
 * Joins the mirror's draft, pick, text and badge functions into one draft tool. The plane's handle
 * and its guide are both sized by the box around the draft's items, while an axis guide is placed
 * at their centre.
 */
import { axisLine } from "#foundation/model/evaluation/axis-line.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import { axisGuide } from "../axes-and-planes/about-axis.ts";
import { itemsBox, itemsCentre } from "../axes-and-planes/items-box.ts";
import { planeGuide, planeOffsetHandles } from "../axes-and-planes/plane-controls.ts";

import { createMirrorDraft, mirrorStep, type MirrorDraft } from "./draft.ts";
import { mirrorBadges, mirrorMeta } from "./options.ts";
import { acceptMirrorPick } from "./picks.ts";

export const mirrorTool = defineDraftTool<MirrorDraft>({
  module: "modeling",
  kinds: ["mirror"],
  createDraft: (_, source) => createMirrorDraft(source),
  acceptPick: acceptMirrorPick,
  toFeature: mirrorStep,
  meta: mirrorMeta,
  badges: mirrorBadges,
  handles: (draft, evaluation) => planeOffsetHandles("Mirror plane offset", draft, itemsBox(evaluation, draft)),
  guides: (draft, evaluation) =>
    draft.axis
      ? axisGuide(axisLine(evaluation, draft.axis), itemsCentre(evaluation, draft))
      : planeGuide(draft.plane, itemsBox(evaluation, draft), evaluation),
  // Keeping the originals changes no body, so the list is empty; mirroring in place changes those
  // in bodyIds.
  modifiedBodyIds: ({ keepOriginal, bodyIds }) => (keepOriginal ? [] : bodyIds),
  ghostsModifiedBodies: ({ keepOriginal }) => !keepOriginal,
  // changesBy accepts straight lines as the axis, so sketch lines have to be pickable.
  picksSketchLines: () => true,
});
