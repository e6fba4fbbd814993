import type { Vec2 } from "#foundation/math/vec2.ts";
import { createStore, type Store } from "#store/observable.ts";

import type { PickTarget } from "../picking/pick-target.ts";

import type { DepthPoint } from "./view-port.ts";

/** What input shows over the picture while it goes on. Places are in logical pixels of the page. */
export interface ViewMarks {
  /** What the model is being turned about. */
  readonly pivot: DepthPoint | null;
  /** A finger has rested here. */
  readonly pressRing: Vec2 | null;
  readonly hoveredHandle: PickTarget | null;
}

export const createViewMarks = (): Store<ViewMarks> =>
  createStore<ViewMarks>(() => ({ pivot: null, pressRing: null, hoveredHandle: null }));
