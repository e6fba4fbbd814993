/*
 * Builds what the view shows for a running draft, and writes the values of its handles back into
 * that draft. The view function turns the draft's handles into arrows, arcs and labels, and gives
 * each label applyFeatureHandleValue as the way back. That function reads the store anew for every
 * value and finds the handle by its id, so a label or a drag that began with an older state still
 * acts on the present draft.
 */
import { documentStore } from "#store/document/document-store.ts";
import { PREVIEW_FEATURE_ID } from "#store/document/evaluation/tool-preview.ts";
import { isFeatureTool } from "#store/tools/active-tool.ts";
import { constructionFeatureIds } from "#store/tools/construction-feature-ids.ts";
import {
  draftGhostsModifiedBodies,
  draftGuides,
  draftHandles,
  draftModifiedBodyIds,
  draftPicksSketchCurves,
  draftPicksSketchLines,
} from "#store/tools/draft-tools.ts";
import { referencedItems } from "#store/tools/referenced-items.ts";
import type { ToolViewContext, ViewportTool } from "#view/extensions/viewport-tool.ts";

import { chipLabel } from "./chip-label.ts";
import { draftHandleId, featureHandles } from "./feature-handles.ts";
import { roundFreeLength } from "./round-to-step.ts";
import type { ToolView } from "./tool-view.ts";

/** What the keys of the faces begin with that a tool's preview has made. */
export const PREVIEW_FACE_PREFIX = `${PREVIEW_FEATURE_ID}:`;

function featureToolView({ state, preview }: ToolViewContext): ToolView {
  const { activeTool, evaluation, features } = state;
  if (!isFeatureTool(activeTool)) return {};
  const { draft, previewError } = activeTool;
  const shown = featureHandles(draftHandles(draft, evaluation, features));
  const modified = draftModifiedBodyIds(draft);
  // Ids of the bodies that the document has without the preview; a preview body with any other id
  // counts as new.
  const known = new Set(evaluation.bodies.map(({ id }) => id));
  return {
    handles: { ...shown, guides: draftGuides(draft, evaluation, features), pivot: null },
    highlighted: referencedItems(draft),
    datumIds: constructionFeatureIds(draft),
    pickSketchLines: draftPicksSketchLines(draft),
    pickSketchCurves: draftPicksSketchCurves(draft),
    typedValue: shown.chips.length > 0 ? { negative: true } : null,
    labels: shown.chips.map((chip, index) =>
      Object.assign(chipLabel(chip, applyFeatureHandleValue), {
        invalid: previewError !== null,
        takesTyping: index === 0,
      }),
    ),
    ...(preview && {
      previewNewBodyIds: preview.bodies.map(({ id }) => id).filter((id) => !known.has(id)),
      previewAccentBodyIds: modified,
      previewFaceKeyPrefix: PREVIEW_FACE_PREFIX,
      ...(draftGhostsModifiedBodies(draft) && {
        ghostBodies: evaluation.bodies.filter(({ id }) => modified.includes(id)),
      }),
    }),
  };
}

/** Also takes values for handles that are gone meanwhile: nobody else has a use for them. */
function applyFeatureHandleValue(handle: string, value: number, isFree: boolean): boolean {
  const id = draftHandleId(handle);
  if (id === null) return false;
  const state = documentStore.getState();
  const { activeTool, evaluation, features } = state;
  // The prefix has already shown that the handle belongs here, so the value is taken but dropped.
  // This keeps NaN and infinity out of the draft.
  if (!Number.isFinite(value) || !isFeatureTool(activeTool)) return true;
  // Described afresh from the present draft, since each change may alter the handles and what
  // their apply and snapTo do.
  const found = draftHandles(activeTool.draft, evaluation, features).find((other) => other.id === id);
  if (!found) return true;
  let applied = value;
  // Counts are made whole whether typed or dragged: 2.6 becomes 3.
  if (found.unit === "count") applied = Math.round(value);
  else if (isFree) {
    if (found.unit === "mm") applied = roundFreeLength(value);
    // Runs after the rounding, so that the handle's own limit has the last word: a free 1.34 mm
    // becomes 1.3, then 2 where snapTo allows no less. Without a snapTo the rounded value stays.
    if (found.kind === "linear") applied = found.snapTo?.(applied) ?? applied;
  }
  state.updateFeatureDraft((draft) => found.apply(draft, applied));
  return true;
}

/** Shows the drafts of all steps, by the handles that each of them describes. */
export const featureViewportTool: ViewportTool = {
  kinds: ["feature"],
  view: featureToolView,
  applyHandleValue: applyFeatureHandleValue,
};
