import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { createStore, type Store } from "#store/observable.ts";
import type { CandidateRow } from "#view/picking/candidates.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import type { DepthPoint } from "#view/picking/pointer-depth.ts";
import type { SelectionFilter } from "#view/picking/window-select.ts";

/** A box that is being drawn. */
export interface SelectionBox {
  readonly from: Vec2;
  readonly to: Vec2;
  readonly filter: SelectionFilter;
  readonly byTouch: boolean;
}

/** The user is asked which of several things a click meant. */
export interface CandidateChooser {
  readonly place: Vec2;
  readonly candidates: readonly CandidateRow[];
  /** The choice is added to the selection. */
  readonly additive: boolean;
}

/** What input shows over the picture while it goes on. Places are in logical pixels of the page. */
export interface ViewMarks {
  readonly box: SelectionBox | null;
  readonly chooser: CandidateChooser | null;
  /** What the model is being turned about. */
  readonly pivot: DepthPoint | null;
  /** A finger has rested here. */
  readonly pressRing: Vec2 | null;
  readonly hoveredHandle: PickTarget | null;
}

export const createViewMarks = (): Store<ViewMarks> =>
  createStore<ViewMarks>(() => ({ box: null, chooser: null, pivot: null, pressRing: null, hoveredHandle: null }));
