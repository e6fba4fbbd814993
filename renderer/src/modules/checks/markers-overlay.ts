/*
 * Feeds the viewport with the markers of the focused check while the checks panel is open. What to
 * draw depends on two stores: the results store holds the focus and the results, and the document
 * store holds the panel's state. The subscription therefore listens to both and reports just the
 * changes that can alter the picture.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { documentStore } from "#store/document/document-store.ts";
import { endingAll } from "#store/observable.ts";
import type { OverlayBatches, ViewportOverlay } from "#view/extensions/viewport-overlays.ts";

import { checksSlice } from "./checks-slice.ts";
import { checkLocationMarkers } from "./location-markers.ts";
import { checkResultsStore } from "./results-store.ts";

const NOTHING: OverlayBatches = { surface: [], last: [] };

/**
 * Remembers its last answer, so that asking again with the same result, bodies and transforms need
 * not build the lines anew.
 */
const batchesOf = rememberLast((...input: Parameters<typeof checkLocationMarkers>): OverlayBatches => {
  const markers = checkLocationMarkers(...input);
  return markers ? { surface: [], last: [markers] } : NOTHING;
});

/** Shows where the focused check measured. */
export const markersOverlay: ViewportOverlay = {
  id: "checks",
  order: 300,
  batches({ bodies, transforms }) {
    const { results, focusedId } = checkResultsStore.getState();
    const result = focusedId === null ? undefined : results.get(focusedId);
    if (!result || !checksSlice.of(documentStore.getState()).checksPanelOpen) return NOTHING;
    return batchesOf(result, bodies, transforms);
  },
  subscribe(onChange) {
    return endingAll([
      checkResultsStore.subscribe((state, former) => {
        // The former focus counts too: going from a focused check to none must redraw once to take
        // the markers away. With no focus before or after, new results cause no redraw.
        if (state.focusedId !== null || former.focusedId !== null) onChange();
      }),
      documentStore.subscribe((state, former) => {
        if (checksSlice.of(state).checksPanelOpen !== checksSlice.of(former).checksPanelOpen) onChange();
      }),
    ]);
  },
};
