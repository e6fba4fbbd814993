import type { ErrorRefs, EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { PickSession } from "#store/picking/pick-session.ts";

/**
 * "preview": the tool can make its step; "collectingReferences": it still needs picks; "numericEditing": one of its
 * number fields has the keyboard.
 */
export type ToolPhase = "preview" | "collectingReferences" | "numericEditing";

/** The state of a tool that makes a step of the history; `kind` is the step's kind. */
export interface FeatureDraft {
  readonly kind: string;
  readonly [field: string]: unknown;
}

export interface ToolPreview {
  /** The last good preview: it stays visible beside a newer error. */
  readonly previewEvaluation: EvaluationResult | null;
  readonly previewPending: boolean;
  readonly previewError: string | null;
  readonly previewErrorRefs: ErrorRefs | null;
}

export interface FeatureTool extends ToolPreview {
  readonly kind: "feature";
  readonly phase: ToolPhase;
  readonly draft: FeatureDraft;
}

export interface PickTool extends PickSession {
  readonly kind: "pick";
  readonly phase: ToolPhase;
}

/** A tool of the tool registry, with fields of its own; it has the preview's fields when its definition previews. */
export interface RegisteredTool extends Partial<ToolPreview> {
  readonly kind: string;
  readonly phase: ToolPhase;
  readonly [field: string]: unknown;
}

export type ActiveTool = FeatureTool | PickTool | RegisteredTool;

export const isFeatureTool = (tool: ActiveTool | null): tool is FeatureTool => tool?.kind === "feature";
export const isPickTool = (tool: ActiveTool | null): tool is PickTool => tool?.kind === "pick";

export const isPreviewPending = (tool: ActiveTool | null): boolean =>
  tool !== null && !isPickTool(tool) && tool.previewPending === true;

/** Why the document can't be changed meanwhile. */
export const TOOL_IS_ACTIVE = "Finish or cancel the active tool first.";
