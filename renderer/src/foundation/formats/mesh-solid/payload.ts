/*
 * Packs an indexed mesh into bytes and back. Both directions share one layout, so a change to one
 * needs the same change in the other, and payloads already stored must still decode. Decoding
 * checks the mark, the size and the vertex numbers before it returns a mesh.
 */
import { dataViewOf } from "#foundation/basics/bytes/data-view-of.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

// The mesh that a Mesh to Solid step keeps, little-endian: "OMS1", the numbers of vertices and of triangles, then three
// 32-bit floats for each vertex and three vertex numbers for each triangle.

const MAGIC = 0x31_53_4d_4f;
const HEADER_BYTES = 12;

export function encodeMeshSolidPayload({ positions, indices }: IndexedMesh): Uint8Array {
  const view = new DataView(new ArrayBuffer(HEADER_BYTES + 4 * (positions.length + indices.length)));
  view.setUint32(0, MAGIC, true);
  view.setUint32(4, positions.length / 3, true);
  view.setUint32(8, indices.length / 3, true);
  positions.forEach((value, at) => view.setFloat32(HEADER_BYTES + 4 * at, value, true));
  indices.forEach((vertex, at) => view.setUint32(HEADER_BYTES + 4 * (positions.length + at), vertex, true));
  return new Uint8Array(view.buffer);
}

export function decodeMeshSolidPayload(bytes: Uint8Array): IndexedMesh {
  if (bytes.length < HEADER_BYTES) throw new Error("Mesh payload is truncated");
  const view = dataViewOf(bytes);
  if (view.getUint32(0, true) !== MAGIC) throw new Error("Unknown mesh payload");
  const [vertices, triangles] = [view.getUint32(4, true), view.getUint32(8, true)];
  const indicesAt = HEADER_BYTES + 12 * vertices;
  // Four vertices and two triangles need 12 + 48 + 24 = 84 bytes exactly. Checking this before the
  // arrays are made keeps a wrong count from claiming memory or reading past the end.
  if (bytes.length !== indicesAt + 12 * triangles) throw new Error("Mesh payload has the wrong size");

  const positions = new Float32Array(3 * vertices).map((_, at) => view.getFloat32(HEADER_BYTES + 4 * at, true));
  const indices = new Uint32Array(3 * triangles).map((_, at) => view.getUint32(indicesAt + 4 * at, true));
  // Vertex numbers start at 0, so one equal to the count is already outside.
  if (indices.some((vertex) => vertex >= vertices)) throw new Error("Mesh payload has an invalid vertex index");
  return { positions, indices };
}
