import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import type { DragPointer, DragSession } from "#view/handles/drag-session.ts";
import type { ToolView } from "#view/handles/tool-view.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";

export interface ToolViewContext {
  readonly state: DocumentState;
  readonly preview: EvaluationResult | null;
}

export interface ToolClick {
  readonly state: DocumentState;
  readonly pick: PickTarget | null;
  /** What the click would select. */
  readonly item: SelectionItem | null;
  readonly isDouble: boolean;
  /** It adds to what is selected. */
  readonly additive?: boolean;
  /** For what is shown but can't be picked. */
  readonly ray?: Ray | null;
}

/** How tools of some kinds show themselves in the view, and what is done to them there. */
export interface ViewportTool {
  /** Of active tools; "feature" stands for all drafts of steps. */
  readonly kinds: readonly string[];
  view(context: ToolViewContext): ToolView;
  /** A press on a handle that only this tool understands; null leaves the press to the view. */
  beginDrag?(target: PickTarget, pointer: DragPointer, state: DocumentState): DragSession | null;
  /**
   * Takes a value for one of the tool's handles; false when the handle isn't its own. `isFree` tells that the value comes
   * from a drag that snapped to nothing, so that it is rounded to the handle's step.
   */
  applyHandleValue?(handle: string, value: number, isFree: boolean): boolean;
  /** True when the click is taken. */
  click?(click: ToolClick): boolean;
  /** The same for an item that is chosen in a list. */
  pickItem?(item: SelectionItem): boolean;
}
