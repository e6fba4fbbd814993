import type { BodyMesh, ResultBody } from "#foundation/evaluation/result-body.ts";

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
  const triangleCount = mesh.indices.length / 3;
  if (triangleCount > SILHOUETTE_MAX_TRIANGLES) return new Float32Array();
  const isCurved = (triangle: number): boolean => curved[mesh.triangleFaces[triangle] ?? 0] !== 0;
  const halves = halfEdgesByVertex(mesh, triangleCount, isCurved);
  return writeCandidates(mesh, halves, pairHalfEdges(mesh, halves));
}

/** The sides of triangles, sorted by the smaller number of their two vertices. */
interface HalfEdges {
  /** For each vertex where its sides begin, and at the end their number. */
  readonly starts: Uint32Array;
  /** For each side the larger number of its two vertices, and its triangle. */
  readonly ends: Uint32Array;
  readonly triangles: Uint32Array;
}

/** By counting first: no list grows, and nothing is hashed. */
function halfEdgesByVertex(
  { positions, indices }: BodyMesh,
  triangleCount: number,
  takesPart: (triangle: number) => boolean,
): HalfEdges {
  const starts = new Uint32Array(positions.length / 3 + 1);
  const forEachSide = (visit: (from: number, to: number, triangle: number) => void): void => {
    for (let triangle = 0; triangle < triangleCount; triangle += 1) {
      if (!takesPart(triangle)) continue;
      const a = indices[3 * triangle] ?? 0;
      const b = indices[3 * triangle + 1] ?? 0;
      const c = indices[3 * triangle + 2] ?? 0;
      visit(Math.min(a, b), Math.max(a, b), triangle);
      visit(Math.min(b, c), Math.max(b, c), triangle);
      visit(Math.min(c, a), Math.max(c, a), triangle);
    }
  };
  forEachSide((from) => (starts[from + 1] = (starts[from + 1] ?? 0) + 1));
  for (let vertex = 1; vertex < starts.length; vertex += 1) {
    starts[vertex] = (starts[vertex] ?? 0) + (starts[vertex - 1] ?? 0);
  }
  const next = starts.slice();
  const ends = new Uint32Array(starts.at(-1) ?? 0);
  const triangles = new Uint32Array(ends.length);
  forEachSide((from, to, triangle) => {
    const at = next[from] ?? 0;
    next[from] = at + 1;
    ends[at] = to;
    triangles[at] = triangle;
  });
  return { starts, ends, triangles };
}

/** Pairs of sides that are one edge between two triangles of the same face, one after the other. */
function pairHalfEdges({ triangleFaces }: BodyMesh, { starts, ends, triangles }: HalfEdges): number[] {
  const pairs: number[] = [];
  const isUsed = new Uint8Array(ends.length);
  for (let vertex = 0; vertex + 1 < starts.length; vertex += 1) {
    const end = starts[vertex + 1] ?? 0;
    for (let side = starts[vertex] ?? 0; side < end; side += 1) {
      if (isUsed[side] === 1) continue;
      let other = side + 1;
      while (other < end && (isUsed[other] === 1 || ends[other] !== ends[side])) other += 1;
      if (other >= end) continue;
      isUsed[other] = 1;
      if (triangleFaces[triangles[side] ?? 0] === triangleFaces[triangles[other] ?? 0]) pairs.push(side, other);
    }
  }
  return pairs;
}

function writeCandidates(
  mesh: BodyMesh,
  { starts, ends, triangles }: HalfEdges,
  pairs: readonly number[],
): Float32Array {
  const { positions } = mesh;
  const candidates = new Float32Array(6 * pairs.length);
  let vertex = 0;
  for (let pair = 0; pair < pairs.length; pair += 2) {
    const [side = 0, other = 0] = [pairs[pair], pairs[pair + 1]];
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
  let [x, y, z] = [0, 0, 0];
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
