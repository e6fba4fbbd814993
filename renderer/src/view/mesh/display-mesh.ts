import type { BodyMesh, ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { isSeam } from "#foundation/model/evaluation/seam.ts";
import { markStatic } from "#view/render/frame.ts";

/** A run of a body's edge segments. */
export interface SegmentRange {
  readonly first: number;
  readonly count: number;
}

/** What drawing and picking need beside the mesh itself. */
export interface DisplayMesh {
  /** For each vertex the index of its face. */
  readonly faceIndex: Float32Array;
  /** The polylines of all edges but seams: six numbers for each segment. */
  readonly edgeSegments: Float32Array;
  /** For each segment the index of its edge. */
  readonly edgeIndex: Float32Array;
  /** Where each edge's segments lie. */
  readonly edgeRanges: readonly SegmentRange[];
}

const displayMeshes = new WeakMap<BodyMesh, DisplayMesh>();
/** From the worker, until they are first needed. */
const deliveredFaceIndexes = new WeakMap<BodyMesh, Float32Array>();

/** Made once for each mesh; its arrays are drawn again and again. */
export function displayMeshOf({ mesh, edges, valid }: Pick<ResultBody, "mesh" | "edges" | "valid">): DisplayMesh {
  const known = displayMeshes.get(mesh);
  if (known?.edgeRanges.length === edges.length) return known;
  markStatic(mesh.positions);
  markStatic(mesh.normals);
  markStatic(mesh.indices);
  const faceIndex = deliveredFaceIndexes.get(mesh) ?? known?.faceIndex ?? vertexFaceIndex(mesh);
  deliveredFaceIndexes.delete(mesh);
  const display: DisplayMesh = { faceIndex: markStatic(faceIndex), ...joinEdges({ edges, valid }) };
  displayMeshes.set(mesh, display);
  return display;
}

export const hasFaceIndex = (mesh: BodyMesh): boolean => displayMeshes.has(mesh) || deliveredFaceIndexes.has(mesh);

/** Takes over what a worker has computed, unless it's too late for that. */
export function deliverFaceIndex(mesh: BodyMesh, faceIndex: Float32Array): void {
  if (!displayMeshes.has(mesh)) deliveredFaceIndexes.set(mesh, faceIndex);
}

/** No two faces of a mesh share a vertex, so each vertex has one face. */
export function vertexFaceIndex({ positions, indices, triangleFaces }: BodyMesh): Float32Array {
  const faces = new Float32Array(positions.length / 3);
  for (let corner = 0; corner < indices.length; corner += 1) {
    faces[indices[corner] ?? 0] = triangleFaces[(corner / 3) | 0] ?? 0;
  }
  return faces;
}

function joinEdges({ edges, valid }: Pick<ResultBody, "edges" | "valid">): Omit<DisplayMesh, "faceIndex"> {
  let first = 0;
  const edgeRanges = edges.map((edge): SegmentRange => {
    const range = { first, count: isSeam({ valid }, edge) ? 0 : Math.floor(edge.segments.length / 6) };
    first += range.count;
    return range;
  });
  const edgeSegments = new Float32Array(6 * first);
  const edgeIndex = new Float32Array(first);
  for (const [index, range] of edgeRanges.entries()) {
    const segments = edges[index]?.segments.subarray(0, 6 * range.count);
    if (segments) edgeSegments.set(segments, 6 * range.first);
    edgeIndex.fill(index, range.first, range.first + range.count);
  }
  return { edgeSegments: markStatic(edgeSegments), edgeIndex: markStatic(edgeIndex), edgeRanges };
}
