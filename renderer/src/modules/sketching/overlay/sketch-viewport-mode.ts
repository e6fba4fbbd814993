/*
 * Connects the 3D view's own input to the sketch. The overlay registers its surface here, and taps
 * and boxes act on that surface, while the other answers of the mode come from the current
 * session. Without a surface, taps and boxes are reported as not handled.
 */
import type { ViewportMode, ViewportTap } from "#view/extensions/viewport-modes.ts";

import { editSketch } from "../commands/start-sketch.ts";
import { currentSketchSession, sketchSessionStore } from "../session/store.ts";

import { selectByBox } from "./input/box-gesture.ts";
import { hitUnder, positionAt, type SketchSurface } from "./sketch-surface.ts";

let shown: SketchSurface | null = null;

/** Lets taps and boxes that the 3D view gets reach the sketch. Answers the function that ends this. */
export function takeViewportInput(surface: SketchSurface): () => void {
  shown = surface;
  return () => {
    // If another surface has registered before this one ends, that newer one stays in place.
    if (shown === surface) shown = null;
  };
}

function selectByTap(surface: SketchSurface, { clientX, clientY, count, pointerType, additive }: ViewportTap): void {
  const store = sketchSessionStore.getState();
  // A tap that has no position on the plane leaves the selection alone, unlike one that lands on
  // the plane but hits nothing.
  if (!positionAt(surface, [clientX, clientY])) return;
  const hit = hitUnder(surface, { place: [clientX, clientY], type: pointerType });
  if (!hit) {
    if (!additive) store.clearSelection();
  } else if (count === 2) store.editText(hit.id);
  else store.select([hit.id], { additive: !store.selectionIsFromEdit() });
}

export const sketchViewportMode: ViewportMode = {
  id: "sketch",
  hiddenFeatureIds() {
    const session = currentSketchSession();
    return session ? [session.featureId] : [];
  },
  ownsKeyboard: () => currentSketchSession() !== null,
  drawingPlaneNormal: () => currentSketchSession()?.frame.normal ?? null,
  openOnDoubleClick(item) {
    if (item.kind !== "sketchCurve" && item.kind !== "sketchProfile") return false;
    // A double-clicked curve is passed along by its id, a profile opens the sketch with an empty
    // list.
    editSketch(item.featureId, item.kind === "sketchCurve" ? [item.entityId] : []);
    return true;
  },
  tap(tap) {
    if (shown) selectByTap(shown, tap);
    // True even if the tap hit nothing: it tells that a sketch surface took the tap, not that
    // something was selected.
    return shown !== null;
  },
  boxSelect({ x0, y0, x1, y1 }, additive) {
    if (shown) selectByBox(shown, { from: [x0, y0], to: [x1, y1], filter: "all" }, additive);
    return shown !== null;
  },
};
