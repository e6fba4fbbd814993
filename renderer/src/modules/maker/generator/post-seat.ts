import { vecDistance, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { circleCentre, isWholeCircleEdge } from "#foundation/model/evaluation/circle-centre.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { cylinderOfFace } from "#foundation/model/evaluation/face-cylinder.ts";
import { faceRefAt, findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { intersectRayPlane } from "#foundation/viewing/camera/screen-rays.ts";
import type { PlaceOnPlane } from "#store/tools/draft-on-plane.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";

import { placeOf, reachOf, rimsOf } from "./hole-seat.ts";

/** The place around a post whose side is clicked: where it rises from a flat face. A rounded corner is no post. */
export function seatAroundPost(evaluation: EvaluationResult, pick: DraftPick): PlaceOnPlane | null {
  const body = pick.kind === "face" && findBody(evaluation, pick.bodyId);
  const side = body && findFace(body, pick.faceKey);
  if (!body || !side) return null;
  const post = cylinderOfFace(body, side);
  const isWhole = side.edgeIndices.some((index) => body.edges[index] && isWholeCircleEdge(body.edges[index]));
  if (!post?.convex || !isWhole) return null;
  const foot = rimsOf(body, side, post.axis).find(
    ({ center, normal }) => vecDot(vecSub(side.centroid, center), normal) > 0,
  );
  return foot ? placeOf(evaluation, body, foot) : null;
}

/** The round end of a post or a screw, or the floor of a hole. */
interface RoundEnd {
  readonly normal: Vec3;
  readonly center: Vec3;
  /** With the bevel around it. */
  readonly width: number;
  readonly isPost: boolean;
}

/** Which may also be clicked on its rim or its bevel; null where there is none, or a wider one. */
export function seatOnEnd(
  evaluation: EvaluationResult,
  pick: DraftPick,
  widest: number,
): { readonly place: PlaceOnPlane; readonly postWidth: number | undefined } | null {
  if ((pick.kind !== "face" && pick.kind !== "edge") || !pick.ray) return null;
  const { origin, direction } = pick.ray;
  const body = findBody(evaluation, pick.bodyId);
  if (body && pick.kind === "face" && findFace(body, pick.faceKey)?.surface === "cylinder") return null;
  const reach = reachOf(evaluation, pick, pick.ray);
  for (const candidate of body?.faces ?? []) {
    const end = body && roundEnd(body, candidate, widest);
    if (!end || vecDot(end.normal, direction) >= 0) continue;
    const hit = intersectRayPlane(origin, direction, end.center, end.normal);
    const isMeant = hit && vecDistance(hit, end.center) <= end.width / 2 && vecDistance(hit, origin) <= reach;
    const face = isMeant && faceRefAt(evaluation, pick.bodyId, candidate.key, "withoutCounter");
    if (face) return { place: { plane: { kind: "face", face }, center: end.center }, postWidth: postWidthOf(end) };
  }
  return null;
}

/** Of the post on whose end a part is put that was begun there. */
export function postWidthAt(evaluation: EvaluationResult, { plane }: PlaceOnPlane): number | undefined {
  const body = plane.kind === "face" && findBody(evaluation, plane.face.bodyId);
  const face = body && findFace(body, plane.face.key);
  return face ? postWidthOf(roundEnd(body, face)) : undefined;
}

const postWidthOf = (end: RoundEnd | null): number | undefined => (end?.isPost ? end.width : undefined);

function roundEnd({ faces, edges }: ResultBody, face: ResultFace, widest = Infinity): RoundEnd | null {
  const { surface, normal } = face;
  if (surface !== "plane" || !normal) return null;
  const circlesOf = ({ edgeIndices }: ResultFace): readonly ResultEdge[] =>
    edgeIndices.flatMap((index) => edges[index] ?? []).toSorted((a, b) => (b.radius ?? 0) - (a.radius ?? 0));
  const [rim, ...others] = circlesOf(face);
  const center = rim && isWholeCircleEdge(rim) ? circleCentre(rim) : null;
  const side = rim?.faceIndices.map((index) => faces[index]).find((other) => other !== face);
  if (!rim?.radius || !center || !side || 2 * rim.radius > widest) return null;
  const { radius } = rim;
  // The largest circle may also be a hole's, and then lies within the face.
  if (others.some(({ midpoint }) => vecDistance(midpoint, center) > radius)) return null;
  const isPost = vecDot(vecSub(side.centroid, center), normal) < 0;
  return { normal, center, width: 2 * Math.max(radius, isPost ? (circlesOf(side)[0]?.radius ?? 0) : 0), isPost };
}
