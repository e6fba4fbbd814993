/*
 * Gathers eight sketch tools in one table by kind, so that callers can start and question them
 * without knowing which one they hold. A tool's state carries its kind, and that key leads back to
 * the entry with its behaviour. The table keeps no state.
 */
import { cornerTool, type CornerTool } from "./corner-tool.ts";
import { ellipseTool, type EllipseTool } from "./ellipse-tool.ts";
import { mirrorTool, type MirrorTool } from "./mirror-tool.ts";
import { patternTool, type PatternTool } from "./pattern-tool.ts";
import { projectTool, type ProjectTool } from "./project-tool.ts";
import type { SketchToolKind } from "./sketch-tool-kind.ts";
import { slotTool, type SlotTool } from "./slot-tool.ts";
import { splineTool, type SplineTool } from "./spline-tool.ts";
import { textTool, type TextTool } from "./text-tool.ts";

/**
 * Each key must equal the kind in its state, as lookups go by tool.kind. A key added here makes
 * the compiler ask for an entry in the table.
 */
interface ExtraToolStates {
  readonly spline: SplineTool;
  readonly slot: SlotTool;
  readonly ellipse: EllipseTool;
  readonly mirror: MirrorTool;
  readonly pattern: PatternTool;
  readonly corner: CornerTool;
  readonly project: ProjectTool;
  readonly text: TextTool;
}

type ExtraToolKind = keyof ExtraToolStates;
export type ExtraSketchTool = ExtraToolStates[ExtraToolKind];

/** The tools beyond plain drawing, trimming, offsetting and dimensioning. */
const extraSketchToolKinds: { readonly [Kind in ExtraToolKind]: SketchToolKind<ExtraToolStates[Kind]> } = {
  spline: splineTool,
  slot: slotTool,
  ellipse: ellipseTool,
  mirror: mirrorTool,
  pattern: patternTool,
  corner: cornerTool,
  project: projectTool,
  text: textTool,
};

/**
 * Own keys count, so a name that every object inherits, such as toString, is not taken for a tool.
 */
export const isExtraSketchTool = (tool: { readonly kind: string }): tool is ExtraSketchTool =>
  Object.hasOwn(extraSketchToolKinds, tool.kind);

export const createExtraSketchTool = <Kind extends ExtraToolKind>(
  kind: Kind,
  selection: readonly string[] = [],
): ExtraToolStates[Kind] => extraSketchToolKinds[kind].start(selection);

export const extraToolHasPendingInput = (tool: ExtraSketchTool): boolean => hasPendingInput(tool.kind, tool);

/**
 * The type parameter ties the state to its kind. Looked up by the plain union, the function would
 * accept just a state that is all kinds at once.
 */
const hasPendingInput = <Kind extends ExtraToolKind>(kind: Kind, tool: ExtraToolStates[Kind]): boolean =>
  extraSketchToolKinds[kind].hasPendingInput(tool);
