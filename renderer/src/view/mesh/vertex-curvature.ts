/*
 * Derives one signed curvature per vertex and caches it by mesh object, so a mesh changed in place
 * would keep its old values. The exported function walks the triangles of faces that aren't
 * planes, has bendAlong measure each side, and lets both ends of the side keep the stronger
 * result.
 */
import type { BodyMesh, ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { markStatic } from "#view/render/frame.ts";

const curvatures = new WeakMap<BodyMesh, Float32Array>();

/**
 * How strongly the surface bends at each vertex, in 1/mm: from the turn of the normals along the mesh edges. Positive
 * where it bulges outwards, and 0 on flat faces.
 */
export function vertexCurvature({ mesh, faces }: Pick<ResultBody, "mesh" | "faces">): Float32Array {
  const known = curvatures.get(mesh);
  if (known) return known;
  const { positions, indices, triangleFaces } = mesh;
  const curvature = markStatic(new Float32Array(positions.length / 3));
  // Compares sizes but stores the sign: on a cylinder of radius 5 the sides along the axis give 0
  // and those around it 0.2, so 0.2 stays.
  const keepStronger = (vertex: number, bend: number): void => {
    if (Math.abs(bend) > Math.abs(curvature[vertex] ?? 0)) curvature[vertex] = bend;
  };
  for (let at = 0; at < indices.length; at += 3) {
    if (faces[triangleFaces[at / 3] ?? 0]?.surface === "plane") continue;
    for (let side = 0; side < 3; side += 1) {
      const from = indices[at + side] ?? 0;
      const to = indices[at + ((side + 1) % 3)] ?? 0;
      const bend = bendAlong(mesh, from, to);
      keepStronger(from, bend);
      keepStronger(to, bend);
    }
  }
  curvatures.set(mesh, curvature);
  return curvature;
}

function bendAlong({ positions, normals }: BodyMesh, from: number, to: number): number {
  let [turn, length] = [0, 0];
  for (let axis = 0; axis < 3; axis += 1) {
    const step = (positions[3 * from + axis] ?? 0) - (positions[3 * to + axis] ?? 0);
    turn += step * ((normals[3 * from + axis] ?? 0) - (normals[3 * to + axis] ?? 0));
    length += step * step;
  }
  // Here length is still squared, so dividing by it gives 1/mm; ends closer than 1e-9 mm count as
  // unbent instead of dividing by zero.
  return length < 1e-18 ? 0 : turn / length;
}
