import {
  closestLineParameter,
  distanceToSegment,
  vecAt,
  vecCross,
  vecLength,
  vecMean,
  vecMix,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { edgeSide } from "#foundation/model/references/topology-keys.ts";
import type { SelectionItemOf } from "#foundation/model/selection/selection-item.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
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

/**
 * The edge of the body that an edge of the preview is, or is left of. The pieces of an interrupted edge are numbered by
 * their places, so they get other numbers there as soon as one of them is rounded.
 */
function keyBeforeBlend(edges: readonly ResultEdge[], { key, midpoint }: ResultEdge): string {
  const side = edgeSide(key);
  let nearest = key;
  let least = Infinity;
  for (const edge of edges) {
    const distance = edgeSide(edge.key) === side ? distanceToEdge(midpoint, edge) : Infinity;
    if (distance < least) [nearest, least] = [edge.key, distance];
  }
  return nearest;
}

/** The key of the edge that is still to be seen where the click met the preview. */
export function clickedEdge(
  tool: BlendTool,
  pick: SelectionItemOf<"face" | "edge">,
  evaluation: EvaluationResult,
): string | null {
  if (pick.kind === "face") return null;
  const body = findBody(evaluation, pick.bodyId);
  const shown = tool.previewEvaluation && findBody(tool.previewEvaluation, pick.bodyId);
  const edge = shown && findEdge(shown, pick.edgeKey);
  return body && edge ? keyBeforeBlend(body.edges, edge) : pick.edgeKey;
}

/** Those edges of the preview that are picked, but not rounded yet. Asked for at each move of the pointer. */
export const pickedEdgesIn = rememberLast(
  (shown: ResultBody, body: ResultBody, picked: BlendTool["edges"]): readonly ResultEdge[] => {
    const keys = new Set(picked.map(({ key }) => key));
    const sides = new Set([...keys].map(edgeSide));
    const isPiece = ({ key }: ResultEdge): boolean => sides.has(edgeSide(key));
    const pieces = body.edges.filter(isPiece);
    return shown.edges.filter((edge) => isPiece(edge) && keys.has(keyBeforeBlend(pieces, edge)));
  },
);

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

const distanceToEdge = (point: Vec3, edge: ResultEdge): number =>
  leastOf(edge, (from, to) => distanceToSegment(point, from, to));

/**
 * The key of the picked edge that the ray passes beside the body. Seen from there, its round leaves a gap where the edge
 * was, which is never wider than half its size.
 */
export function edgeInGap(tool: BlendTool, { origin, direction }: Ray, evaluation: EvaluationResult): string | null {
  const body = findBody(evaluation, tool.bodyId);
  const distanceOf = (key: string): number => {
    const edge = body && findEdge(body, key);
    if (!edge) return Infinity;
    return leastOf(edge, (from, to) => {
      const share = closestLineParameter(from, vecSub(to, from), origin, direction);
      const point = vecMix(from, to, Math.min(1, Math.max(0, share)));
      return vecLength(vecCross(vecSub(point, origin), direction));
    });
  };
  return tool.edges.find(({ key }) => distanceOf(key) <= tool.size / 2)?.key ?? null;
}

/** Of its straight pieces. */
function leastOf({ segments }: ResultEdge, measure: (from: Vec3, to: Vec3) => number): number {
  let least = Infinity;
  for (let at = 0; 3 * at < segments.length; at += 2) {
    least = Math.min(least, measure(vecAt(segments, at), vecAt(segments, at + 1)));
  }
  return least;
}
