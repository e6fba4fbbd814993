import { vecAt, vecDistance, vecDot, vecMean, vecMix, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { SelectionItemOf } from "#foundation/model/selection/selection-item.ts";
import { PREVIEW_FACE_PREFIX } from "#view/handles/feature-tool.ts";

import type { BlendTool } from "./state.ts";

const FACE_SAMPLES = 8;
/** In sizes: a round that lies farther from every picked edge was made by a rule. */
const BLEND_REACH = 2;

/** The key of the picked edge whose place the clicked round or bevel has taken in the preview. */
export function edgeUnderBlend(
  tool: BlendTool,
  pick: SelectionItemOf<"face" | "edge">,
  evaluation: EvaluationResult,
): string | null {
  const body = findBody(evaluation, tool.bodyId);
  const shown = tool.previewEvaluation && findBody(tool.previewEvaluation, pick.bodyId);
  const blend = shown && facesAt(shown, pick).find(({ key }) => key.startsWith(PREVIEW_FACE_PREFIX));
  if (!body || !blend) return null;
  const samples = pointsOf(shown, blend);
  const { size, radius2 = 0, distance2 = 0, rules = [] } = tool;
  let nearest: string | null = null;
  let least = rules.length > 0 ? BLEND_REACH * Math.max(size, radius2, distance2) : Infinity;
  for (const { key } of tool.edges) {
    const edge = findEdge(body, key);
    const distance = edge ? Math.max(...samples.map((point) => distanceToEdge(point, edge))) : Infinity;
    if (distance < least) [nearest, least] = [key, distance];
  }
  return nearest;
}

/** A small round is mostly hit at its rim, unless that is what is left of an edge of the body. */
function facesAt(body: ResultBody, pick: SelectionItemOf<"face" | "edge">): readonly ResultFace[] {
  if (pick.kind === "face") return [findFace(body, pick.faceKey) ?? []].flat();
  return findEdge(body, pick.edgeKey)?.faceIndices.flatMap((index) => body.faces[index] ?? []) ?? [];
}

function pointsOf({ mesh }: ResultBody, { triangleStart, triangleCount }: ResultFace): readonly Vec3[] {
  return Array.from({ length: FACE_SAMPLES }, (_, index) => {
    const at = 3 * (triangleStart + Math.floor((index * triangleCount) / FACE_SAMPLES));
    return vecMean([0, 1, 2].map((corner) => vecAt(mesh.positions, mesh.indices[at + corner] ?? 0)));
  });
}

function distanceToEdge(point: Vec3, { segments }: ResultEdge): number {
  let least = Infinity;
  for (let at = 0; 3 * at < segments.length; at += 2) {
    const [from, to] = [vecAt(segments, at), vecAt(segments, at + 1)];
    const along = vecSub(to, from);
    const share = vecDot(vecSub(point, from), along) / (vecDot(along, along) || 1);
    least = Math.min(least, vecDistance(point, vecMix(from, to, Math.min(1, Math.max(0, share)))));
  }
  return least;
}
