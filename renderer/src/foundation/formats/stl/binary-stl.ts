/*
 * Writes meshes as binary STL: a header, the number of triangles, then a record of fixed size for
 * each triangle. The size is worked out beforehand, so one buffer is filled from front to back,
 * with a single write position that runs on across all meshes.
 */
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

const HEADER_BYTES = 80;
/**
 * Twelve floats of 4 bytes, for the normal and three corners, and 2 bytes for attributes. Twelve
 * triangles thus take 80 + 4 + 600 = 684 bytes.
 */
const TRIANGLE_BYTES = 50;

export const binaryStlSize = (triangles: number): number => HEADER_BYTES + 4 + TRIANGLE_BYTES * triangles;

/** Writes all meshes as one solid. The header is cut to what fits. */
export function writeBinaryStl(meshes: readonly BodyMesh[], header: string): Uint8Array<ArrayBuffer> {
  const triangles = meshes.reduce((count, { indices }) => count + indices.length / 3, 0);
  const bytes = new Uint8Array(binaryStlSize(triangles));
  // A shorter header leaves the rest of its bytes zero.
  new TextEncoder().encodeInto(header, bytes.subarray(0, HEADER_BYTES));
  const view = new DataView(bytes.buffer);
  view.setUint32(HEADER_BYTES, triangles, true);

  let at = HEADER_BYTES + 4;
  const write = (x: number, y: number, z: number): void => {
    view.setFloat32(at, x, true);
    view.setFloat32(at + 4, y, true);
    view.setFloat32(at + 8, z, true);
    at += 12;
  };
  for (const { positions, normals, indices } of meshes) {
    const writeVertex = (start: number): void =>
      write(positions[start] ?? 0, positions[start + 1] ?? 0, positions[start + 2] ?? 0);
    for (let corner = 0; corner < indices.length; corner += 3) {
      const a = 3 * (indices[corner] ?? 0);
      const b = 3 * (indices[corner + 1] ?? 0);
      const c = 3 * (indices[corner + 2] ?? 0);
      const x = (normals[a] ?? 0) + (normals[b] ?? 0) + (normals[c] ?? 0);
      const y = (normals[a + 1] ?? 0) + (normals[b + 1] ?? 0) + (normals[c + 1] ?? 0);
      const z = (normals[a + 2] ?? 0) + (normals[b + 2] ?? 0) + (normals[c + 2] ?? 0);
      // The facet's normal is the mean direction of its corners' normals, not taken from its
      // edges. If they cancel out, dividing by 1 writes a zero normal instead of NaN.
      const length = Math.sqrt(x * x + y * y + z * z) || 1;
      write(x / length, y / length, z / length);
      writeVertex(a);
      writeVertex(b);
      writeVertex(c);
      // No attributes follow.
      at += 2;
    }
  }
  return bytes;
}
