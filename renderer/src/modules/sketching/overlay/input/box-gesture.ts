/*
 * Selects what a box takes in that the pointer pulls open. The box lives on the overlay's marks
 * while the gesture lasts, so a move just stretches it there, and the selection is made once, on
 * release.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { currentSketchSession, sketchSessionStore } from "../../session/store.ts";
import { boxSelectSketch, type SketchBox } from "../box-select.ts";
import { drawnSketch, type SketchSurface } from "../sketch-surface.ts";

import type { Gesture } from "./gesture.ts";

export function selectByBox(surface: SketchSurface, box: SketchBox, additive: boolean): void {
  const session = currentSketchSession();
  if (!session) return;
  const ids = boxSelectSketch(drawnSketch(session), box, surface.view());
  sketchSessionStore.getState().select(additive ? [...new Set([...session.selection, ...ids])] : ids);
}

/** Opens a box between two places of the page. Whoever takes it off the marks has cancelled it. */
export function boxGesture(surface: SketchSurface, from: Vec2, to: Vec2, additive: boolean): Gesture {
  const { host, marks } = surface;
  const close = (): void => marks.setState({ box: null });
  marks.setState({ box: { from: host.toView(from), to: host.toView(to), filter: "all" } });
  return {
    // A box that was taken off the marks stays off; a later move must not bring it back.
    move: ({ place }) => marks.setState(({ box }) => ({ box: box && { ...box, to: host.toView(place) } })),
    release() {
      // Has to be read before closing, which sets it to null.
      const { box } = marks.getState();
      close();
      if (box) selectByBox(surface, box, additive);
    },
    cancel: close,
  };
}
