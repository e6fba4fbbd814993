/*
 * Describes the card of the running extrude: its prompt, its main options and the folded ones for
 * start offset and taper. The card is built from the tool it is given, while every edit goes
 * through changeExtrude, which applies it to the tool running at that moment and then looks again
 * for the bodies in its path. Edits that may call for the opposite direction also pass through
 * towardsBodies.
 */
import { OPERATION_LABELS } from "#foundation/model/feature-kinds/body-operation.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";
import type { ToolCardContent } from "#interface/ui-modules/tool-panels.ts";

import { choiceRow } from "../active-tools/choice-row.ts";

import { changeExtrude } from "./change-extrude.ts";
import type { ExtrudeOptions } from "./reach.ts";
import { towardsBodies, withExtrudeOptions, withOperation, withTaper, type ExtrudeTool } from "./state.ts";

const set = (options: ExtrudeOptions): void => changeExtrude((tool) => withExtrudeOptions(tool, options));

function promptOf({ extent, extentTarget, distance }: ExtrudeTool): string {
  if (extent === "throughAll") return "Through All: drag the arrow to flip the direction, then Done.";
  if (extent !== "toObject") return `Drag the arrow or type a distance${distance === 0 ? "" : ", then Done"}.`;
  return extentTarget
    ? "To Object: click another face or body to change it; drag the arrow to flip the direction."
    : "To Object: click the face or body to extrude up to.";
}

function operationRow({ profile, operation, distance }: ExtrudeTool): ToolOption {
  const row = { id: "operation", label: "Operation", ariaLabel: "Extrude operation" };
  if (profile.kind === "face") {
    return choiceRow({
      ...row,
      labels: { auto: distance < 0 ? "Cut" : "Join", intersect: "Intersect" },
      value: operation === "intersect" ? operation : "auto",
      // Join stands in for automatic here: on a face withOperation makes it a cut when the
      // distance is negative, and leaves the operation unlocked so that it keeps following the
      // arrow.
      onChange: (value) => changeExtrude((now) => withOperation(now, value === "auto" ? "join" : value)),
    });
  }
  return choiceRow({
    ...row,
    labels: OPERATION_LABELS,
    value: operation,
    // What the tool proposes then stays, wherever the extrusion goes.
    repeats: true,
    // The operation has to be set first, since towardsBodies turns only a cut through everything.
    onChange: (value) => changeExtrude((now, model) => towardsBodies(withOperation(now, value), model)),
  });
}

export function extrudeCard(tool: ExtrudeTool): ToolCardContent {
  const { extent = "distance", sides = "one", distance2 = 0, startOffset = 0, taper = 0 } = tool;
  const secondSide: ToolOption = {
    kind: "number",
    id: "distance2",
    label: "Side 2",
    unit: "mm",
    min: 0,
    value: distance2,
    onCommit: (value) => set({ distance2: Math.max(0, value) }),
  };
  const folded = { kind: "number", advanced: true, defaultValue: 0 } as const;
  const options: readonly ToolOption[] = [
    operationRow(tool),
    choiceRow({
      id: "extent",
      label: "Extent",
      labels: { distance: "Distance", toObject: "To Object", throughAll: "Through All" },
      value: extent,
      // withExtrudeOptions replaces a distance of 0 when the extent is not a plain distance, so
      // towardsBodies has a direction to reverse.
      onChange: (value) =>
        changeExtrude((now, model) => towardsBodies(withExtrudeOptions(now, { extent: value }), model)),
    }),
    choiceRow({
      id: "sides",
      label: "Sides",
      labels: { one: "One side", symmetric: "Symmetric", two: "Two sides" },
      value: sides,
      // Two sides without a second distance start it at the size of the first, or at 5 mm if that
      // is 0, but never below MIN_FEATURE_SIZE.
      onChange: (value) => set({ sides: value }),
    }),
    ...(sides === "two" ? [secondSide] : []),
    {
      ...folded,
      id: "start",
      label: "Start offset",
      ariaLabel: "Start",
      unit: "mm",
      value: startOffset,
      onCommit: (value) => set({ startOffset: value || undefined }),
    },
    {
      ...folded,
      id: "taper",
      label: "Taper",
      unit: "°",
      value: taper,
      // withTaper limits the angle to MAX_TAPER_DEG either way and drops one smaller than 0.0005°.
      onCommit: (value) => changeExtrude((now) => withTaper(now, value)),
    },
  ];
  return { cardId: "extrude", label: "Extrude", shortcut: "E", prompt: promptOf(tool), options };
}
