import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { joinBytes } from "#foundation/basics/bytes/join-bytes.ts";
import { crc32 } from "#foundation/basics/bytes/zip/crc32.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

const VIEWER_MESH_CACHE_SIZE = 256;

const jsonBytes = (value: unknown): Uint8Array => new TextEncoder().encode(JSON.stringify(value));

const bytesOf = ({ buffer, byteOffset, byteLength }: ArrayBufferView) => new Uint8Array(buffer, byteOffset, byteLength);

/** Names a blob for as long as it stays the same. The colours of faces are in it, but they leave the mesh its id. */
export function meshKeyOf({ id, meshId, faceStyles }: ResultBody, sceneKey: string): string {
  if (meshId === undefined) return `b:${id}@${sceneKey}`;
  return faceStyles ? `m:${meshId}+${crc32(jsonBytes(faceStyles)).toString(16)}` : `m:${meshId}`;
}

/** The length of a JSON header, the header, zeros up to a multiple of four, and the arrays that it counts. */
function meshBlob({
  mesh: { positions, normals, indices, triangleFaces },
  faces,
  edges,
  faceStyles,
}: ResultBody): Uint8Array {
  let segmentEnd = 0;
  const edgeRecords = edges.map(({ key, faceIndices, curve, midpoint, length, direction, radius, segments }) => {
    const segmentStart = segmentEnd;
    segmentEnd += segments.length;
    const segmentCount = segments.length;
    return {
      key,
      faceIndices,
      curve,
      midpoint,
      length,
      direction,
      radius: radius ?? undefined,
      segmentStart,
      segmentCount,
    };
  });
  const counts = {
    positions: positions.length,
    normals: normals.length,
    indices: indices.length,
    triangleFaces: triangleFaces.length,
    segments: segmentEnd,
  };
  const header = jsonBytes({ format: 1, faces, edges: edgeRecords, faceStyles, counts });
  return joinBytes([
    bytesOf(Uint32Array.of(header.length)),
    header,
    new Uint8Array((4 - (header.length % 4)) % 4),
    ...[positions, normals, indices, triangleFaces, ...edges.map(({ segments }) => segments)].map(bytesOf),
  ]);
}

const texts = new Map<string, string>();

/** In Base64. */
export function meshBlobText(body: ResultBody, meshKey: string): string {
  const text = texts.get(meshKey) ?? bytesToBase64(meshBlob(body));
  texts.set(meshKey, text);
  const [oldest = ""] = texts.keys();
  if (texts.size > VIEWER_MESH_CACHE_SIZE) texts.delete(oldest);
  return text;
}
