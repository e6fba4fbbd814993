/*
 * Turns the selection into option rows for the card of the sketch: the editable numbers of a
 * pattern, or the link of projected geometry. A pattern wins over a projection, and only the first
 * one found is shown. The rows keep no state; their changes go to the session store, and the
 * caller builds them again from the new sketch.
 */
import type { ProjectionStatus } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { Sketch, SketchPattern, SketchProjection } from "#foundation/model/sketch/sketch.ts";
import type { PatternChanges } from "#foundation/sketch-edit/copy/edit-pattern.ts";
import { patternOf } from "#foundation/sketch-edit/copy/find-pattern.ts";
import { projectionOf } from "#foundation/sketch-edit/project/projected-geometry.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";

import { sketchSessionStore } from "../session/store.ts";
import { PATTERN_KIND_NAMES, patternRow } from "../tools/pattern-rows.ts";

/** The numbers of the pattern that is selected, else the link of the projection. */
export function selectionRows(
  sketch: Sketch,
  selection: readonly string[],
  statuses: readonly ProjectionStatus[] = [],
): readonly ToolOption[] {
  // Ids outside any pattern add nothing to the list, so this is the pattern of the first selected
  // id that has one, or undefined.
  const [pattern] = selection.flatMap((id) => patternOf(sketch, id) ?? []);
  if (pattern) return patternRows(pattern);
  const [projection] = selection.flatMap((id) => projectionOf(sketch, id) ?? []);
  if (!projection) return [];
  // A projection without a status counts as "ok", for instance one that has not been evaluated
  // yet.
  return projectionRows(projection, statuses.find(({ id }) => id === projection.id)?.status ?? "ok");
}

function patternRows(pattern: SketchPattern): readonly ToolOption[] {
  const change = (changes: PatternChanges): void => void sketchSessionStore.getState().editPattern(pattern.id, changes);
  const rows: readonly ToolOption[] = [
    { kind: "note", id: "pattern", label: "Pattern", text: PATTERN_KIND_NAMES[pattern.kind] },
    patternRow("count", pattern.count, change),
  ];
  // Circular patterns have an angle in place of a spacing. The others may have a second count,
  // whose row is left out while `count2` is undefined.
  if (pattern.kind === "circular") return [...rows, patternRow("angle", pattern.angle, change)];
  return [
    ...rows,
    ...(pattern.count2 === undefined ? [] : [patternRow("count2", pattern.count2, change)]),
    { kind: "note", id: "spacing", label: "", text: "Spacing: edit its dimension", tone: "muted" },
  ];
}

function projectionRows({ id, source }: SketchProjection, status: ProjectionStatus["status"]): readonly ToolOption[] {
  const from = source.kind === "edge" ? "an edge" : "a face outline";
  // Every status but "ok" gets the text of a missing source.
  const state =
    status === "ok" ? "Follows the source; turn off to edit it freely." : "Source missing: kept where it was.";
  // The row exists only for a projection found in the sketch, so its value is fixed at true and
  // the one possible change is to unlink.
  return [
    {
      kind: "toggle",
      id: "linked",
      label: "Linked",
      ariaLabel: "Linked to its source",
      value: true,
      onChange: () => void sketchSessionStore.getState().unlinkProjection([id]),
    },
    { kind: "note", id: "source", label: "", text: `Projected from ${from}. ${state}`, tone: "muted" },
  ];
}
