import {
  footOnLine,
  vecCross,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

import type { PointAndNormal } from "../references/resolve-plane.ts";

import { circleCentre } from "./circle-centre.ts";
import { edgePoint } from "./edge-points.ts";
import { exactDirection } from "./exact-direction.ts";
import type { ResultBody, ResultFace } from "./result-body.ts";

export interface FaceCylinder {
  /** Of its first circular edge; without one, level with the face's centroid. */
  readonly center: Vec3;
  readonly axis: Vec3;
  readonly radius: number;
  /** The outside of a boss, not the inside of a hole. */
  readonly convex: boolean;
}

const MOST_SAMPLES = 64;
const LEAST_TURN = 1e-3;

/** The corners of some triangles, spread over the face. */
export function faceSamples({ mesh }: ResultBody, face: ResultFace): readonly PointAndNormal[] {
  const step = Math.max(1, Math.floor(face.triangleCount / MOST_SAMPLES));
  const samples: PointAndNormal[] = [];
  for (let triangle = face.triangleStart; triangle < face.triangleStart + face.triangleCount; triangle += step) {
    for (const vertex of mesh.indices.subarray(3 * triangle, 3 * triangle + 3)) {
      samples.push({ point: edgePoint(mesh.positions, vertex), normal: edgePoint(mesh.normals, vertex) });
    }
  }
  return samples;
}

/** Read from the normals of its mesh, since a hole through a slope has no circle. Null for other faces. */
export function cylinderOfFace(body: ResultBody, face: ResultFace): FaceCylinder | null {
  const samples = face.surface === "cylinder" ? faceSamples(body, face) : [];
  const [first] = samples;
  if (!first) return null;
  const turnTo = ({ normal }: PointAndNormal): number => vecLength(vecCross(first.normal, normal));
  const second = samples.reduce((best, sample) => (turnTo(sample) > turnTo(best) ? sample : best));
  if (turnTo(second) < LEAST_TURN) return null;

  const axis = exactDirection(body, [face], vecNormalize(vecCross(first.normal, second.normal)));
  const turn = vecSub(second.normal, first.normal);
  const outward = vecDot(vecSub(second.point, first.point), turn) / vecDot(turn, turn);
  const circle = face.edgeIndices.map((index) => body.edges[index]).find((edge) => edge?.curve === "circle");
  const onAxis = vecSub(first.point, vecScale(first.normal, outward));
  return {
    center: (circle && circleCentre(circle)) ?? footOnLine(face.centroid, onAxis, axis),
    axis,
    radius: circle?.radius ?? Math.abs(outward),
    convex: outward > 0,
  };
}
