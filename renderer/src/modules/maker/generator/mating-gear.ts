import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecAcross, vecAdd, vecDot, vecLength, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { GearFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import { gearPairDiagnostics } from "#foundation/model/maker/gear-pair.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

import { isMakerStep } from "../maker-step.ts";

import { placedFrame, type GeneratorDraft } from "./draft.ts";
import { MAX_TEETH, MIN_TEETH } from "./kinds/gear.ts";

/** The gear whose step or body is all that is selected. */
export function findSelectedGear({
  selection: [item, another],
  features,
  evaluation,
}: DraftSource): GearFeature | null {
  if (another || (item?.kind !== "feature" && item?.kind !== "body")) return null;
  const id = item.kind === "feature" ? item.featureId : findBody(evaluation, item.bodyId)?.createdBy;
  const step = features.find((feature) => feature.id === id);
  return step && isMakerStep(step, "gear") ? step : null;
}

/** Twice the teeth, at the working distance, and turned so that the first gear's tooth stands in a gap. */
export function matingGearDraft(gear: GearFeature, evaluation: EvaluationResult): GeneratorDraft {
  const { module, pressureAngle, faceWidth, backlash, bore, plane, flip } = gear;
  const teeth = clamp(2 * gear.teeth, MIN_TEETH, MAX_TEETH);
  const params = { module, teeth, pressureAngle, profileShift: 0, faceWidth, backlash, bore };
  const distance = gearPairDiagnostics(gear, params).workingCenterDistance;
  const frame = placedFrame(evaluation, gear);
  return {
    kind: "gear",
    plane,
    center: frame ? vecAdd(frame.origin, vecScale(frame.u, distance)) : gear.center,
    rotation: gear.rotation + 180 + 180 / teeth,
    ...(flip && { flip, sideLocked: true }),
    operation: "new",
    params,
  };
}

/** Between the axes of two gears; none unless they are parallel. */
export function placedDistance(
  evaluation: EvaluationResult,
  first: GearFeature,
  second: GearFeature,
): number | undefined {
  const [a, b] = [placedFrame(evaluation, first), placedFrame(evaluation, second)];
  if (!a || !b || Math.abs(vecDot(a.n, b.n)) < 1 - 1e-6) return undefined;
  return vecLength(vecAcross(vecSub(b.origin, a.origin), a.n));
}
