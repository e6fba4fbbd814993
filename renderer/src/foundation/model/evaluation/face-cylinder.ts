import {
  footOnLine,
  vecAt,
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
function sampledVertices({ mesh }: ResultBody, face: ResultFace): readonly number[] {
  const step = Math.max(1, Math.floor(face.triangleCount / MOST_SAMPLES));
  const vertices: number[] = [];
  for (let triangle = face.triangleStart; triangle < face.triangleStart + face.triangleCount; triangle += step) {
    vertices.push(...mesh.indices.subarray(3 * triangle, 3 * triangle + 3));
  }
  return vertices;
}

const sampleAt = ({ mesh }: ResultBody, vertex: number): PointAndNormal => ({
  point: vecAt(mesh.positions, vertex),
  normal: vecAt(mesh.normals, vertex),
});

export const faceSamples = (body: ResultBody, face: ResultFace): readonly PointAndNormal[] =>
  sampledVertices(body, face).map((vertex) => sampleAt(body, vertex));

/** The one whose normal lies furthest from that of the first. It is asked of every round face of large bodies. */
function mostTurned({ mesh: { normals } }: ResultBody, vertices: readonly number[]): number {
  const [first = 0] = vertices;
  const [x, y, z] = vecAt(normals, first);
  let [best, most] = [first, 0];
  for (const vertex of vertices) {
    const [nx, ny, nz] = [normals[3 * vertex] ?? 0, normals[3 * vertex + 1] ?? 0, normals[3 * vertex + 2] ?? 0];
    const turn = (y * nz - z * ny) ** 2 + (z * nx - x * nz) ** 2 + (x * ny - y * nx) ** 2;
    if (turn > most) [best, most] = [vertex, turn];
  }
  return best;
}

/** Read from the normals of its mesh, since a hole through a slope has no circle. Null for other faces. */
export function cylinderOfFace(body: ResultBody, face: ResultFace): FaceCylinder | null {
  const vertices = face.surface === "cylinder" ? sampledVertices(body, face) : [];
  if (vertices[0] === undefined) return null;
  const first = sampleAt(body, vertices[0]);
  const second = sampleAt(body, mostTurned(body, vertices));
  const across = vecCross(first.normal, second.normal);
  if (vecLength(across) < LEAST_TURN) return null;

  const axis = exactDirection(body, [face], vecNormalize(across));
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
