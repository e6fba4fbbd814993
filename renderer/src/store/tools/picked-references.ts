import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt, faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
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

import type { DraftPick } from "./draft-pick.ts";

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
export function pickedPlane(pick: DraftPick, evaluation: EvaluationResult): PlaneRef | null {
  const datum = pick.kind === "datum" && constructionRefOf(evaluation, pick.featureId);
  if (datum) return "frame" in datum ? datum : null;
  const face = pickedFaceRef(pick, evaluation);
  return face && isPlanarFaceRef(face) ? { kind: "face", face } : null;
}

/** A world or construction axis, a sketch line, or an edge of a curve that suits. */
export function pickedAxis(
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
