/*
 * Gathers the tool kinds in one table and passes starts, events, options and previews on to the
 * kind that a tool's record names. Nothing is stored here: a tool is a plain record, and the
 * caller has to go on with the one that comes back. Members that a kind leaves out get a neutral
 * answer, such as the same tool or an empty preview. An edit may be changed on its way back from
 * the tool.
 */
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import type { OffsetTool } from "#foundation/sketch-edit/offset/offset-loops.ts";

import type { SnapAnchor } from "../snapping/sketch-snap.ts";

import { arcTool, type ArcTool } from "./arc-tool.ts";
import { circleTool, type CircleTool } from "./circle-tool.ts";
import { cornerTool, type CornerTool } from "./corner-tool.ts";
import { dimensionTool, type DimensionTool } from "./dimension-tool.ts";
import { ellipseTool, type EllipseTool } from "./ellipse-tool.ts";
import { keepAsDrawn } from "./keep-as-drawn.ts";
import { lineTool, type LineTool } from "./line-tool.ts";
import { mirrorTool, type MirrorTool } from "./mirror-tool.ts";
import { offsetTool } from "./offset-tool.ts";
import { patternTool, type PatternTool } from "./pattern-tool.ts";
import { polygonTool, type PolygonTool } from "./polygon-tool.ts";
import { projectTool, type ProjectTool } from "./project-tool.ts";
import { rectangleTool, type RectangleTool } from "./rectangle-tool.ts";
import { selectTool, type SelectTool } from "./select-tool.ts";
import type { SketchHit, SketchToolEvent, ToolSnap } from "./sketch-tool-event.ts";
import type { SketchToolKind, SketchToolOption, ToolSettings, ToolStep } from "./sketch-tool-kind.ts";
import { EMPTY_PREVIEW, type SketchToolPreview } from "./sketch-tool-preview.ts";
import { slotTool, type SlotTool } from "./slot-tool.ts";
import { splineTool, type SplineTool } from "./spline-tool.ts";
import { textTool, type TextTool } from "./text-tool.ts";
import { trimTool, type TrimTool } from "./trim-tool.ts";

/**
 * The names and the table's type derive from this union, so a tool that is added here without an
 * entry in the table fails the type check.
 */
export type SketchTool =
  | SelectTool
  | LineTool
  | ArcTool
  | CircleTool
  | RectangleTool
  | PolygonTool
  | SplineTool
  | SlotTool
  | EllipseTool
  | TextTool
  | TrimTool
  | OffsetTool
  | CornerTool
  | MirrorTool
  | PatternTool
  | ProjectTool
  | DimensionTool;

export type SketchToolName = SketchTool["kind"];

/**
 * Ties each name to its own state: "slot" gives SlotTool, so the table can't pair a name with
 * another tool's kind.
 */
type ToolStates = { readonly [Tool in SketchTool as Tool["kind"]]: Tool };

/** In the order of the menus and of the tools column. */
const KINDS: { readonly [Name in SketchToolName]: SketchToolKind<ToolStates[Name]> } = {
  select: selectTool,
  line: lineTool,
  arc: arcTool,
  circle: circleTool,
  rectangle: rectangleTool,
  polygon: polygonTool,
  spline: splineTool,
  slot: slotTool,
  ellipse: ellipseTool,
  text: textTool,
  trim: trimTool,
  offset: offsetTool,
  corner: cornerTool,
  mirror: mirrorTool,
  pattern: patternTool,
  project: projectTool,
  dimension: dimensionTool,
};

/**
 * Starts every tool once while the module loads, so a start has to cope with an empty selection
 * and have no side effects.
 */
export const SKETCH_TOOL_NAMES: readonly SketchToolName[] = Object.values(KINDS).map((kind) => kind.start([]).kind);

export const sketchToolKind = <Name extends SketchToolName>(name: Name): SketchToolKind<ToolStates[Name]> =>
  KINDS[name];

export const createSketchTool = <Name extends SketchToolName>(
  name: Name,
  selection: readonly string[] = [],
): ToolStates[Name] => KINDS[name].start(selection);

/** A tool that is chosen again keeps its modes and counts. */
export const carryToolOptions = <Tool extends SketchTool>(tool: Tool, previous: SketchTool): Tool =>
  tool.kind === previous.kind ? { ...tool, ...sketchToolKind(previous.kind).kept?.(previous) } : tool;

export const dispatchSketchToolEvent = (
  sketch: Sketch,
  tool: SketchTool,
  event: SketchToolEvent,
  settings: ToolSettings,
): ToolStep<SketchTool> => {
  const { step, command } = sketchToolKind(tool.kind);
  // A kind without steps, such as select, answers with the tool it was given.
  const answer = step?.(sketch, tool, event, settings) ?? { tool };
  // Only edits of drawing commands qualify, and a missing autoConstrain counts as off.
  const isDrawn = answer.edit && command?.draws && settings.autoConstrain;
  // Gets the sketch as it was before the edit; the answer's tool and notice stay as they are.
  return isDrawn ? { ...answer, edit: keepAsDrawn(sketch, answer.edit) } : answer;
};

export const toolHasPendingInput = (tool: SketchTool): boolean =>
  sketchToolKind(tool.kind).hasPendingInput?.(tool) ?? false;

export const toolAnchorPoint = (sketch: Sketch, tool: SketchTool): SnapAnchor | undefined =>
  sketchToolKind(tool.kind).anchor?.(sketch, tool);

/** The very same record when the option changes nothing. */
export function setSketchToolOption(tool: SketchTool, option: SketchToolOption): SketchTool {
  const changed = sketchToolKind(tool.kind).withOption?.(tool, option) ?? tool;
  const before = new Map(Object.entries(tool));
  // Compares field by field with ===, so a rebuilt array counts as a change even with equal
  // contents. Only the fields of the new record are looked at: withOption has to overwrite fields,
  // as the removal of one would go unnoticed.
  return Object.entries(changed).every(([field, value]) => before.get(field) === value) ? tool : changed;
}

/**
 * Kinds return just the parts they show; the rest is filled from the empty preview, so callers can
 * read every list.
 */
export const sketchToolPreview = (
  sketch: Sketch,
  tool: SketchTool,
  snap: ToolSnap | null | undefined,
  hover: SketchHit | null,
  settings: ToolSettings,
): SketchToolPreview =>
  snap
    ? { ...EMPTY_PREVIEW, ...sketchToolKind(tool.kind).preview?.(sketch, tool, { snap, hover }, settings) }
    : EMPTY_PREVIEW;
