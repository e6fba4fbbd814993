/*
 * Defines the tool that drafts a rib from sketch lines and a target body. It starts only if some
 * sketch has a usable line and a body is there to attach to, and it takes over the lines of a
 * selected sketch. Clicks then add or remove lines, while a chip and a badge set thickness and
 * side. The draft becomes a step only once a sketch is known, so until then it merely prompts for
 * a line.
 */
import { vecAdd, vecMidpoint, vecScale } from "#foundation/basics/math/vec3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import { toggleKeepingOne } from "#foundation/basics/values/toggle-item.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findCurve, findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { RibFeature } from "#foundation/model/feature-kinds/modeling/rib.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";
import type { SketchEntity, SketchFeature } from "#foundation/model/sketch/sketch.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftCreation, DraftHandle, DraftSource } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { positiveSize } from "#store/tools/handle-sizes.ts";
import { selectedSketchIds } from "#store/tools/selected-references.ts";

import { modelInSight } from "../operation/model-in-sight.ts";

/**
 * The lines all belong to the one sketch named here, as their ids are looked up within it.
 */
interface RibDraft extends FeatureDraft, Pick<RibFeature, "entityIds" | "thickness" | "flip"> {
  readonly kind: "rib";
  /** Null, and without lines, until one is picked. */
  readonly sketchId: string | null;
  /**
   * Never missing: the draft isn't created without a body.
   */
  readonly targetBodyId: string;
}

const DEFAULT_THICKNESS = 2;

/**
 * Keyed by the values of the side choice, which stand for the `flip` flag: "body" is false and
 * "flip" is true.
 */
export const RIB_SIDE_LABELS = { body: "Towards the body", flip: "Other side" } as const;

/**
 * Construction lines only help with drawing, so they neither let the tool start nor come along
 * with a selected sketch.
 */
const isDrawnLine = ({ kind, construction }: SketchEntity): boolean => kind === "line" && !construction;
const hasLines = ({ entities }: SketchFeature): boolean => entities.some(isDrawnLine);

function createDraft(_kind: string, source: DraftSource): DraftCreation<RibDraft> {
  const { selection, features } = source;
  // Looks at all sketches, not just the selected ones, because the line can still be clicked
  // later.
  if (!features.filter(isSketchFeature).some(hasLines)) {
    return { ok: false, reason: "Draw the rib line in a sketch first." };
  }
  // A selected body, or the body of a selected face, wins over the default, which is the last body
  // in sight.
  const targetBodyId =
    selection.find((item) => item.kind === "body" || item.kind === "face")?.bodyId ??
    modelInSight(source).bodies.at(-1)?.id;
  if (targetBodyId === undefined) return { ok: false, reason: "A rib needs a body to attach to." };
  // The first selected sketch that has a drawn line. Selected sketches without one are passed
  // over, and if none is left the draft starts without lines.
  const sketch = selectedSketchIds(source)
    .flatMap((id) => sketchFeatureById(features, id) ?? [])
    .find(hasLines);
  const draft: RibDraft = {
    kind: "rib",
    sketchId: sketch?.id ?? null,
    entityIds: sketch?.entities.filter(isDrawnLine).map(({ id }) => id) ?? [],
    thickness: DEFAULT_THICKNESS,
    flip: false,
    targetBodyId,
  };
  return { ok: true, draft };
}

/**
 * Offers the thickness as a value chip beside the first picked line. The other lines share that
 * thickness, so one chip is enough.
 */
function handles(
  { sketchId, entityIds: [firstId], thickness }: RibDraft,
  evaluation: EvaluationResult,
): readonly DraftHandle<RibDraft>[] {
  if (sketchId === null || firstId === undefined) return [];
  const normal = findSketch(evaluation, sketchId)?.frame.normal;
  const points = findCurve(evaluation, sketchId, firstId)?.points ?? [];
  const [start, end] = [points[0], points.at(-1)];
  // The sketch or line may not be found in the current evaluation; then there is no place for the
  // chip.
  if (!normal || !start || !end) return [];
  return [
    {
      kind: "chip",
      id: "thickness",
      label: "Rib thickness",
      unit: "mm",
      value: thickness,
      at: vecAdd(vecMidpoint(start, end), vecScale(normal, 4)),
      // The chip floats 4 off the sketch plane: for a line from (0, 0, 0) to (10, 0, 0) and a
      // normal along Z it sits at (5, 0, 4). A typed value goes through `positiveSize`, so -3
      // gives a rib 3 thick.
      apply: (draft, value) => withFields(draft, { thickness: positiveSize(value) }),
    },
  ];
}

export const ribTool = defineDraftTool<RibDraft>({
  module: "modeling",
  kinds: ["rib"],
  createDraft,
  acceptPick(draft, pick) {
    if (pick.kind !== "sketchLine") return draft;
    // A line of another sketch starts a new list, since ids from different sketches can't stand
    // side by side.
    const kept = pick.featureId === draft.sketchId ? draft.entityIds : [];
    // Clicking a held line takes it out, except for the last one. A rib that has had a line
    // therefore never loses all of them.
    return withFields(draft, { sketchId: pick.featureId, entityIds: toggleKeepingOne(kept, pick.entityId) });
  },
  // Null means there is no step yet. The sketch alone tells this, because it is set together with
  // at least one line.
  toFeature: ({ kind, sketchId, entityIds, thickness, flip, targetBodyId }, { id, name }): RibFeature | null =>
    sketchId === null
      ? null
      : { id, name, suppressed: false, kind, sketchId, entityIds, thickness, flip, targetBodyId },
  meta: ({ entityIds: { length } }) => ({
    label: "Rib",
    shortcut: "",
    prompt:
      length === 0
        ? "Click the sketch line of the rib."
        : `${countText(length, "line")}. Type a thickness; click sketch lines to add or remove.`,
  }),
  badges: ({ flip }) => [
    choiceBadge({
      ariaLabel: "Rib side",
      label: "Grows",
      value: flip ? "flip" : "body",
      labels: RIB_SIDE_LABELS,
      choose: (side) => ({ flip: side === "flip" }),
    }),
  ],
  handles,
  // The rib is joined into its target, so that is the one body it changes.
  modifiedBodyIds: ({ targetBodyId }) => [targetBodyId],
  picksSketchLines: () => true,
});
