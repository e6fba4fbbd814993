import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecAcross, vecAdd, vecDot, vecLength, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { GearFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import { gearPairDiagnostics } from "#foundation/model/maker/gear-pair.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

import { isMakerStep } from "../maker-step.ts";

import { placedFrame, type GeneratorDraft } from "./draft.ts";
import { MAX_TEETH, MIN_TEETH } from "./kinds/gear.ts";
import { numbersOf } from "./part-kind.ts";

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

/** Twice the teeth, and in mesh. */
export function matingGearDraft(gear: GearFeature, evaluation: EvaluationResult): GeneratorDraft {
  const { module, pressureAngle, faceWidth, backlash, bore, plane, center, rotation, flip } = gear;
  const teeth = clamp(2 * gear.teeth, MIN_TEETH, MAX_TEETH);
  const params = { module, teeth, pressureAngle, profileShift: 0, faceWidth, backlash, bore };
  const side = flip && { flip, sideLocked: true };
  const draft = { kind: "gear", plane, center, rotation, ...side, operation: "new", params, meshesWith: gear } as const;
  return inMesh(draft, evaluation);
}

/** At the working distance from its mate, and turned so that the mate's tooth stands in a gap. */
export function inMesh(draft: GeneratorDraft, evaluation: EvaluationResult): GeneratorDraft {
  const { meshesWith: mate, params } = draft;
  if (!mate) return draft;
  const frame = placedFrame(evaluation, mate);
  const teeth = numbersOf(params)("teeth");
  const distance = gearPairDiagnostics(mate, { ...mate, teeth, profileShift: 0 }).workingCenterDistance;
  return withFields(draft, {
    center: frame ? vecAdd(frame.origin, vecScale(frame.u, distance)) : mate.center,
    rotation: mate.rotation + 180 + 180 / teeth,
  });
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
