import type { Sketch, SketchDimension } from "#foundation/model/sketch/sketch.ts";
import {
  makeDrivingDimensions,
  makeReferenceDimensions,
  setDimensionValueOrExpression,
} from "#foundation/sketch-edit/dimensions/dimension-edits.ts";
import type { LabelPlacement } from "#foundation/sketch-edit/dimensions/dimension-layout.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { hiddenParameter } from "../hidden-parameter.ts";
import { levelsAt } from "../tools/held-levels.ts";
import { measuringRepeated } from "../tools/keep-as-drawn.ts";

import { commitEdit, queueEdit } from "./commit-edit.ts";
import { restartedTool } from "./history.ts";
import type { SessionRuntime } from "./session-runtime.ts";

/** How far a label may stand beyond the ends of its dimension, as a share of the length. */
const OVERHANG = 0.5;

export function dimensionActions(runtime: SessionRuntime) {
  const editDimension = (id: string, build: (sketch: Sketch, dimension: SketchDimension) => SketchEdit | undefined) =>
    queueEdit(runtime.editing, (sketch) => {
      const dimension = sketch.dimensions.find((candidate) => candidate.id === id);
      return dimension && build(sketch, dimension);
    });

  return {
    /** A number or a formula. */
    setDimension: async (id: string, text: string): Promise<boolean> => {
      const { editing } = runtime;
      const isAccepted = await editing.queue(({ sketch }) => {
        if (!sketch.dimensions.some((dimension) => dimension.id === id)) return false;
        const changed = setDimensionValueOrExpression(sketch, id, { expression: text });
        if ("reason" in changed) return false;
        const notice = hiddenParameter(changed, [id], documentStore.getState().parameters);
        return commitEdit(editing, { sketch: changed, optional: [] }, { notice });
      });
      return isAccepted === true;
    },

    closeDimensionEditor: (): void => runtime.editing.change({ editDimensionId: null }),

    /** Where a new dimension only says again what others do, as on the second wall of a channel, it measures from now on. */
    settleDimension: async (id: string): Promise<void> => {
      const { editing } = runtime;
      await editing.queue(({ sketch, past, notice }) => {
        const edit = preferencesStore.getState().snaps.autoConstrain ? measuringRepeated(sketch, id) : undefined;
        // It belongs to the step that made the dimension or gave its value.
        return edit && commitEdit(editing, edit, { past, notice });
      });
    },

    toggleReference: (id: string): Promise<boolean> =>
      editDimension(id, (sketch, { driven, refs }) => ({
        sketch: (driven ? makeDrivingDimensions : makeReferenceDimensions)(sketch, [id]),
        // Two walls that were drawn level may get a height each after all.
        optional: driven ? levelsAt(sketch, refs) : [],
        select: [id],
      })),

    moveDimensionLabel: (id: string, { offset = NaN, along = NaN }: Partial<LabelPlacement>): Promise<boolean> =>
      editDimension(id, (sketch, dimension) => {
        const moved = {
          ...dimension,
          ...(Number.isFinite(offset) && { offset }),
          ...(Number.isFinite(along) && { along: Math.min(Math.max(along, -OVERHANG), 1 + OVERHANG) }),
        };
        const dimensions = sketch.dimensions.map((other) => (other === dimension ? moved : other));
        return { sketch: { ...sketch, dimensions }, optional: [] };
      }),

    /** An offer goes with its problem, and that with any change of the sketch: it can't be out of date. */
    acceptOffer: async (): Promise<boolean> => {
      const { editing } = runtime;
      const isAccepted = await editing.queue(
        ({ problem, tool }) => problem?.offer && commitEdit(editing, problem.offer.edit, { tool: restartedTool(tool) }),
      );
      return isAccepted === true;
    },
  };
}
