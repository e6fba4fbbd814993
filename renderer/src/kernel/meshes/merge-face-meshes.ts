/*
 * Joins the meshes of faces into one, with a list that tells for each triangle which face it came
 * from. Vertices are not shared: a point on an edge stays once for each face, with that face's
 * normal.
 */
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

import type { Triangles } from "./face-mesh.ts";

/** One mesh of all faces, whose triangles come in the order of the faces. */
export function mergeFaceMeshes(faces: readonly Triangles[]): BodyMesh {
  const numbers = faces.reduce((sum, { positions }) => sum + positions.length, 0);
  const corners = faces.reduce((sum, { indices }) => sum + indices.length, 0);
  const positions = new Float32Array(numbers);
  const normals = new Float32Array(numbers);
  const indices = new Uint32Array(corners);
  const triangleFaces = new Uint32Array(corners / 3);
  let [firstNumber, firstCorner] = [0, 0];
  for (const [face, mesh] of faces.entries()) {
    positions.set(mesh.positions, firstNumber);
    normals.set(mesh.normals, firstNumber);
    const firstVertex = firstNumber / 3;
    for (let corner = 0; corner < mesh.indices.length; corner += 1) {
      indices[firstCorner + corner] = firstVertex + (mesh.indices[corner] ?? 0);
    }
    // One entry per triangle: after a face of 4 vertices and 6 indices, the next one's vertices
    // count from 4 and its triangles from 2.
    triangleFaces.fill(face, firstCorner / 3, (firstCorner + mesh.indices.length) / 3);
    firstNumber += mesh.positions.length;
    firstCorner += mesh.indices.length;
  }
  return { positions, normals, indices, triangleFaces };
}
