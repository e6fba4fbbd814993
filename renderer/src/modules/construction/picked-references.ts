/*
 * Turns a pick into a reference to a plane, an axis, an edge or a cylindrical face, with the
 * evaluation as the first argument. Faces and edges are looked up by body and key, construction
 * features by id, and what is found must pass a test of its shape. World axes and sketch lines
 * need no lookup. Null means that the pick doesn't fit.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt, faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { AxisRef } from "#foundation/model/references/axis-refs.ts";
import { constructionRefOf } from "#foundation/model/references/construction-refs.ts";
import { isPlanarFaceRef, type EdgeRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";

export function pickPlaneReference(evaluation: EvaluationResult, pick: DraftPick): PlaneRef | null {
  const face = pick.kind === "face" && faceRefAt(evaluation, pick.bodyId, pick.faceKey);
  // A face that isn't planar ends here as null; only a pick that found no face goes on to the
  // datum test.
  if (face) return isPlanarFaceRef(face) ? { kind: "face", face } : null;
  const datum = pick.kind === "datum" && constructionRefOf(evaluation, pick.featureId);
  // Construction references are told apart by their fields: one with a frame counts as a plane,
  // one with a line as an axis.
  return datum && "frame" in datum ? datum : null;
}

export function pickAxisReference(evaluation: EvaluationResult, pick: DraftPick): AxisRef | null {
  if (pick.kind === "worldAxis") return { kind: "world", axis: pick.axis };
  if (pick.kind === "sketchLine") return { kind: "sketchLine", featureId: pick.featureId, entityId: pick.entityId };
  const edge = pickAxisEdge(evaluation, pick);
  if (edge) return { kind: "edge", edge };
  const datum = pick.kind === "datum" && constructionRefOf(evaluation, pick.featureId);
  return datum && "line" in datum ? datum : null;
}

/** A straight or circular edge. */
export function pickAxisEdge(evaluation: EvaluationResult, pick: DraftPick): EdgeRef | null {
  const edge = pick.kind === "edge" ? edgeRefAt(evaluation, pick.bodyId, pick.edgeKey) : null;
  // Without an edge both comparisons see undefined, so a pick of another kind gives null too.
  return edge?.signature.curve === "line" || edge?.signature.curve === "circle" ? edge : null;
}

export function pickCylinderFace(evaluation: EvaluationResult, pick: DraftPick): FaceRef | null {
  const face = pick.kind === "face" ? faceRefAt(evaluation, pick.bodyId, pick.faceKey) : null;
  return face?.signature.surface === "cylinder" ? face : null;
}
