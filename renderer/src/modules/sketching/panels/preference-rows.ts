/*
 * Offers the two tool settings that outlast a sketch, how circles are sized and what pen strokes
 * become, as option rows and as short texts beside the tool buttons. The current values are passed
 * in, so it is the caller that must subscribe to the preferences; changes go straight to the
 * setters of the store.
 */
import { optionsOf } from "#interface/kit/choices/options-of.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";

import { sketchPreferencesStore, type SketchPreferences } from "../sketch-preferences-store.ts";
import { sketchToolKind, type SketchTool, type SketchToolName } from "../tools/sketch-tools.ts";

/**
 * The keys are the stored values, the texts what the user sees.
 */
const PEN_LINE_TYPES = { auto: "Automatic", line: "Line", arc: "Arc" };
const CIRCLE_DIMENSIONS = { diameter: "Diameter", radius: "Radius" };

/** The options of a tool that are remembered on the device. */
export function preferenceRows(
  name: SketchToolName,
  { circleDimension, penLineType }: SketchPreferences,
  hasPen: boolean,
): readonly ToolOption[] {
  const { setCircleDimension, setPenLineType } = sketchPreferencesStore.getState();
  if (name === "circle") {
    const row = { kind: "choice", id: "circleSize", label: "Size by", ariaLabel: "Circle size" } as const;
    return [{ ...row, value: circleDimension, options: optionsOf(CIRCLE_DIMENSIONS), onChange: setCircleDimension }];
  }
  // The pen setting belongs to the line tool alone and needs a pen.
  if (name !== "line" || !hasPen) return [];
  const row = { kind: "choice", id: "penLineType", label: "Pen strokes", ariaLabel: "Pen line type" } as const;
  return [{ ...row, value: penLineType, options: optionsOf(PEN_LINE_TYPES), onChange: setPenLineType }];
}

/** Beside the button of a tool: its preference, or while it runs, its options. */
export function sketchToolSummary(
  name: SketchToolName,
  running: SketchTool,
  { circleDimension, penLineType }: SketchPreferences,
  hasPen: boolean,
): string | undefined {
  // The two preferences come before the running state, so circle and, with a pen, line show theirs
  // even when idle. Any other tool has a summary only while it runs.
  if (name === "circle") return CIRCLE_DIMENSIONS[circleDimension];
  if (name === "line" && hasPen) return `Pen: ${PEN_LINE_TYPES[penLineType]}`;
  return name === running.kind ? sketchToolKind(running.kind).summary?.(running) : undefined;
}
