import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { LabelPlacement } from "#foundation/sketch-edit/dimensions/dimension-layout.ts";
import { createStore, type Store } from "#store/observable.ts";

import type { SketchBox } from "./box-select.ts";
import type { Ink } from "./ink.ts";

/** What the hands are doing over the sketch; none of it is part of the sketch. */
export interface OverlayMarks {
  /** On the plane; it stands still while a value is typed. */
  readonly pointer: Vec2 | null;
  readonly hoveredId: string | null;
  /**
   * The tool's quantity whose field is open, and the text that the field starts with. Without a quantity the text was
   * typed ahead of the solver, and waits for the tool to ask for one.
   */
  readonly typing: { readonly field: string | null; readonly text: string } | null;
  /** What was typed ahead of the solver for a new dimension: its field starts with it. */
  readonly dimensionText: { readonly id: string; readonly text: string } | null;
  /** The dimension whose label is being dragged, and where to. */
  readonly movedLabel: (LabelPlacement & { readonly id: string }) | null;
  readonly box: SketchBox | null;
  readonly ink: Ink | null;
}

export const createOverlayMarks = (): Store<OverlayMarks> =>
  createStore<OverlayMarks>(() => ({
    pointer: null,
    hoveredId: null,
    typing: null,
    dimensionText: null,
    movedLabel: null,
    box: null,
    ink: null,
  }));
