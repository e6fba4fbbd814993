/*
 * Takes an open sketch back and forth through its earlier states. Undo and redo are one move
 * between two stacks: the last entry of one becomes the drawing, and the drawing that it replaces
 * goes on top of the other. The restored sketch is then analysed beside the queue.
 */
import { carryToolOptions, createSketchTool, type SketchTool } from "../tools/sketch-tools.ts";

import { analyse } from "./commit-edit.ts";
import type { SessionRuntime } from "./session-runtime.ts";

export const restartedTool = (tool: SketchTool): SketchTool => carryToolOptions(createSketchTool(tool.kind), tool);

/** The sketch's own undo. Its past and future are solved sketches, which come back as they were. */
export function historyActions(runtime: SessionRuntime) {
  function move(from: "past" | "future", to: "past" | "future"): void {
    const { editing } = runtime;
    // Only undo is counted, from the call until its turn in the queue comes.
    const countUndo = (change: number): void => {
      if (from === "past") editing.change(({ undosWaiting }) => ({ undosWaiting: undosWaiting + change }));
    };
    countUndo(1);
    void editing.queue((session) => {
      countUndo(-1);
      // Read in its turn and not at the call, so two quick undos take two different entries. One
      // too many finds none and changes nothing.
      const sketch = session[from].at(-1);
      if (!sketch) return;
      editing.change({
        sketch,
        [from]: session[from].slice(0, -1),
        [to]: [...session[to], session.sketch],
        tool: restartedTool(session.tool),
        selection: [],
        problem: null,
        notice: null,
        dragPreview: null,
        editDimensionId: null,
      });
      editing.beside(analyse(editing, sketch));
    });
  }
  return { undo: (): void => move("past", "future"), redo: (): void => move("future", "past") };
}
