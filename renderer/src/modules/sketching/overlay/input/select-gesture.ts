import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { currentSketchSession, sketchSessionStore } from "../../session/store.ts";
import { drawnSketch, hitUnder, type SketchSurface } from "../sketch-surface.ts";

import { boxGesture } from "./box-gesture.ts";
import { dragGesture } from "./drag-gesture.ts";
import { DRAG_THRESHOLD_PX, type Gesture, type SketchPointer } from "./gesture.ts";

const isDragged = (press: SketchPointer, { place }: SketchPointer): boolean =>
  dist2(press.place, place) > DRAG_THRESHOLD_PX;

/** A press of the select tool: a click selects, and a drag moves what it hit or else draws a box. */
export function selectGesture(surface: SketchSurface, press: SketchPointer, grab: Vec2): Gesture {
  const store = sketchSessionStore.getState();
  const hit = hitUnder(surface, press);
  const { shift } = press.modifiers;
  // Pens and fingers have no Shift key, so their taps collect.
  const tapAdds = press.type !== "mouse" && !store.selectionIsFromEdit();
  return {
    move(pointer, trail) {
      const session = currentSketchSession();
      if (!session || !isDragged(press, pointer)) return undefined;
      if (!hit) return boxGesture(surface, press.place, pointer.place, shift);
      store.select([hit.id]);
      const drag = dragGesture(surface, drawnSketch(session), { id: hit.id, grab });
      drag.move(pointer, trail);
      return drag;
    },
    release() {
      if (hit) store.select([hit.id], { additive: shift || tapAdds });
      else if (!shift) store.clearSelection();
    },
    cancel() {},
  };
}

/** The right button, where it doesn't navigate: a click opens the menu, and a drag of the select tool draws a box. */
export function rightButtonGesture(surface: SketchSurface, press: SketchPointer, drawsBox: boolean): Gesture {
  let hasMoved = false;
  return {
    move(pointer) {
      hasMoved ||= isDragged(press, pointer);
      return hasMoved && drawsBox ? boxGesture(surface, press.place, pointer.place, press.modifiers.shift) : undefined;
    },
    release({ place }) {
      if (!hasMoved) surface.host.openContextMenu(place);
    },
    cancel() {},
  };
}
