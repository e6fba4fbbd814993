/*
 * Turns a click in the view into the focus point of the depth of field, while a pick is awaited.
 */
import type { ViewportClick } from "#view/extensions/viewport-clicks.ts";

import { focusPickStore, setDepthOfField, setFocusPick } from "./environment-actions.ts";

/** A click beside the model only ends the pick. */
export const focusPickClick: ViewportClick = {
  id: "display.focusPick",
  order: 5,
  click(click) {
    if (!focusPickStore.getState().isOn) return false;
    // Ended before the surface is looked up, so a click that hits nothing ends the pick too.
    setFocusPick(false);
    const focusPoint = click.surfacePoint();
    if (focusPoint) setDepthOfField({ focusPoint, enabled: true });
    return true;
  },
};
