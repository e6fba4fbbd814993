/*
 * Picks the datums to draw and gives each its state. Those picked or used by the tool form one
 * set, which both overrides hiding and decides the state.
 */
import type { Datum } from "#foundation/model/evaluation/datum.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import type { SceneDatum } from "./scene-inputs.ts";

/** The construction planes and axes to show: hidden ones too while they are picked or in use. */
export function sceneDatums(
  datums: readonly Datum[],
  visibility: Readonly<Record<string, boolean>>,
  selection: readonly SelectionItem[],
  hover: SelectionItem | null,
  usedByTool: readonly string[],
): readonly SceneDatum[] {
  const selected = new Set(usedByTool);
  for (const item of selection) if (item.kind === "datum") selected.add(item.featureId);
  const hovered = hover?.kind === "datum" ? hover.featureId : null;
  // A datum without a visibility entry is shown; only an explicit false hides it. Hovering alone
  // does not bring it back.
  return datums
    .filter(({ featureId }) => visibility[featureId] !== false || selected.has(featureId))
    .map(({ featureId, kind, frame, center, size }) => {
      const state = featureId === hovered ? "hovered" : "normal";
      // Selected wins over hovered when both apply.
      return { featureId, kind, frame, center, size, state: selected.has(featureId) ? "selected" : state };
    });
}
