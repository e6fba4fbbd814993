/*
 * Turns a closed triangle mesh in a plane's coordinates into arrays for drawing, and measures its
 * volume on the way. One pass over the triangles sorts them by the tilt of their normals, gives
 * their corners new vertex numbers and adds up the volume. The vertices are then copied out,
 * normals are summed from the renumbered triangles, and both are carried into the world. The index
 * list is rewritten in place throughout, so the caller's mesh cannot be used afterwards.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { coordinateRange } from "#foundation/geometry/triangles/coordinate-range.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { MeshArrays } from "#foundation/model/reference-mesh/reference-mesh.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";

import { frameHandedness } from "../grid/plane-space.ts";

export interface DisplayMesh extends MeshArrays {
  readonly min: Vec3;
  readonly max: Vec3;
}

const [TOP, SIDE, BACK] = [0, 1, 2];

/**
 * A closed mesh, given in the frame's coordinates, as it stands in the world. Top, walls and back get vertices of their
 * own, so that each is shaded smoothly and the creases between them stay sharp. Uses up the mesh's indices.
 */
export function solidDisplayMesh(
  { positions: local, indices }: IndexedMesh,
  frame: PlaneFrame,
): { readonly mesh: DisplayMesh; readonly volume: number } {
  const face = new Float64Array(3);
  // For each kind of face and vertex its new number, plus one.
  const vertices = local.length / 3;
  // Three blocks of slots, one for each kind, with the old vertex number as the place within the
  // block: among 8 vertices, number 5 on a wall has slot 1 * 8 + 5 = 13. Zero means that no
  // triangle of that kind uses the vertex.
  const numbers = new Uint32Array(3 * vertices);
  let count = 0;
  let volume = 0;
  for (let at = 0; at < indices.length; at += 3) {
    const heights = faceVector(face, local, indices, at);
    // The cosine of the angle to the plane's normal. A triangle without area gives 0 and so counts
    // as a side.
    const upward = (face[2] ?? 0) / (lengthAt(face, 0) || 1);
    const kind = upward > 0.2 ? TOP : upward < -0.9 ? BACK : SIDE;
    // Signed area seen from above times mean height. Upright walls add nothing, and a back below 0
    // counts as positive because both factors are negative: a unit square from -2 to 1 gets 1 from
    // its top and 2 from its back.
    volume += ((face[2] ?? 0) * heights) / 6;
    for (let corner = at; corner < at + 3; corner++) {
      indices[corner] = (numbers[kind * vertices + (indices[corner] ?? 0)] ||= ++count) - 1;
    }
  }

  const positions = new Float32Array(3 * count);
  for (let slot = 0; slot < numbers.length; slot++) {
    const number = numbers[slot] ?? 0;
    if (number === 0) continue;
    const vertex = slot % vertices;
    for (let axis = 0; axis < 3; axis++) positions[3 * number - 3 + axis] = local[3 * vertex + axis] ?? 0;
  }
  const normals = vertexNormals(positions, indices);
  toWorld(positions, frame, frame.origin);
  toWorld(normals, frame, [0, 0, 0]);
  // A left-handed frame mirrors the mesh, which would leave its triangles facing inwards. The
  // normals need no change, as they were summed before the move.
  if (frameHandedness(frame) < 0) turnOver(indices);
  const [x, y, z] = [coordinateRange(positions, 0), coordinateRange(positions, 1), coordinateRange(positions, 2)];
  return { mesh: { positions, normals, indices, min: [x[0], y[0], z[0]], max: [x[1], y[1], z[1]] }, volume };
}

/** Lets every triangle run the other way round. */
export function turnOver(indices: Uint32Array): void {
  for (let at = 0; at < indices.length; at += 3) {
    const first = indices[at] ?? 0;
    indices[at] = indices[at + 1] ?? 0;
    indices[at + 1] = first;
  }
}

const lengthAt = (vectors: Float32Array | Float64Array, at: number): number =>
  Math.sqrt((vectors[at] ?? 0) ** 2 + (vectors[at + 1] ?? 0) ** 2 + (vectors[at + 2] ?? 0) ** 2);

/** Writes the triangle's normal, twice as long as its area, and answers the sum of its corners' heights. */
function faceVector(face: Float64Array, positions: Float32Array, indices: Uint32Array, at: number): number {
  const a = 3 * (indices[at] ?? 0);
  const b = 3 * (indices[at + 1] ?? 0);
  const c = 3 * (indices[at + 2] ?? 0);
  const bx = (positions[b] ?? 0) - (positions[a] ?? 0);
  const by = (positions[b + 1] ?? 0) - (positions[a + 1] ?? 0);
  const bz = (positions[b + 2] ?? 0) - (positions[a + 2] ?? 0);
  const cx = (positions[c] ?? 0) - (positions[a] ?? 0);
  const cy = (positions[c + 1] ?? 0) - (positions[a + 1] ?? 0);
  const cz = (positions[c + 2] ?? 0) - (positions[a + 2] ?? 0);
  face[0] = by * cz - bz * cy;
  face[1] = bz * cx - bx * cz;
  face[2] = bx * cy - by * cx;
  // This equals the three heights added up, since bz and cz are measured from the first corner.
  return 3 * (positions[a + 2] ?? 0) + bz + cz;
}

/** Larger triangles weigh more. */
function vertexNormals(positions: Float32Array, indices: Uint32Array): Float32Array {
  const normals = new Float32Array(positions.length);
  const face = new Float64Array(3);
  for (let at = 0; at < indices.length; at += 3) {
    faceVector(face, positions, indices, at);
    for (let corner = at; corner < at + 3; corner++) {
      const first = 3 * (indices[corner] ?? 0);
      for (let axis = 0; axis < 3; axis++) normals[first + axis] = (normals[first + axis] ?? 0) + (face[axis] ?? 0);
    }
  }
  for (let at = 0; at < normals.length; at += 3) {
    // A sum of zero is divided by 1 and stays zero, where it would otherwise become NaN.
    const length = lengthAt(normals, at) || 1;
    for (let axis = at; axis < at + 3; axis++) normals[axis] = (normals[axis] ?? 0) / length;
  }
  return normals;
}

/**
 * Works in place, so all three coordinates are read before one is written. Normals come with a
 * zero origin, because a direction turns with the frame but does not shift.
 */
function toWorld(vectors: Float32Array, { u, v, normal }: PlaneFrame, origin: Vec3): void {
  for (let at = 0; at < vectors.length; at += 3) {
    const x = vectors[at] ?? 0;
    const y = vectors[at + 1] ?? 0;
    const z = vectors[at + 2] ?? 0;
    vectors[at] = origin[0] + x * u[0] + y * v[0] + z * normal[0];
    vectors[at + 1] = origin[1] + x * u[1] + y * v[1] + z * normal[1];
    vectors[at + 2] = origin[2] + x * u[2] + y * v[2] + z * normal[2];
  }
}
