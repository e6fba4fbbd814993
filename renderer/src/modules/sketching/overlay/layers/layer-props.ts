import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { StateOf } from "../emphasis.ts";
import type { PlaneView } from "../plane-view.ts";

export interface LayerProps {
  /** As it is drawn: during a drag, the preview. */
  readonly sketch: Sketch;
  readonly view: PlaneView;
  readonly stateOf: StateOf;
}
