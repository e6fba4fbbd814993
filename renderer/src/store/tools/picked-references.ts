import { roundPoint } from "#foundation/basics/math/round3.ts";
import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt, faceRefAt, findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import { sketchProfileRef, type ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import type { AxisRef } from "#foundation/model/references/axis-refs.ts";
import { constructionRefOf } from "#foundation/model/references/construction-refs.ts";
import {
  isPlanarFaceRef,
  isStraightOrRound,
  type EdgeRef,
  type FaceRef,
} from "#foundation/model/references/face-and-edge-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { creatingFeatureOf } from "#foundation/model/references/topology-keys.ts";

import type { DraftPick } from "./draft-pick.ts";
import { lastPickPoint } from "./pick-point.ts";

/** In millimetres. */
const ON_FACE = 0.01;

// A pick as the reference that a step stores; null when it is something else, or no longer evaluated.

export const pickedFaceRef = (pick: DraftPick, evaluation: EvaluationResult): FaceRef | null =>
  pick.kind === "face" ? faceRefAt(evaluation, pick.bodyId, pick.faceKey) : null;

export const pickedEdgeRef = (pick: DraftPick, evaluation: EvaluationResult): EdgeRef | null =>
  pick.kind === "edge" ? edgeRefAt(evaluation, pick.bodyId, pick.edgeKey) : null;

/** A sketch profile or a flat face. */
export function pickedProfile(pick: DraftPick, evaluation: EvaluationResult): ExtrudeProfile | null {
  if (pick.kind === "sketchProfile") return sketchProfileRef(pick.featureId, pick.regionKey);
  const face = pickedFaceRef(pick, evaluation);
  return face && isPlanarFaceRef(face) ? { kind: "face", face } : null;
}

/** A flat face or a construction plane. */
export function pickPlaneReference(pick: DraftPick, evaluation: EvaluationResult): PlaneRef | null {
  const datum = pick.kind === "datum" && constructionRefOf(evaluation, pick.featureId);
  if (datum) return "frame" in datum ? datum : null;
  const face = pick.kind === "face" ? clickedFaceRef(pick, evaluation) : null;
  return face && isPlanarFaceRef(face) ? { kind: "face", face } : null;
}

/**
 * For steps that need no more than the plane of the face. Nothing else of theirs tells which part of it was meant if it is
 * flush with the face of another step and they part later.
 */
export function clickedFaceRef(
  pick: Extract<DraftPick, { kind: "face" }>,
  evaluation: EvaluationResult,
): FaceRef | null {
  const { bodyId, faceKey, point = lastPickPoint(bodyId, evaluation) } = pick;
  const ref = faceRefAt(evaluation, bodyId, faceKey);
  const body = findBody(evaluation, bodyId);
  const face = ref && body && findFace(body, ref.key);
  if (!ref || !face?.normal || !point) return ref;
  const step = creatingFeatureOf(face.key);
  const isFlush = face.aliases.some((name) => creatingFeatureOf(name) !== step);
  // The last click may have been on another face of the body.
  const isOnFace = Math.abs(vecDot(vecSub(point, face.centroid), face.normal)) < ON_FACE;
  return isFlush && isOnFace ? { ...ref, signature: { ...ref.signature, clicked: roundPoint(point, 6) } } : ref;
}

/** A world or construction axis, a sketch line, or an edge of a curve that suits. */
export function pickAxisReference(
  pick: DraftPick,
  evaluation: EvaluationResult,
  suits: (edge: EdgeRef["signature"]) => boolean = isStraightOrRound,
): AxisRef | null {
  if (pick.kind === "worldAxis") return { kind: "world", axis: pick.axis };
  if (pick.kind === "sketchLine") return { kind: "sketchLine", featureId: pick.featureId, entityId: pick.entityId };
  const datum = pick.kind === "datum" && constructionRefOf(evaluation, pick.featureId);
  if (datum) return "line" in datum ? datum : null;
  const edge = pickedEdgeRef(pick, evaluation);
  return edge && suits(edge.signature) ? { kind: "edge", edge } : null;
}
