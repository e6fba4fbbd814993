/*
 * Packs the arrays of a mesh into compressed text for project files and unpacks them again. One
 * size formula serves both the check before import and the check on reading, so a mesh that passes
 * the first stays within the limit of the second. Decoding goes from decompression through the
 * size and length checks to the triangle check, and hands out arrays only after the last.
 */
import { deflateToTexts, inflateText } from "#foundation/basics/bytes/deflated-text.ts";

import type { MeshArrays } from "./reference-mesh.ts";

// Project files hold a mesh as the lengths of its three arrays, 32 bits each, then the arrays themselves: deflated, and
// the result in Base64.

const MEBIBYTE = 1024 * 1024;
const MAX_BYTES = 50 * MEBIBYTE;
const HEADER_BYTES = 12;

const inMebibytes = (bytes: number): string => (bytes / MEBIBYTE).toFixed(1);
const LIMIT = `the limit is ${MAX_BYTES / MEBIBYTE} MB`;

export class MeshPayloadTooLargeError extends Error {
  override readonly name = "MeshPayloadTooLargeError";
  readonly decompressedBytes: number;

  constructor(decompressedBytes: number) {
    super(`This reference mesh is too large to open (${inMebibytes(decompressedBytes)} MB decompressed; ${LIMIT}).`);
    this.decompressedBytes = decompressedBytes;
  }
}

/**
 * Each number in the three arrays takes 4 bytes: one vertex with its normal and one triangle make
 * 12 + 4 × 9 = 48.
 */
const payloadBytes = (positions: number, normals: number, indices: number): number =>
  HEADER_BYTES + 4 * (positions + normals + indices);

/** Why a mesh can't be imported: a project that held it would not open again. Nothing when it can. */
export function meshSizeProblem({ positions, normals, indices }: MeshArrays): string | undefined {
  const bytes = payloadBytes(positions.length, normals.length, indices.length);
  if (bytes <= MAX_BYTES) return undefined;
  return `This mesh is too large for a project (${inMebibytes(bytes)} MB; ${LIMIT}). Reduce its triangles first.`;
}

/**
 * The pieces form the payload text when joined in order.
 */
export const encodeReferenceMesh = ({ positions, normals, indices }: MeshArrays): Promise<readonly string[]> =>
  deflateToTexts([Uint32Array.of(positions.length, normals.length, indices.length), positions, normals, indices]);

export async function decodeReferenceMesh(data: string): Promise<MeshArrays> {
  const block = await inflateText(data, MAX_BYTES).catch((cause: unknown) => {
    throw corrupt("damaged", cause);
  });
  // The header has to be complete before it is read, as a view of three 32-bit numbers can't be
  // laid over fewer than 12 bytes.
  if (block.length < HEADER_BYTES) throw corrupt("too short");
  const [positions = 0, normals = 0, indices = 0] = new Uint32Array(block.buffer, 0, 3);
  const declared = payloadBytes(positions, normals, indices);
  // This comes before the length comparison, so that an oversized block is reported as too large
  // even if its length differs from the declared one. The larger of the two sizes is named.
  if (block.length > MAX_BYTES) throw new MeshPayloadTooLargeError(Math.max(block.length, declared));
  if (block.length !== declared) throw corrupt("length mismatch");

  // Offsets count from the start of the underlying buffer, and the indices run to its end, so the
  // block has to fill its buffer exactly. The slices are copies that don't keep the block in
  // memory.
  const normalsAt = HEADER_BYTES + 4 * positions;
  const indicesAt = normalsAt + 4 * normals;
  const mesh = {
    positions: new Float32Array(block.buffer.slice(HEADER_BYTES, normalsAt)),
    normals: new Float32Array(block.buffer.slice(normalsAt, indicesAt)),
    indices: new Uint32Array(block.buffer.slice(indicesAt)),
  };
  checkTriangles(mesh);
  return mesh;
}

/** What draws and measures a mesh relies on this. */
function checkTriangles({ positions, normals, indices }: MeshArrays): void {
  const vertices = positions.length / 3;
  // Three empty arrays pass, as a mesh without vertices is valid.
  if (!Number.isInteger(vertices) || normals.length !== positions.length || indices.length % 3 !== 0) {
    throw corrupt("incomplete triangles");
  }
  for (const index of indices) if (index >= vertices) throw corrupt("missing vertex");
}

const corrupt = (what: string, cause?: unknown): Error =>
  new Error(`Reference mesh data is corrupt (${what}).`, { cause });
