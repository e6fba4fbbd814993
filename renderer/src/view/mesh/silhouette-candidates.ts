import { nextCorner } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { BodyMesh, ResultBody } from "#foundation/model/evaluation/result-body.ts";

/** The largest mesh whose silhouettes are looked for. */
export const SILHOUETTE_MAX_TRIANGLES = 400_000;

/** For each face whether it's curved: 1 or 0. */
export const curvedFaceFlags = ({ faces }: Pick<ResultBody, "faces">): Uint8Array =>
  Uint8Array.from(faces, ({ surface }) => (surface === "plane" ? 0 : 1));

/**
 * The mesh edges within curved faces, where the surface may turn away from the eye. Twelve numbers each: both ends and
 * the normals of the two triangles.
 */
export function silhouetteCandidates(mesh: BodyMesh, curved: Uint8Array): Float32Array {
  if (mesh.indices.length / 3 > SILHOUETTE_MAX_TRIANGLES) return new Float32Array();
  const sides = sidesByVertex(mesh, curved);
  return writeCandidates(mesh, sides, pairSides(mesh, sides));
}

/** The sides of curved triangles, sorted by the smaller number of their two vertices. */
interface Sides {
  /** For each vertex where its sides begin, and at the end their number. */
  readonly starts: Uint32Array;
  /** For each side the larger number of its two vertices, and its triangle. */
  readonly ends: Uint32Array;
  readonly triangles: Uint32Array;
}

/** By counting first: no list grows, and nothing is hashed. */
function sidesByVertex({ positions, indices, triangleFaces }: BodyMesh, curved: Uint8Array): Sides {
  const starts = new Uint32Array(positions.length / 3 + 1);
  const isFlat = (corner: number): boolean => curved[triangleFaces[(corner / 3) | 0] ?? 0] === 0;
  for (let corner = 0; corner < indices.length; corner += 1) {
    if (isFlat(corner)) continue;
    const from = Math.min(indices[corner] ?? 0, indices[nextCorner(corner)] ?? 0);
    starts[from + 1] = (starts[from + 1] ?? 0) + 1;
  }
  for (let vertex = 1; vertex < starts.length; vertex += 1) {
    starts[vertex] = (starts[vertex] ?? 0) + (starts[vertex - 1] ?? 0);
  }
  const free = starts.slice();
  const ends = new Uint32Array(starts.at(-1) ?? 0);
  const triangles = new Uint32Array(ends.length);
  for (let corner = 0; corner < indices.length; corner += 1) {
    if (isFlat(corner)) continue;
    const a = indices[corner] ?? 0;
    const b = indices[nextCorner(corner)] ?? 0;
    const from = Math.min(a, b);
    const at = free[from] ?? 0;
    free[from] = at + 1;
    ends[at] = Math.max(a, b);
    triangles[at] = (corner / 3) | 0;
  }
  return { starts, ends, triangles };
}

/** Pairs of sides that are one edge between two triangles of the same face, one after the other. */
function pairSides({ triangleFaces }: BodyMesh, { starts, ends, triangles }: Sides): Uint32Array {
  const pairs = new Uint32Array(ends.length);
  const isUsed = new Uint8Array(ends.length);
  let count = 0;
  for (let vertex = 0; vertex + 1 < starts.length; vertex += 1) {
    const end = starts[vertex + 1] ?? 0;
    for (let side = starts[vertex] ?? 0; side < end; side += 1) {
      if (isUsed[side] === 1) continue;
      let other = side + 1;
      while (other < end && (isUsed[other] === 1 || ends[other] !== ends[side])) other += 1;
      if (other >= end) continue;
      isUsed[other] = 1;
      if (triangleFaces[triangles[side] ?? 0] !== triangleFaces[triangles[other] ?? 0]) continue;
      pairs[count] = side;
      pairs[count + 1] = other;
      count += 2;
    }
  }
  return pairs.subarray(0, count);
}

function writeCandidates(mesh: BodyMesh, { starts, ends, triangles }: Sides, pairs: Uint32Array): Float32Array {
  const { positions } = mesh;
  const candidates = new Float32Array(6 * pairs.length);
  let vertex = 0;
  for (let pair = 0; pair < pairs.length; pair += 2) {
    const side = pairs[pair] ?? 0;
    const other = pairs[pair + 1] ?? 0;
    // The pairs come in the order of their vertices.
    while ((starts[vertex + 1] ?? Infinity) <= side) vertex += 1;
    const to = ends[side] ?? 0;
    const at = 6 * pair;
    for (let axis = 0; axis < 3; axis += 1) {
      candidates[at + axis] = positions[3 * vertex + axis] ?? 0;
      candidates[at + 3 + axis] = positions[3 * to + axis] ?? 0;
    }
    writeTriangleNormal(mesh, triangles[side] ?? 0, candidates, at + 6);
    writeTriangleNormal(mesh, triangles[other] ?? 0, candidates, at + 9);
  }
  return candidates;
}

/** The mean of the corners' normals: it follows the surface, so silhouettes stay smooth on coarse meshes. */
function writeTriangleNormal({ indices, normals }: BodyMesh, triangle: number, target: Float32Array, at: number): void {
  let x = 0;
  let y = 0;
  let z = 0;
  for (let corner = 3 * triangle; corner < 3 * triangle + 3; corner += 1) {
    const vertex = 3 * (indices[corner] ?? 0);
    x += normals[vertex] ?? 0;
    y += normals[vertex + 1] ?? 0;
    z += normals[vertex + 2] ?? 0;
  }
  const length = Math.sqrt(x * x + y * y + z * z) || 1;
  target[at] = x / length;
  target[at + 1] = y / length;
  target[at + 2] = z / length;
}
