/*
 * Draws the trails and the active arrow of the shown exploded view over the 3D view. The display
 * state supplies the evaluation, and the bodies of the document supply the size that dashes and
 * arrow are scaled by. Both the size and the batches are remembered for their last input. The
 * automatic spread has no view, so it leaves no trails.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { boundsRadius } from "#foundation/model/explode/unit-bounds.ts";
import { documentStore } from "#store/document/document-store.ts";
import { toolOrMeasureActive, unlessToolOrMeasure } from "#view/extensions/tool-or-measure-active.ts";
import type { OverlayBatches, ViewportOverlay } from "#view/extensions/viewport-overlays.ts";

import { shownExplosion } from "../playback/shown-explosion-source.ts";
import { explodeDisplayState, type ExplodeDisplay } from "../playback/shown-explosion.ts";

import { explodeArrowBatches } from "./trail-lines.ts";

const NOTHING: OverlayBatches = { surface: [], last: [] };

/** By the whole model: many small parts would otherwise leave hundreds of thousands of dashes. */
const sizeOf = rememberLast((bodies: readonly ResultBody[]): number => {
  const bounds = joinBounds(bodies);
  // Twice the radius, and at least 1, also for a model without bounds.
  return bounds ? Math.max(1, 2 * boundsRadius(bounds)) : 1;
});

const batchesOf = rememberLast(
  ({ view, evaluation }: ExplodeDisplay, bodies: readonly ResultBody[]): OverlayBatches => {
    if (!view || !evaluation) return NOTHING;
    // Only an explicit `false` hides the trails, so a view that doesn't set it shows them. The
    // arrow of the active step stays either way.
    const trails = view.trails === false ? [] : evaluation.trails;
    return { surface: [], last: explodeArrowBatches({ trails, arrow: evaluation.active, size: sizeOf(bodies) }) };
  },
);

/** The ways that the parts of the shown view have gone. */
export const trailsOverlay: ViewportOverlay = {
  id: "explode.trails",
  order: 180,
  userViewOnly: true,
  batches() {
    const state = documentStore.getState();
    return toolOrMeasureActive(state) ? NOTHING : batchesOf(explodeDisplayState(), state.evaluation.bodies);
  },
  // Listens through the source of the explosion, as both draw from the same display state.
  // `subscribe` is optional in its type, hence the empty unsubscribe function.
  subscribe: (onChange) => shownExplosion.subscribe?.(unlessToolOrMeasure(onChange)) ?? (() => {}),
};
