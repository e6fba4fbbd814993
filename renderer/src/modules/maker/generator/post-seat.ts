import { vecDistance, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isSmoothBeside } from "#foundation/geometry/smooth-neighbour.ts";
import { circleCentre, isWholeCircleEdge } from "#foundation/model/evaluation/circle-centre.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { cylinderOfFace } from "#foundation/model/evaluation/face-cylinder.ts";
import { faceRefAt, findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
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

const SAME_PLACE = 1e-3;

/** The round end of a post or a screw, or the floor of a hole. */
interface RoundEnd {
  readonly normal: Vec3;
  readonly center: Vec3;
  /** With the bevel around it. */
  readonly width: number;
  readonly isPost: boolean;
  /** The end of a post in a wall may be a part of the wall's face. */
  readonly isWholeFace: boolean;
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
    const { normal, centroid } = candidate;
    if (!body || !normal || vecDot(normal, direction) >= 0) continue;
    const hit = intersectRayPlane(origin, direction, centroid, normal);
    if (!hit || vecDistance(hit, origin) > reach) continue;
    const end = roundEnds(body, candidate, widest).find(({ center, width }) => vecDistance(hit, center) <= width / 2);
    const face = end && faceRefAt(evaluation, pick.bodyId, candidate.key, "withoutCounter");
    if (face) return { place: { plane: { kind: "face", face }, center: end.center }, postWidth: postWidthOf(end) };
  }
  return null;
}

/** The round end on which a part is put that was begun there. */
export function endAt(
  evaluation: EvaluationResult,
  { plane }: PlaceOnPlane,
): { readonly center: Vec3; readonly postWidth: number | undefined } | null {
  const body = plane.kind === "face" && findBody(evaluation, plane.face.bodyId);
  const face = body && findFace(body, plane.face.key);
  const end = face && roundEnds(body, face).find(({ isWholeFace }) => isWholeFace);
  return end ? { center: end.center, postWidth: postWidthOf(end) } : null;
}

const postWidthOf = ({ isPost, width }: RoundEnd): number | undefined => (isPost ? width : undefined);

function roundEnds(body: ResultBody, face: ResultFace, widest = Infinity): readonly RoundEnd[] {
  const { surface, normal } = face;
  if (surface !== "plane" || !normal) return [];
  const edgesOf = ({ edgeIndices }: ResultFace) => edgeIndices.flatMap((index) => body.edges[index] ?? []);
  const edges = edgesOf(face);
  return edges.flatMap((rim) => {
    const { radius } = rim;
    const center = radius === null || 2 * radius > widest ? null : circleCentre(rim);
    const side = rim.faceIndices.map((index) => body.faces[index]).find((other) => other !== face);
    if (radius === null || !center || !side) return [];
    const isPost = vecDot(vecSub(side.centroid, center), normal) < 0;
    // A whole circle may also be a hole's, and then lies within the face.
    const isWholeFace = edges.every(({ midpoint }) => vecDistance(midpoint, center) <= radius + SAME_PLACE);
    const isRound = isWholeCircleEdge(rim) ? isWholeFace : isPost && isPostInWall(body, side);
    const widestRim = isPost ? Math.max(...edgesOf(side).map((edge) => edge.radius ?? 0)) : 0;
    return isRound ? { normal, center, width: 2 * Math.max(radius, widestRim), isPost, isWholeFace } : [];
  });
}

/** Rounded corners, too, have a part of a circle. */
function isPostInWall(body: ResultBody, side: ResultFace): boolean {
  const post = cylinderAt(body, side);
  if (!post?.convex) return false;
  const beside = side.edgeIndices.flatMap((index) => body.edges[index]?.faceIndices ?? []);
  return !beside.some((index) => {
    const face = body.faces[index];
    if (!face || face === side) return false;
    const { normal, centroid } = face;
    const other = normal
      ? ({ type: "plane", normal, offset: vecDot(centroid, normal) } as const)
      : cylinderAt(body, face);
    return other !== null && isSmoothBeside(post, other);
  });
}

function cylinderAt(body: ResultBody, face: ResultFace) {
  const cylinder = cylinderOfFace(body, face);
  return cylinder && ({ ...cylinder, type: "cylinder", point: cylinder.center } as const);
}
