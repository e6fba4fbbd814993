/*
 * Builds the store behind sketch mode: the open session, or null while no sketch is open, together
 * with the actions that work on it. The action groups are all made from one runtime, so they share
 * a single `Editing` object and change the session through it. Their results are spread into one
 * flat object next to the session fields, where a name used twice would be won by the later
 * spread.
 */
import { createStore } from "#store/observable.ts";

import { dimensionActions } from "./dimension-actions.ts";
import { dragActions } from "./drag-loop.ts";
import { historyActions } from "./history.ts";
import { lifeCycleActions } from "./life-cycle.ts";
import { projectionActions } from "./projection-actions.ts";
import { selectionActions } from "./selection-actions.ts";
import { Editing, type SessionRuntime } from "./session-runtime.ts";
import type { SessionFields, SketchSession } from "./sketch-session.ts";
import { textActions } from "./text-actions.ts";
import { toolActions } from "./tool-actions.ts";

/** Without an open sketch, all but `begin` do nothing. */
function sessionActions(runtime: SessionRuntime) {
  // Kept in a constant because `escape` ends by calling its `finish`.
  const lifeCycle = lifeCycleActions(runtime);

  return {
    ...lifeCycle,
    ...toolActions(runtime),
    ...historyActions(runtime),
    ...selectionActions(runtime),
    ...dimensionActions(runtime),
    ...textActions(runtime),
    ...projectionActions(runtime),
    ...dragActions(runtime),

    dismissProblem: (): void => runtime.editing.change({ problem: null }),

    setNotice: (notice: string | null): void => {
      // A notice equal to the shown one changes nothing, so callers may set it repeatedly.
      if (runtime.editing.session?.notice !== notice) runtime.editing.change({ notice });
    },

    /** One step back, and with nothing left to step back from, out of the sketch. */
    escape: (): boolean => {
      const { editing } = runtime;
      if (!editing.session) return false;
      // One branch runs per call, and the order is the rule. With a line tool running and two
      // lines selected, the first call goes back to the select tool, the second empties the
      // selection and the third finishes the sketch. An open dimension input would be closed
      // before any of these.
      editing.inTurn(({ editDimensionId, tool, problem, selection }) => {
        if (editDimensionId !== null) editing.change({ editDimensionId: null });
        else if (tool.kind !== "select") editing.change({ tool: { kind: "select" }, notice: null });
        else if (problem) editing.change({ problem: null });
        else if (selection.length > 0) editing.change({ selection: [] });
        else void lifeCycle.finish();
      });
      // True says that a sketch was open, whichever step was taken.
      return true;
    },
  };
}

export const sketchSessionStore = createStore<SessionFields & ReturnType<typeof sessionActions>>((set, get) => ({
  session: null,
  camera: null,
  ...sessionActions({ get, set, editing: new Editing({ get, set }) }),
}));

export const currentSketchSession = (): SketchSession | null => sketchSessionStore.getState().session;
