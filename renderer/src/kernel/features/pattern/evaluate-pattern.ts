/*
 * Repeats listed bodies and sketches at the places a linear or circular pattern gives. The
 * settings become a list of instances, whose steps are then applied to the bodies first and the
 * sketches after them, with the results recorded in the evaluation state. The count has to be
 * checked before the instances are made, since a pitch may be divided by the count less one.
 */
import { vecMean, vecMidpoint } from "#foundation/basics/math/vec3.ts";
import { composePlacements } from "#foundation/geometry/placement.ts";
import { copyNumber } from "#foundation/model/feature-kinds/modeling/copies/copy-numbers.ts";
import { sketchNumber } from "#foundation/model/feature-kinds/modeling/copies/sketch-numbers.ts";
import {
  patternCopyId,
  type GridPlace,
  type PatternFeature,
} from "#foundation/model/feature-kinds/modeling/pattern.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { listedBodies, listedOnce } from "#kernel/references/require-body.ts";
import { requireSketchStep } from "#kernel/references/require-sketch.ts";
import { resolveAxis } from "#kernel/references/resolve-axis-and-plane.ts";

import { deriveSketch, transformFrame } from "../placement/derive-sketch.ts";
import { addTransformedCopy } from "../transform-body.ts";

import { checkCount, patternInstances } from "./instances.ts";

export function evaluatePattern(step: PatternFeature, state: EvaluationState, context: KernelContext): void {
  const { id, bodyIds, sketchIds = [], pattern } = step;
  checkCount(pattern.count, 2, "Pattern");
  if (bodyIds.length + sketchIds.length === 0) throw new FeatureError("Select the bodies or sketches to pattern");
  const bodies = listedBodies(state, bodyIds);
  // The first instance is the source itself, which stays as it is, so a count of 4 adds three
  // copies.
  const [, ...copies] = patternInstances(pattern, (ref) => resolveAxis(context, state, ref));

  for (const [position, body] of bodies.entries()) {
    // Passed as a function, so bounds are measured only for instances that ask for a centre.
    const centre = () => vecMidpoint(...context.boundsOf(body.shape));
    for (const { place, steps } of copies) {
      const names = {
        id: patternCopyId(id, copyNumber(step, body.id, position), place),
        name: `${body.name} (${placeText(place)})`,
      };
      addTransformedCopy(context, state, id, body, steps(centre), names, step.copySeats ?? {});
    }
  }
  for (const [position, sketchId] of listedOnce(sketchIds, "sketch").entries()) {
    const { feature, evaluated } = requireSketchStep(state, sketchId);
    const outlines = evaluated.profiles.flatMap(({ outline }) => outline);
    const centre = outlines.length > 0 ? vecMean(outlines) : evaluated.frame.origin;
    for (const [copy, { place, steps }] of copies.entries()) {
      const frame = transformFrame(composePlacements(steps(() => centre)), evaluated.frame);
      // Sketches are numbered in blocks of a thousand, so copies of the second listed sketch count
      // from 1000 upwards.
      const index = 1000 * position + sketchNumber(step, place, copy);
      // Copy 0 is the second instance, hence the suffix "2".
      deriveSketch(context, state, { featureId: id, index }, feature, frame, String(copy + 2));
    }
  }
}

/**
 * Counts from one and drops trailing zeros: [2, 0, 0] reads "3" and [0, 1, 0] reads "1, 2".
 */
const placeText = (place: GridPlace): string =>
  place
    .slice(0, place.findLastIndex((index) => index > 0) + 1)
    .map((index) => index + 1)
    .join(", ");
