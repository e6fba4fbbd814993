import { clamp } from "#foundation/basics/math/clamp.ts";
import { angleOf } from "#foundation/basics/math/direction.ts";
import {
  vecAcross,
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { boundsCentre } from "#foundation/model/evaluation/visible-bounds.ts";
import type { GearFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import { gearPairDiagnostics } from "#foundation/model/maker/gear-pair.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

import { isMakerStep } from "../maker-step.ts";

import { placedFrame, type GeneratorDraft } from "./draft.ts";
import { MAX_TEETH, MIN_TEETH } from "./kinds/gear.ts";
import { numbersOf } from "./part-kind.ts";
import { standingGear } from "./standing-gear.ts";

/** Where a mate may stand, in turns about the gear: where its own axis points, opposite, then on either side. */
const SIDES = [0, 1 / 2, 1 / 4, 3 / 4];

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

/** Twice the teeth, and in mesh; beside the gears that are there, so that pair by pair a train can be made. */
export function matingGearDraft(
  step: GearFeature,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[] = [],
): GeneratorDraft {
  const gear = standingGear(step, evaluation);
  const others = features.filter(
    (other): other is GearFeature => isMakerStep(other, "gear") && other.id !== gear.id && !other.suppressed,
  );
  const drafts = SIDES.map((turn) => {
    // Turned by whole teeth, the gear is the same.
    const teeth = Math.round(turn * gear.teeth);
    return draftBeside({ ...gear, rotation: gear.rotation - (teeth * 360) / gear.teeth }, evaluation);
  });
  const free = drafts.find((draft) => !others.some((other) => collides(draft, other, evaluation)));
  return free ?? draftBeside(gear, evaluation);
}

/** Whether both gears lie at the same height and into each other, or so near that they would mesh. */
function collides(draft: GeneratorDraft, other: GearFeature, evaluation: EvaluationResult): boolean {
  const frame = placedFrame(evaluation, draft);
  const body = evaluation.bodies.find(({ createdBy }) => createdBy === other.id);
  if (!frame || !body) return false;
  const number = numbersOf(draft.params);
  const way = vecSub(boundsCentre(body), frame.origin);
  const height = vecDot(way, frame.n) - number("faceWidth") / 2;
  const tips = (other.module * (number("teeth") + other.teeth + 4)) / 2;
  const isLevel = Math.abs(height) < (number("faceWidth") + other.faceWidth) / 2 - 1e-3;
  return isLevel && vecLength(vecAcross(way, frame.n)) < tips;
}

function draftBeside(gear: GearFeature, evaluation: EvaluationResult): GeneratorDraft {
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
  const [a, b] = [first, second].map((gear) => placedFrame(evaluation, standingGear(gear, evaluation)));
  if (!a || !b || Math.abs(vecDot(a.n, b.n)) < 1 - 1e-6) return undefined;
  return vecLength(vecAcross(vecSub(b.origin, a.origin), a.n));
}

/**
 * What to add to the rotation of the first gear, so that its teeth stand in the middle of the second's gaps. Nothing
 * where one lies above the other.
 */
export function turnIntoMesh(evaluation: EvaluationResult, first: GearFeature, second: GearFeature): number {
  const [a, b] = [first, second].map((gear) => placedFrame(evaluation, standingGear(gear, evaluation)));
  if (!a || !b) return 0;
  const height = vecDot(vecSub(b.origin, a.origin), a.n);
  const underside = vecDot(a.n, b.n) < 0 ? height - second.faceWidth : height;
  if (underside >= first.faceWidth || underside + second.faceWidth <= 0) return 0;
  const way = vecAcross(vecSub(b.origin, a.origin), a.n);
  // In teeth, from one of them to the other gear.
  const phaseOf = (tooth: Vec3, towards: Vec3, teeth: number): number =>
    (angleOf([vecDot(tooth, towards), vecDot(vecCross(tooth, towards), a.n)]) * teeth) / (2 * Math.PI);
  const phase = phaseOf(a.u, way, first.teeth) + phaseOf(b.u, vecScale(way, -1), second.teeth) - 1 / 2;
  return ((turnSense(evaluation, first) * 360) / first.teeth) * (phase - Math.round(phase));
}

/** 1 where a larger rotation turns the gear to the left as seen from its top, and -1 where it turns it to the right. */
function turnSense(evaluation: EvaluationResult, gear: GearFeature): number {
  const [frame, turned] = [0, 90].map((more) => placedFrame(evaluation, { ...gear, rotation: gear.rotation + more }));
  return frame && turned ? Math.sign(vecDot(vecCross(frame.u, turned.u), frame.n)) : 1;
}
