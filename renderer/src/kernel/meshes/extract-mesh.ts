import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { hashShape } from "#kernel/library/distinct-shapes.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, explore } from "#kernel/library/shapes.ts";

import type { Triangles } from "./face-mesh.ts";
import type { MeshTolerance } from "./mesh-tolerance.ts";
import type { Polyline } from "./polyline.ts";
import { withoutCollapsed } from "./without-collapsed.ts";

const NO_PIECES: Polyline = new Float32Array();

/** The library hands out places beyond 2 GB as negative numbers. */
const address = (pointer: number): number => pointer >>> 0;

/**
 * Meshes the faces together and anew, and answers the triangles of each one. They meet without gaps, since an edge
 * between two of them gets one polyline. That one can have more points than the edge would get for either face alone.
 */
export function extractMesh(oc: Oc, faces: readonly TopoDS_Face[], tolerance: MeshTolerance): readonly Triangles[] {
  const data = oc.ReplicadMeshExtractor.extract(compoundOf(oc, faces), tolerance.linear, tolerance.angular, false);
  const groups = findGroups(oc, faces, data.getFaceGroupsPtr(), data.getFaceGroupsSize());
  const vertices = [address(data.getVerticesPtr()), data.getVerticesSize()] as const;
  const directions = [address(data.getNormalsPtr()), data.getNormalsSize()] as const;
  const triangles = [address(data.getTrianglesPtr()), data.getTrianglesSize()] as const;
  // Copied face by face with no call into the library in between, since any call could move its memory.
  const { buffer } = oc.wasmMemory;
  const positions = new Float32Array(buffer, ...vertices);
  const normals = new Float32Array(buffer, ...directions);
  const corners = new Uint32Array(buffer, ...triangles);
  return groups.map(({ start, count }) => {
    const indices = corners.slice(start, start + count);
    const first = indices.reduce((least, index) => Math.min(least, index), Infinity);
    const end = 1 + indices.reduce((largest, index) => Math.max(largest, index), -1);
    const mesh = {
      positions: zeroNoise(positions.slice(3 * first, 3 * end)),
      normals: normals.slice(3 * first, 3 * end),
      indices: indices.map((index) => index - first),
    };
    // The pole of a sphere is an edge to the library, and the triangles along it have two corners in one point.
    return turnOutward(withoutCollapsed(mesh));
  });
}

/** At the pole of a mirrored sphere the library's normal may point inward. Large meshes bear no objects for each corner. */
function turnOutward(mesh: Triangles): Triangles {
  const { positions, normals, indices } = mesh;
  const agreement = new Float64Array(normals.length / 3);
  const from = (corner: number, other: number, axis: number): number =>
    (positions[3 * other + axis] ?? 0) - (positions[3 * corner + axis] ?? 0);
  for (let at = 0; at < indices.length; at += 3) {
    const a = indices[at] ?? 0;
    const b = indices[at + 1] ?? 0;
    const c = indices[at + 2] ?? 0;
    const x = from(a, b, 1) * from(a, c, 2) - from(a, b, 2) * from(a, c, 1);
    const y = from(a, b, 2) * from(a, c, 0) - from(a, b, 0) * from(a, c, 2);
    const z = from(a, b, 0) * from(a, c, 1) - from(a, b, 1) * from(a, c, 0);
    for (let corner = at; corner < at + 3; corner += 1) {
      const vertex = indices[corner] ?? 0;
      const [nx, ny, nz] = [normals[3 * vertex], normals[3 * vertex + 1], normals[3 * vertex + 2]];
      agreement[vertex] = (agreement[vertex] ?? 0) + x * (nx ?? 0) + y * (ny ?? 0) + z * (nz ?? 0);
    }
  }
  if (agreement.every((value) => value >= 0)) return mesh;
  return { ...mesh, normals: normals.map((value, at) => ((agreement[Math.floor(at / 3)] ?? 0) < 0 ? -value : value)) };
}

const vectorAt = (values: Float32Array | Uint32Array | Int32Array, at: number): Vec3 => [
  values[at] ?? 0,
  values[at + 1] ?? 0,
  values[at + 2] ?? 0,
];

/**
 * The polylines of the edges, drawn from their curves. Their ends miss the vertices by a rounding. The library itself
 * takes half the tolerance for the edges of faces.
 */
export const drawEdges = (oc: Oc, edges: readonly TopoDS_Edge[], { linear, angular }: MeshTolerance) =>
  extractEdgeMesh(oc, edges, edges, { linear: linear / 2, angular: angular / 2 });

/**
 * The polylines of the edges, which are all that the given shapes have: faces that were just meshed, whose triangles
 * end at these polylines, or the edges themselves.
 */
export function extractEdgeMesh(
  oc: Oc,
  edges: readonly TopoDS_Edge[],
  shapes: readonly TopoDS_Shape[],
  tolerance: MeshTolerance,
): readonly Polyline[] {
  const data = oc.ReplicadEdgeMeshExtractor.extract(compoundOf(oc, shapes), tolerance.linear, tolerance.angular);
  const groups = findGroups(oc, edges, data.getEdgeGroupsPtr(), data.getEdgeGroupsSize());
  const points = [address(data.getLinesPtr()), data.getLinesSize()] as const;
  const lines = new Float32Array(oc.wasmMemory.buffer, ...points);
  // All are copied before the library is asked again, which could move its memory.
  const polylines = groups.map(({ start, count }) => zeroNoise(lines.slice(3 * start, 3 * (start + count))));
  return polylines.map((line, index) => (isPoint(oc, line, edges[index]) ? NO_PIECES : line));
}

/** In millimetres: nearer places are told apart by no more than the last digits of their numbers. */
const SAME_PLACE = 1e-5;

/**
 * Whether the edge only marks a point of its face, such as the pole of a ball. Where a fillet runs out, such an edge may
 * be some nanometres long, and a mesh that follows its zigzag has thousands of triangles.
 */
function isPoint(oc: Oc, line: Polyline, edge: TopoDS_Edge | undefined): boolean {
  const isWithin = (distance: number): boolean =>
    line.every((value, at) => Math.abs(value - (line[at % 3] ?? value)) <= distance);
  if (!edge || isWithin(0)) return true;
  if (!isWithin(SAME_PLACE)) return false;
  const [start, end] = explore(oc, edge, "TopAbs_VERTEX");
  return !!start && !!end?.IsSame(start);
}

/** Lengths below this are none to the library, in millimetres. */
const CONFUSION = 1e-7;

/** What one curve leaves at 0 and the next at 1e-16 is one point, and has to be written as one. */
function zeroNoise(coordinates: Float32Array): Float32Array {
  for (let at = 0; at < coordinates.length; at += 1) {
    if (Math.abs(coordinates[at] ?? 0) < CONFUSION) coordinates[at] = 0;
  }
  return coordinates;
}

interface Group {
  readonly start: number;
  readonly count: number;
}

const NO_GROUP: Group = { start: 0, count: 0 };

/** The library lists start, count and hash code of each shape that got a mesh, those with equal codes in their order. */
function findGroups(oc: Oc, shapes: readonly TopoDS_Shape[], pointer: number, size: number): readonly Group[] {
  const listed = new Int32Array(oc.wasmMemory.buffer, address(pointer), size);
  const byHash = new Map<number, Group[]>();
  for (let at = 0; at < size; at += 3) {
    const [start, count, hash] = vectorAt(listed, at);
    addToList(byHash, hash, { start, count });
  }
  return shapes.map((shape) => byHash.get(hashShape(oc, shape))?.shift() ?? NO_GROUP);
}
