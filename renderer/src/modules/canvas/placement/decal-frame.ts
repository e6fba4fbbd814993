/*
 * Finds the face a decal is stuck to and works out the centre, normal and picture axes from which
 * it is laid. The stored body id and face key are looked up in an evaluation first; the face found
 * then goes one of two ways by the decal's projection, flat or rolled around an axis. Both ways
 * end in the same turning step, which mirrors an axis where needed and applies the rotation. Null
 * is handed on when the face is gone or has no usable middle or axis.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { directionAt } from "#foundation/basics/math/direction.ts";
import {
  vecAcross,
  vecAdd,
  vecAt,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceCorners } from "#foundation/model/evaluation/face-corners.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { DecalFeature } from "#foundation/model/feature-kinds/canvas/decal.ts";
import { faceFrame } from "#foundation/model/references/face-frame.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";

import { roundFaceOf, type RoundFace } from "./round-face.ts";
import { seenFromOutside } from "./seen-from-outside.ts";

/** Where a decal lies, seen from outside the body: `u` is the picture's right, `v` its top. */
export interface DecalFrame {
  readonly center: Vec3;
  readonly normal: Vec3;
  readonly u: Vec3;
  readonly v: Vec3;
  /** For a picture that is rolled around its face. */
  readonly around?: RoundFace;
}

/** Null once the body or the face is gone. */
export function decalFace(
  { face: { bodyId, key } }: Pick<DecalFeature, "face">,
  evaluation: Pick<EvaluationResult, "bodies">,
): { readonly body: ResultBody; readonly face: ResultFace } | null {
  const body = findBody(evaluation, bodyId);
  // A face that carries the key itself wins over one that merely has it as an alias, even if the
  // latter comes earlier in the list.
  const face = body?.faces.find((one) => one.key === key) ?? body?.faces.find(({ aliases }) => aliases.includes(key));
  return body && face ? { body, face } : null;
}

export function decalFrame(decal: DecalFeature, body: ResultBody, face: ResultFace): DecalFrame | null {
  return decal.projection === "cylindrical" ? rolledFrame(decal, body, face) : flatFrame(decal, body, face);
}

/** The picture's own axes. */
function turnedAxes(u: Vec3, v: Vec3, normal: Vec3, degrees: number): Pick<DecalFrame, "u" | "v"> {
  // Mirroring has to come before the turn, or the rotation would run the wrong way on mirrored
  // faces. With c = 0 and s = 1, `u` becomes the old top and `v` the old right reversed: a quarter
  // turn anticlockwise.
  const [rightWay, topWay] = seenFromOutside({ u, v, normal });
  const [right, top] = [vecScale(u, rightWay), vecScale(v, topWay)];
  const [c, s] = directionAt(toRadians(degrees));
  return { u: vecAdd(vecScale(right, c), vecScale(top, s)), v: vecSub(vecScale(top, c), vecScale(right, s)) };
}

function flatFrame(
  { face: { signature }, rotation, offset }: DecalFeature,
  body: ResultBody,
  face: ResultFace,
): DecalFrame | null {
  const middle = face.normal ? { point: face.centroid, normal: face.normal } : vertexAtMiddle(body, face);
  if (!middle) return null;
  const { normal, point } = middle;
  const { u, v } = faceFrame(signature, normal, point);
  // The offset runs along the face's own axes, before mirroring and turning, so a change of
  // rotation leaves the centre where it is.
  const center = vecAdd(point, vecAdd(vecScale(u, offset[0]), vecScale(v, offset[1])));
  return { center, normal, ...turnedAxes(u, v, normal, rotation) };
}

function vertexAtMiddle({ mesh }: ResultBody, face: ResultFace): PointAndNormal | null {
  let nearest: number | null = null;
  let least = Infinity;
  for (const vertex of faceCorners({ mesh }, face)) {
    const distance = vecDistance(vecAt(mesh.positions, vertex), face.centroid);
    // Of equally near corners the first one stays.
    if (distance < least) [nearest, least] = [vertex, distance];
  }
  if (nearest === null) return null;
  return { point: vecAt(mesh.positions, nearest), normal: vecNormalize(vecAt(mesh.normals, nearest)) };
}

/** The centroid of a whole ring lies on its axis, but for rounding. */
const OFF_AXIS = 1e-3;

function rolledFrame({ rotation, offset }: DecalFeature, body: ResultBody, face: ResultFace): DecalFrame | null {
  const around = roundFaceOf(body, face);
  if (!around) return null;
  const { point, dir, radius, convex } = around;
  const fromAxis = vecSub(face.centroid, point);
  const sideways = vecAcross(fromAxis, dir);
  // A whole ring shows its picture to the front.
  const front: Vec3 = Math.abs(dir[1]) > 0.9 ? [1, 0, 0] : [0, -1, 0];
  // Below the limit, 0.01 for a radius of 10, `sideways` is mere rounding and would give a random
  // direction.
  const out = vecNormalize(vecLength(sideways) > OFF_AXIS * radius ? sideways : vecAcross(front, dir));
  // Only the offset along the axis counts here. The one around it is an arc length, which the
  // unrolling in decal-mesh.ts subtracts.
  const height = vecDot(fromAxis, dir) + offset[1];
  const center = vecAdd(point, vecAdd(vecScale(dir, height), vecScale(out, radius)));
  const normal = convex ? out : vecNegate(out);
  // In a bore the normal points to the axis, and `u` flips with it. So `u` × `v` still runs along
  // the normal, and nothing is mirrored.
  return { center, normal, ...turnedAxes(vecCross(dir, normal), dir, normal, rotation), around };
}
