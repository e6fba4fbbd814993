import { toggleId } from "#foundation/basics/values/toggle-item.ts";
import { isCurveEntity } from "#foundation/model/sketch/entities.ts";
import type { ConstraintKind, Sketch } from "#foundation/model/sketch/sketch.ts";
import { disconnectSketchPoints } from "#foundation/sketch-edit/copy/disconnect.ts";
import { editSketchPattern, type PatternChanges } from "#foundation/sketch-edit/copy/edit-pattern.ts";
import { deleteSketchItems } from "#foundation/sketch-edit/delete-items.ts";
import type { EditRefusal, SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import { toggleConstruction } from "#foundation/sketch-edit/toggle-construction.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { commitEdit, queueEdit } from "./commit-edit.ts";
import { constraintEdit } from "./constraint-edit.ts";
import { NO_SKETCH, type SessionRuntime } from "./session-runtime.ts";

/** The selection, and the edits of it. These mean what was selected when they were asked for. */
export function selectionActions(runtime: SessionRuntime) {
  const selected = (): readonly string[] => runtime.editing.session?.selection ?? [];

  /** Answers null, or why nothing changed; a reason of the edit's own is also shown. */
  async function explainedEdit(build: (sketch: Sketch) => SketchEdit | EditRefusal, refused: string) {
    const { editing } = runtime;
    const answer = await editing.queue(async ({ sketch }) => {
      const edit = build(sketch);
      if (!("reason" in edit)) return (await commitEdit(editing, edit)) ? null : refused;
      editing.change({ notice: edit.reason });
      return edit.reason;
    });
    return answer === undefined ? "Not sketching." : answer;
  }

  return {
    /** Additive takes out what is selected already. */
    select: (ids: readonly string[], { additive = false } = {}): void =>
      runtime.editing.change({ selection: additive ? ids.reduce(toggleId, selected()) : [...ids] }),

    clearSelection: (): void => {
      if (selected().length > 0) runtime.editing.change({ selection: [] });
    },

    /** A tap replaces such a selection, where it adds to one that the user made. */
    selectionIsFromEdit: (): boolean => selected().length > 0 && selected() === runtime.editing.selectedByEdit,

    deleteSelection: async (): Promise<void> => {
      const ids = selected();
      await queueEdit(runtime.editing, (sketch, { selection }) =>
        // The same key pressed again while the first is solved has nothing left to delete.
        ids.length > 0 && selection.length > 0
          ? { sketch: deleteSketchItems(sketch, ids), optional: [], select: [] }
          : undefined,
      );
    },

    disconnectSelection: (): Promise<string | null> => {
      const ids = selected();
      return explainedEdit((sketch) => disconnectSketchPoints(sketch, ids), "The points could not be disconnected.");
    },

    editPattern: (patternId: string, changes: PatternChanges): Promise<string | null> =>
      explainedEdit(
        (sketch) => editSketchPattern(sketch, patternId, changes),
        "The pattern could not be changed (see the sketch message).",
      ),

    /** Without a selected curve it is about the curves to come. */
    toggleConstructionOfSelection: async (): Promise<void> => {
      const { editing } = runtime;
      const entities = editing.session && sketchIndex(editing.session.sketch).entities;
      const curves = selected().filter((id) => isCurveEntity(entities?.get(id)));
      if (curves.length === 0) editing.inTurn(({ construction }) => editing.change({ construction: !construction }));
      else await queueEdit(editing, (sketch) => ({ sketch: toggleConstruction(sketch, curves), optional: [] }));
    },

    /** Answers why the selection can't have it; what the solver refuses is the session's problem. */
    applyConstraint: async (kind: ConstraintKind): Promise<string | null> => {
      const { editing } = runtime;
      const ids = selected();
      const answer = await editing.queue(async ({ sketch }) => {
        const edit = constraintEdit(sketch, kind, ids, preferencesStore.getState().constraintKeep);
        if ("reason" in edit) return edit.reason;
        await commitEdit(editing, edit);
        return null;
      });
      return answer === undefined ? NO_SKETCH : answer;
    },
  };
}
