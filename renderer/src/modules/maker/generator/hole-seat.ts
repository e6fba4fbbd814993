import { vecCross, vecDistance, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { circleCentre } from "#foundation/model/evaluation/circle-centre.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { cylinderOfFace } from "#foundation/model/evaluation/face-cylinder.ts";
import { faceRefAt, findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { PlaceOnPlane } from "#store/tools/draft-on-plane.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";

const COAXIAL = 1e-2;

/** A circle at which a hole meets a flat face across its axis. */
interface Rim {
  readonly edge: ResultEdge;
  readonly face: ResultFace;
  readonly center: Vec3;
  /** Of the face. */
  readonly normal: Vec3;
}

const rimsOf = (body: ResultBody, wall: ResultFace, axis: Vec3): readonly Rim[] =>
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

/** Where a screw or a nut rests that is clicked into a round hole; null where the hole has no flat rim on that side. */
export function seatInHole(evaluation: EvaluationResult, pick: DraftPick): PlaceOnPlane | null {
  const body = pick.kind === "face" && findBody(evaluation, pick.bodyId);
  const wall = body && findFace(body, pick.faceKey);
  const hole = wall && cylinderOfFace(body, wall);
  if (!hole || hole.convex) return null;
  const rims = rimsOf(body, wall, hole.axis).filter(
    ({ normal }) => !pick.ray || vecDot(normal, pick.ray.direction) < 0,
  );
  const mouth = rims.find(({ center, normal }) => vecDot(vecSub(center, wall.centroid), normal) > 0);
  const seat = rims.find((rim) => rim !== mouth && isStep(body, rim)) ?? mouth;
  const face = seat && faceRefAt(evaluation, body.id, seat.face.key, "withoutCounter");
  return face ? { plane: { kind: "face", face }, center: seat.center } : null;
}
