import {
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

import { edgeCircle } from "../../evaluation/circle-centre.ts";
import { cylinderOfFace, faceSamples } from "../../evaluation/face-cylinder.ts";
import type { ResultBody, ResultEdge, ResultFace } from "../../evaluation/result-body.ts";
import type { ResolvedAxis } from "../assembly-document.ts";

/** A ball turns about any direction, so it keeps the one that it had. */
export function faceAxis(body: ResultBody, face: ResultFace, lastDirection: Vec3 = [0, 0, 1]): ResolvedAxis | null {
  const { surface, centroid, normal } = face;
  if (surface === "plane") return normal && { origin: centroid, direction: normal };
  if (surface === "cylinder" || surface === "cone" || surface === "torus") return revolvedFaceAxis(body, face);
  const centre = surface === "sphere" ? sphereCentre(body, face) : null;
  return centre && { origin: centre, direction: lastDirection };
}

/** Where its normals meet, which also holds for a dome. */
export const sphereCentre = (body: ResultBody, face: ResultFace): Vec3 | null =>
  axisFromVertexNormals(body, face)?.origin ?? null;

/** Its single-precision points tell its plane only roughly, as at the end of a thread. */
const isShortArc = ({ length, radius }: ResultEdge): boolean => length < (radius ?? 0);

export function revolvedFaceAxis(body: ResultBody, face: ResultFace): ResolvedAxis | null {
  const arcs = face.edgeIndices.flatMap((index) => body.edges[index] ?? []).filter(({ curve }) => curve === "circle");
  const cylinder = arcs.length === 0 || arcs.some(isShortArc) ? cylinderOfFace(body, face) : null;
  if (cylinder) return { origin: cylinder.center, direction: cylinder.axis };
  const circles = arcs.flatMap((edge) => edgeCircle(edge) ?? []);
  // The seam of a torus is a circle too, but about another axis.
  const [first] = face.surface === "torus" ? circles.toSorted((a, b) => b.radius - a.radius) : circles;
  if (!first) return axisFromVertexNormals(body, face);
  const reach = ({ center }: { readonly center: Vec3 }): number => vecDistance(center, first.center);
  const farthest = circles.reduce((best, circle) => (reach(circle) > reach(best) ? circle : best));
  const along = vecNormalize(vecSub(farthest.center, first.center));
  const agreement = reach(farthest) > 1e-6 ? vecDot(along, first.axis) : 0;
  if (Math.abs(agreement) <= 0.999) return { origin: first.center, direction: first.axis };
  // The points are single precision: the longer lever gives the truer direction.
  const direction = reach(farthest) > first.radius ? along : vecScale(first.axis, Math.sign(agreement));
  return { origin: first.center, direction };
}

/** Across the two normals that differ most, through the point where they come closest. */
export function axisFromVertexNormals(body: ResultBody, face: ResultFace): ResolvedAxis | null {
  const samples = faceSamples(body, face).map(({ point, normal }) => ({ point, normal: vecNormalize(normal) }));
  const [first] = samples;
  if (!first) return null;
  const turnTo = ({ normal }: { readonly normal: Vec3 }): number => vecLength(vecCross(first.normal, normal));
  const second = samples.reduce((best, sample) => (turnTo(sample) > turnTo(best) ? sample : best));
  if (!(turnTo(second) >= 0.01)) return null;
  const [a, b, between] = [first.normal, second.normal, vecSub(second.point, first.point)];
  const y = -vecDot(a, b);
  const depth = (vecDot(a, between) + y * vecDot(b, between)) / (1 - y * y);
  return { origin: vecAdd(first.point, vecScale(a, depth)), direction: vecNormalize(vecCross(a, b)) };
}
