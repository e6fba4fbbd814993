import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecCross, vecDot } from "#foundation/basics/math/vec3.ts";
import type { SketchRegions } from "#foundation/model/feature-kinds/modeling/rotate-axis.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { planeCoordinates } from "#foundation/model/references/plane-frame.ts";
import { checkSketchTurn } from "#foundation/sketch-edit/move-geometry/check-sketch-turn.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireSketchStep } from "#kernel/references/require-sketch.ts";

import { evaluateSketchAgain } from "./move-items.ts";

/** Turns single profiles inside their sketch, by degrees. */
export function turnSketchRegions(
  context: KernelContext,
  state: EvaluationState,
  { featureId, regions }: SketchRegions,
  { point, dir }: AxisLine,
  degrees: number,
): void {
  const { feature, evaluated } = requireSketchStep(state, featureId);
  if (degrees === 0) return;
  const { frame } = evaluated;
  // By u and v, not by the normal: in a left-handed frame, such as that of XZ, angles count the other way round.
  const facing = vecDot(dir, vecCross(frame.u, frame.v));
  if (Math.abs(facing) < 1 - 1e-6) {
    throw new FeatureError(
      "A single profile turns in its sketch plane only: pick an axis square to the sketch (or turn the whole sketch)",
    );
  }
  const { u, v } = planeCoordinates(frame, point);
  let turned = feature;
  for (const key of regions) {
    const result = checkSketchTurn(turned, key, [u, v], toRadians(Math.sign(facing) * degrees));
    if (!result.ok) throw new FeatureError(`Turning the profile failed: ${result.reason}`);
    turned = Object.assign({}, turned, result.sketch);
  }
  evaluateSketchAgain(context, state, turned, frame, "Turning the profile");
  // Tied to its sources, projected geometry would be put back where they are by the next step that moves the sketch.
  const { projections: _untied, ...free } = turned;
  state.sketchFeatures.set(featureId, free);
}
