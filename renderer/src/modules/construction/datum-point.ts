/*
 * Turns a clicked edge or mesh into a reference to a point, and finds where such a reference lies
 * so that a cross can be drawn there. The reference keeps the edge and not just coordinates.
 * Positions are for display and fall back on what the reference itself stores when the edge can't
 * be found.
 */
import { vecAcross, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { circleCentre } from "#foundation/model/evaluation/circle-centre.ts";
import { edgeEnds } from "#foundation/model/evaluation/edge-points.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findEdge } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import type { PointRef } from "#foundation/model/feature-kinds/construction/datum-point.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { crosshairLines } from "#store/tools/crosshair-lines.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftGuides } from "#store/tools/draft-tool.ts";
import { pickedEdgeRef } from "#store/tools/picked-references.ts";

import { pickMeshVertex } from "./mesh-datums/mesh-picks.ts";

const CROSS_HALF_SIZE = 2;

/** The centre of a circle, the end or the middle of another edge, or a corner of a mesh. */
export function pickDatumPoint(pick: DraftPick, evaluation: EvaluationResult): PointRef | null {
  if (pick.kind !== "edge") return pickMeshVertex(pick);
  const edge = pickedEdgeRef(pick, evaluation);
  if (!edge) return null;
  if (edge.signature.curve === "circle") return { kind: "circleCenter", edge };
  const { ray } = pick;
  // Without a ray, or with fewer than the six numbers that two points take, the ends can't be
  // compared and the midpoint is used.
  const segments = edgeOf(evaluation, edge)?.segments;
  if (!ray || !segments || segments.length < 6) return { kind: "edgeMid", edge };
  const offRay = (point: Vec3): number => vecLength(vecAcross(vecSub(point, ray.origin), ray.direction));
  const [start, end] = edgeEnds(segments);
  const near = offRay(start) <= offRay(end) ? start : end;
  // The point closest to the ray wins, and a tie goes to the end. On an edge from x = 0 to 40, a
  // click at 38 is 2 from the end and 18 from the middle, so the end is taken.
  return offRay(near) <= offRay(edge.signature.midpoint) ? { kind: "edgeEnd", edge, near } : { kind: "edgeMid", edge };
}

export const pointPrompt = (picked: number, needed: number): string =>
  `Click point ${picked + 1} of ${needed}: a vertex (near an edge end), an edge midpoint, a circle centre or a mesh corner.`;

export const pointCrosses = (evaluation: EvaluationResult, points: readonly PointRef[]): DraftGuides["lines"] =>
  points.flatMap((point) => crosshairLines(datumPointPosition(evaluation, point), CROSS_HALF_SIZE));

function datumPointPosition(evaluation: EvaluationResult, ref: PointRef): Vec3 {
  if ("point" in ref) return ref.point;
  if (ref.kind === "edgeEnd") return ref.near;
  const edge = ref.kind === "circleCenter" && edgeOf(evaluation, ref.edge);
  // Reached for an edge's midpoint, and for a circle whose edge is gone or yields no centre.
  return (edge && circleCentre(edge)) || ref.edge.signature.midpoint;
}

function edgeOf(evaluation: EvaluationResult, { bodyId, key }: EdgeRef): ResultEdge | undefined {
  const body = findBody(evaluation, bodyId);
  return body && findEdge(body, key);
}
