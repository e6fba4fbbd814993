import { vecCross, vecDistance, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { circleCentre, isWholeCircleEdge } from "#foundation/model/evaluation/circle-centre.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { cylinderOfFace } from "#foundation/model/evaluation/face-cylinder.ts";
import { faceRefAt, findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { intersectRayPlane, type Ray } from "#foundation/viewing/camera/screen-rays.ts";
import type { PlaceOnPlane } from "#store/tools/draft-on-plane.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";

const COAXIAL = 1e-2;
const SAME_PLACE = 1e-3;
/** Of a part's width: its thread doesn't go into narrower holes, so it isn't meant for them. */
const LEAST_BORE = 0.4;
/** Of a part's width: a wider mouth is that of a funnel, not of a countersink. */
const WIDEST_MOUTH = 2;

/** A circle at which a hole meets a flat face across its axis. */
interface Rim {
  readonly edge: ResultEdge;
  readonly face: ResultFace;
  readonly center: Vec3;
  /** Of the face. */
  readonly normal: Vec3;
}

/**
 * Where a screw, nut or washer of this width goes that is clicked into a hole, or so near to one that it would cover
 * it. Null where there is no such hole, or where it has no flat rim on that side.
 */
export function seatInHole(evaluation: EvaluationResult, pick: DraftPick, width: number): PlaceOnPlane | null {
  if (pick.kind !== "face" && pick.kind !== "edge" && pick.kind !== "sketchProfile") return null;
  const covered = pick.ray && seatUnderRay(evaluation, pick.ray, width, reachOf(evaluation, pick, pick.ray));
  if (covered) return covered;
  const body = pick.kind !== "sketchProfile" && findBody(evaluation, pick.bodyId);
  if (!body) return null;
  const walls =
    pick.kind === "face"
      ? [findFace(body, pick.faceKey)]
      : (findEdge(body, pick.edgeKey)?.faceIndices.map((index) => body.faces[index]) ?? []);
  for (const wall of walls) {
    const seat = wall && seatOfWall(evaluation, body, wall, pick.ray);
    if (seat) return seat;
  }
  return null;
}

/** In the nearest hole that the ray leads into and the part doesn't fall through. */
export function seatUnderRay(
  evaluation: EvaluationResult,
  { origin, direction }: Ray,
  width: number,
  reach = Infinity,
): PlaceOnPlane | null {
  let seat: PlaceOnPlane | null = null;
  let nearest = reach;
  for (const body of evaluation.bodies) {
    for (const edge of body.edges) {
      const mouth = 2 * (edge.radius ?? 0);
      const bore = boreBehind(body, edge);
      const isMeant = bore < width && bore > LEAST_BORE * width && mouth < WIDEST_MOUTH * width;
      const rim = isMeant ? rimOfHole(body, edge) : null;
      if (!rim || vecDot(rim.normal, direction) >= 0) continue;
      const hit = intersectRayPlane(origin, direction, rim.center, rim.normal);
      const distance = hit ? vecDistance(hit, origin) : Infinity;
      if (!hit || distance >= nearest || vecDistance(hit, rim.center) > Math.max(width, mouth) / 2) continue;
      seat = placeOf(evaluation, body, rim);
      nearest = distance;
    }
  }
  return seat;
}

/** How wide the hole is, which a countersink makes narrower than its rim. */
function boreBehind(body: ResultBody, edge: ResultEdge): number {
  const cone = edge.faceIndices.map((index) => body.faces[index]).find((face) => face?.surface === "cone");
  const radii = cone?.edgeIndices.map((index) => body.edges[index]?.radius ?? Infinity) ?? [];
  return 2 * Math.min(edge.radius ?? 0, ...radii);
}

/** How far along the ray the pick lies at most: holes behind it aren't meant. */
export function reachOf(evaluation: EvaluationResult, pick: DraftPick, { origin, direction }: Ray): number {
  if (pick.kind === "face" && pick.point) return vecDistance(pick.point, origin) + SAME_PLACE;
  const body = pick.kind === "edge" && findBody(evaluation, pick.bodyId);
  const edge = body && findEdge(body, pick.edgeKey);
  return edge ? vecDot(vecSub(edge.midpoint, origin), direction) + edge.length / 2 : Infinity;
}

function rimOfHole(body: ResultBody, edge: ResultEdge): Rim | null {
  const center = isWholeCircleEdge(edge) && circleCentre(edge);
  const sides = edge.faceIndices.map((index) => body.faces[index]);
  const face = sides.find((side) => side?.surface === "plane");
  const wall = sides.find((side) => side !== face);
  if (!center || !face?.normal || !wall) return null;
  // The wall of a post rises above its foot, and the flat top of a post lies within its rim.
  const sinks = vecDot(vecSub(wall.centroid, center), face.normal) < 0;
  const liesAround = face.edgeIndices
    .map((index) => body.edges[index])
    .some((other) => other && vecDistance(other.midpoint, center) > (edge.radius ?? 0) + SAME_PLACE);
  return sinks && liesAround ? { edge, face, center, normal: face.normal } : null;
}

export function placeOf(
  evaluation: EvaluationResult,
  body: ResultBody,
  { face: { key }, center }: Rim,
): PlaceOnPlane | null {
  const face = faceRefAt(evaluation, body.id, key, "withoutCounter");
  return face && { plane: { kind: "face", face }, center };
}

/** Of a hole that the part may be too small for. */
function seatOfWall(evaluation: EvaluationResult, body: ResultBody, wall: ResultFace, ray?: Ray): PlaceOnPlane | null {
  const hole = cylinderOfFace(body, wall);
  if (!hole || hole.convex) return null;
  const rims = rimsOf(body, wall, hole.axis).filter(({ normal }) => !ray || vecDot(normal, ray.direction) < 0);
  const mouth = rims.find(({ center, normal }) => vecDot(vecSub(center, wall.centroid), normal) > 0);
  const seat = rims.find((rim) => rim !== mouth && isStep(body, rim)) ?? mouth;
  return seat ? placeOf(evaluation, body, seat) : null;
}

export const rimsOf = (body: ResultBody, wall: ResultFace, axis: Vec3): readonly Rim[] =>
  wall.edgeIndices.flatMap((index): Rim | [] => {
    const edge = body.edges[index];
    const center = edge && circleCentre(edge);
    const face = edge?.faceIndices.map((at) => body.faces[at]).find((other) => other !== wall);
    const isFlat = face?.surface === "plane" && face.normal && vecLength(vecCross(face.normal, axis)) < COAXIAL;
    return edge && center && isFlat && face.normal ? { edge, face, center, normal: face.normal } : [];
  });

/** The step at the bottom of a counterbore, on which a head rests. */
const isStep = (body: ResultBody, { edge, face, center }: Rim): boolean =>
  face.edgeIndices
    .map((index) => body.edges[index])
    .some((other) => {
      const middle = other && other !== edge && circleCentre(other);
      return middle && vecDistance(middle, center) < COAXIAL && (other.radius ?? Infinity) < (edge.radius ?? 0);
    });
