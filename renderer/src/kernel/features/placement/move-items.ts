/*
 * Applies one list of placement steps to bodies, sketches and construction geometry, either in
 * place or to copies that leave the originals alone. Bodies take the steps themselves, while
 * sketches and datums share the placement composed from them. In place, results go back under the
 * old ids; copies get ids made from the step's id and a number. Bodies are handled first, then
 * sketches, then datums.
 */
import { composePlacements, transformPointBy, type PlacementStep } from "#foundation/geometry/placement.ts";
import { copyBodyId } from "#foundation/model/document/project-document.ts";
import { copyNumber, type NumbersCopies } from "#foundation/model/feature-kinds/modeling/copies/copy-numbers.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { listedBodies, listedOnce } from "#kernel/references/require-body.ts";
import { requireSketchStep } from "#kernel/references/require-sketch.ts";
import { buildSketchProfiles } from "#kernel/sketches/build-sketch-profiles.ts";

import { addTransformedCopy, transformBodyInPlace } from "../transform-body.ts";

import { deriveSketch, transformFrame } from "./derive-sketch.ts";

export interface MovedItems extends NumbersCopies {
  readonly id: string;
  readonly bodyIds: readonly string[];
  readonly sketchIds?: readonly string[];
  readonly datumIds?: readonly string[];
  /** The items stay, and copies of them move. */
  readonly copy: boolean;
}

/** Moves bodies, sketches and construction planes and axes. Copies are numbered by their places in the lists. */
export function moveItems(
  context: KernelContext,
  state: EvaluationState,
  items: MovedItems,
  steps: readonly PlacementStep[],
): void {
  const { id, bodyIds, sketchIds = [], datumIds = [], copy } = items;
  for (const [index, body] of listedBodies(state, bodyIds).entries()) {
    moveBody(context, state, items, body, steps, copy ? copyBodyId(id, copyNumber(items, body.id, index)) : undefined);
  }
  // Called for the check alone, before a sketch or datum has moved. In place, an item listed twice
  // would otherwise be moved twice.
  listedOnce(sketchIds, "sketch");
  listedOnce(datumIds, "construction plane");
  const placement = composePlacements(steps);
  for (const [index, sketchId] of sketchIds.entries()) {
    const { feature, evaluated } = requireSketchStep(state, sketchId);
    const frame = transformFrame(placement, evaluated.frame);
    if (copy) deriveSketch(context, state, { featureId: id, index }, feature, frame, "copy");
    else evaluateSketchAgain(context, state, feature, frame, `Moving "${feature.name}"`);
  }
  for (const [index, datumId] of datumIds.entries()) {
    const datum = state.datums.get(datumId);
    if (!datum) throw new FeatureError(`Missing reference: construction plane or axis "${datumId}"`);
    // The first datum copied by step "m" becomes "m:datum:0". In place, the old id makes the entry
    // below replace the original.
    const featureId = copy ? `${id}:datum:${index}` : datumId;
    // The centre is kept apart from the frame, so both have to be moved or they would drift apart.
    const [frame, center] = [transformFrame(placement, datum.frame), transformPointBy(placement, datum.center)];
    state.datums.set(featureId, { ...datum, featureId, frame, center });
  }
}

/** Moves the body itself, or with an id for it a copy. */
export function moveBody(
  context: KernelContext,
  state: EvaluationState,
  { id, copySeats = {} }: Pick<MovedItems, "id" | "copySeats">,
  body: BodyRecord,
  steps: readonly PlacementStep[],
  copyId: string | undefined,
): void {
  const names = { id: copyId ?? "", name: `${body.name} (copy)` };
  // With neither a copy id nor steps nothing happens, and the body keeps its shape.
  if (copyId) addTransformedCopy(context, state, id, body, steps, names, copySeats);
  else if (steps.length > 0) transformBodyInPlace(context, state, id, body, steps);
}

/** Puts new curves and regions in the place of a sketch's; what is known of its projections stays. */
export function evaluateSketchAgain(
  context: KernelContext,
  state: EvaluationState,
  feature: SketchFeature,
  frame: PlaneFrame,
  operation: string,
): void {
  // Runs before either map is written, so a failure leaves the sketch's earlier curves and regions
  // in place.
  const { evaluated, regions } = failingAs(context, operation, () => buildSketchProfiles(context, feature, frame));
  // The order of the spreads matters: fresh values win, and fields that only the earlier entry has
  // survive. The step in sketchFeatures is left as it was.
  state.sketches.set(feature.id, { ...state.sketches.get(feature.id), ...evaluated });
  state.sketchRegions.set(feature.id, regions);
}
