/*
 * Starts a pattern draft from the selection. Selected whole bodies and the sketches of selected
 * profiles become its items; with neither, creation is refused with a reason. The selected axis
 * then settles the first pattern: circular about a circular edge, otherwise linear with a spacing
 * measured from the items.
 */
import { round3 } from "#foundation/basics/math/round3.ts";
import { nonEmpty, withFields } from "#foundation/basics/values/with-fields.ts";
import { boxReach } from "#foundation/geometry/box3.ts";
import { axisLine } from "#foundation/model/evaluation/axis-line.ts";
import type { PatternFeature } from "#foundation/model/feature-kinds/modeling/pattern.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftCreation, DraftSource } from "#store/tools/draft-tool.ts";
import { selectedAxis, selectedProfileSketchIds, selectedWholeBodyIds } from "#store/tools/selected-references.ts";

import { itemsBox, type Items } from "../axes-and-planes/items-box.ts";

export interface PatternDraft extends FeatureDraft, Pick<PatternFeature, "bodyIds" | "sketchIds" | "pattern"> {
  readonly kind: "pattern";
}

const GAP_MM = 5;

/**
 * One item of either sort is enough, and missing `sketchIds` count as none. The tool asks this
 * again after each pick.
 */
export const hasItems = ({ bodyIds, sketchIds = [] }: Items): boolean => bodyIds.length + sketchIds.length > 0;

export function createPatternDraft(source: DraftSource): DraftCreation<PatternDraft> {
  const items = { bodyIds: selectedWholeBodyIds(source), sketchIds: selectedProfileSketchIds(source) };
  if (!hasItems(items)) return { ok: false, reason: "Select the bodies or sketches to pattern." };
  const draft: PatternDraft = { kind: "pattern", bodyIds: items.bodyIds, pattern: firstPattern(source, items) };
  return { ok: true, draft: withFields(draft, { sketchIds: nonEmpty(items.sketchIds) }) };
}

/** Round a circular edge; else in a row, with a gap between the copies. */
function firstPattern(source: DraftSource, items: Items): PatternDraft["pattern"] {
  // Without a selected axis the row runs along world X.
  const axis = selectedAxis(source) ?? { kind: "world", axis: "X" };
  if (axis.kind === "edge" && axis.edge.signature.curve === "circle") {
    return { kind: "circular", axis, count: 6, angle: 360 };
  }
  const box = itemsBox(source.evaluation, items);
  // Twice the reach stands for the items' size along the row: a reach of 15 gives 30, and with the
  // gap a spacing of 35. Without a box the size is taken as 10, which gives 15.
  const extent = box ? 2 * boxReach(box, axisLine(source.evaluation, axis)?.dir ?? [1, 0, 0]) : 10;
  return { kind: "linear", direction: axis, count: 3, spacing: round3(extent + GAP_MM) };
}
