/*
 * Runs the drawing tools: it chooses them, sets their options and feeds them events, each of which
 * may yield a new tool state, an edit to the sketch or both. Live input goes through `dispatch`,
 * one queued step at a time, while `runTool` replays a whole gesture on a tool of its own and
 * commits the joined result once. Both read the session's settings through `toolSettings`, and
 * both resolve inputs that are functions only when their step is reached, so these see what
 * earlier inputs have drawn.
 */
import { planePoint } from "#foundation/model/references/plane-frame.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { offsetToolFromSelection } from "#foundation/sketch-edit/offset/offset-loops.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { visibleBodies } from "#view/snapping/visible-bodies.ts";

import { sketchPreferencesStore } from "../sketch-preferences-store.ts";
import { hasEdgeAlong } from "../snapping/has-edge-along.ts";
import { arcOnFrom } from "../tools/arc-tool.ts";
import { withFlippedLoop } from "../tools/offset-tool.ts";
import type { SketchToolEvent } from "../tools/sketch-tool-event.ts";
import type { SketchToolOption, ToolSettings } from "../tools/sketch-tool-kind.ts";
import {
  carryToolOptions,
  createSketchTool,
  dispatchSketchToolEvent,
  setSketchToolOption,
  type SketchTool,
  type SketchToolName,
} from "../tools/sketch-tools.ts";
import { toolEditing } from "../tools/text-tool.ts";

import { commitEdit, queueEdit } from "./commit-edit.ts";
import { mayTurnLine } from "./may-turn-line.ts";
import type { SessionRuntime } from "./session-runtime.ts";
import type { SketchSession } from "./sketch-session.ts";
import { warmFont, writeTypedText } from "./text-actions.ts";

/** An event, or one that depends on what the inputs before it have drawn. */
export type ToolInput = SketchToolEvent | ((sketch: Sketch, tool: SketchTool) => SketchToolEvent | null | undefined);

export function toolActions(runtime: SessionRuntime) {
  // Shared by the actions that adjust the running tool. `change` has to return the very same
  // object when nothing applies; a copy would count as a change and clear the notice.
  const changeTool = (change: (tool: SketchTool) => SketchTool): void =>
    runtime.editing.inTurn((session) => {
      const tool = change(session.tool);
      if (tool === session.tool) return;
      runtime.editing.change({ tool, notice: null });
      warmFont(runtime.editing);
    });

  return {
    /** The select tool gives up what the last one has begun. */
    setTool: (name: SketchToolName): void => {
      // At once: the next click may come before the solver has answered.
      runtime.editing.change(({ toolsChosen }) => ({ toolsChosen: toolsChosen + 1 }));
      // Must come before the tool is replaced below. `writeTypedText` runs up to its queue call
      // without a pause, so the text gets its place ahead of the new tool. Choosing the select
      // tool skips this and drops the typed text.
      if (name !== "select") void writeTypedText(runtime.editing);
      runtime.editing.inTurn((session) => {
        runtime.editing.change({ tool: chosenTool(session, name), editDimensionId: null, notice: null });
        warmFont(runtime.editing);
      });
    },

    setToolOption: (option: SketchToolOption): void => changeTool((tool) => setSketchToolOption(tool, option)),

    // With any tool other than offset this hands the tool back untouched, and nothing changes.
    flipOffsetLoop: (index: number): void =>
      changeTool((tool) => (tool.kind === "offset" ? withFlippedLoop(tool, index) : tool)),

    setConstruction: (construction: boolean): void =>
      runtime.editing.inTurn(() => runtime.editing.change({ construction })),

    /** One step of the running tool. After a refused edit the tool is as it was, and the user can try again. */
    dispatch: (input: ToolInput): Promise<void> => {
      const { editing } = runtime;
      return editing.queue(async (session) => {
        // Resolved here and not when the call is made, because steps queued earlier may have
        // changed both sketch and tool. An input that yields nothing ends the step.
        const event = eventOf(input, session.sketch, session.tool);
        if (!event) return;
        const step = dispatchSketchToolEvent(session.sketch, session.tool, event, toolSettings(session));
        const { tool, edit, notice = null, editDimensionId = null } = step;
        // The tool's next state travels with the edit and isn't set beforehand, so a refused edit
        // can't leave the tool a step ahead of the sketch. Without an edit, a step that brings no
        // notice clears the one shown.
        if (edit) await commitEdit(editing, edit, { tool, editDimensionId });
        else if (tool !== session.tool || notice !== session.notice) editing.change({ tool, notice });
      });
    },

    isBehind: (): boolean => runtime.editing.isBehind,
    whenCaughtUp: (): Promise<void> => runtime.editing.whenCaughtUp(),

    /** A whole gesture with a tool of its own, as one step of undo. */
    runTool: (name: SketchToolName, inputs: readonly ToolInput[], option: SketchToolOption = {}): Promise<boolean> =>
      queueEdit(runtime.editing, (sketch, session) =>
        replay(sketch, setSketchToolOption(createSketchTool(name), option), inputs, toolSettings(session)),
      ),
  };
}

const eventOf = (input: ToolInput, sketch: Sketch, tool: SketchTool) =>
  typeof input === "function" ? input(sketch, tool) : input;

/**
 * Built anew for each dispatched step or replay, so a changed preference takes effect with the
 * next one.
 */
const toolSettings = (session: SketchSession): ToolSettings => ({
  construction: session.construction,
  circleDimension: sketchPreferencesStore.getState().circleDimension,
  autoConstrain: preferencesStore.getState().snaps.autoConstrain,
  // Bound to the session given here, so the answer fits the sketch that the step works on.
  mayTurn: (lineId) => mayTurnLine(session, lineId),
  // What a stored sketch was drawn on may have been cut off since.
  hasEdgeAlong: (a, b) =>
    session.isNew &&
    hasEdgeAlong(
      visibleBodies(documentStore.getState()),
      planePoint(session.frame, ...a),
      planePoint(session.frame, ...b),
    ),
});

/** It goes on with what is selected, or with the line that was just drawn. */
function chosenTool({ sketch, selection, tool: previous }: SketchSession, name: SketchToolName): SketchTool {
  // The index holds entities only, so looking ids up in it sorts out the selected dimensions.
  const { entities } = sketchIndex(sketch);
  // A dimension stays selected once it was placed, and is nothing to copy.
  const geometry = selection.filter((id) => entities.has(id));
  // Options are carried over before the special cases, since the offset tool below takes its mode
  // from the result.
  const tool = carryToolOptions(createSketchTool(name, geometry), previous);
  // This gets the whole selection, not the filtered one.
  if (tool.kind === "offset") return offsetToolFromSelection(sketch, selection, tool.mode);
  // An arc chosen after a line goes on from that line's last point. If either id is missing, the
  // arc starts as a plain tool.
  if (name === "arc" && previous.kind === "line" && previous.lastPointId && previous.lastLineId) {
    return arcOnFrom(sketch, { lineId: previous.lastLineId, pointId: previous.lastPointId });
  }
  const [only = "", ...others] = selection;
  const selected = entities.get(only);
  // Exactly one selected text is opened for editing. With two texts selected, or a text and a
  // line, a new text is begun.
  return name === "text" && selected?.kind === "text" && others.length === 0 ? toolEditing(selected) : tool;
}

/**
 * Works on values alone and touches no session state. The result is undefined when no input led to
 * an edit.
 */
function replay(sketch: Sketch, first: SketchTool, inputs: readonly ToolInput[], settings: ToolSettings) {
  let tool = first;
  let whole: SketchEdit | undefined;
  for (const input of inputs) {
    // Each input builds on the sketch that the last edit left, without a commit in between.
    const drawn = whole?.sketch ?? sketch;
    const event = eventOf(input, drawn, tool);
    // A skipped input leaves the tool as it was, and the rest still run.
    if (!event) continue;
    const step = dispatchSketchToolEvent(drawn, tool, event, settings);
    // The tool moves on even when the step drew nothing, as with a first click that only sets a
    // point.
    tool = step.tool;
    if (step.edit) whole = whole ? joined(whole, step.edit) : step.edit;
  }
  return whole;
}

/**
 * The later edit wins where both have a field, its sketch above all, which already contains the
 * earlier one. The two lists are joined by hand because the spread would keep just the later:
 * optional [a] and then [b, c] give [a, b, c].
 */
const joined = (before: SketchEdit, after: SketchEdit): SketchEdit => ({
  ...before,
  ...after,
  optional: [...before.optional, ...after.optional],
  transient: [...(before.transient ?? []), ...(after.transient ?? [])],
});
