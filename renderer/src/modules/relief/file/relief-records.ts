/*
 * Turns a relief and its mesh into a record for the project file, and such a record back into a
 * relief. The heights travel as base64 text of their raw bytes. That text is remembered per array,
 * so an array must not be changed in place once it has been encoded: saving would still give the
 * former text.
 */
import { base64ToBytes, bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";

import type { Relief } from "../relief.ts";

import type { ReliefFileRecord } from "./relief-field.ts";

/** Otherwise every recovery copy would encode up to 16 MB again. */
export const heightTexts = new WeakMap<Float32Array, string>();

function encodeHeights(heights: Float32Array): string {
  const text =
    heightTexts.get(heights) ?? bytesToBase64(new Uint8Array(heights.buffer, heights.byteOffset, heights.byteLength));
  heightTexts.set(heights, text);
  return text;
}

export function serializeRelief(relief: Relief, mesh: ReferenceMesh): ReliefFileRecord {
  const { id, name, hidden, transform, provenance } = mesh;
  const { frame, outline, base, px, nx, ny, u0, v0, color, log } = relief;
  const optional = {
    ...(color !== undefined && { color }),
    ...(hidden && { hidden }),
    ...((transform.dx !== 0 || transform.dy !== 0 || transform.dz !== 0) && { transform }),
    ...(provenance && { provenance }),
    ...(log.length > 0 && { log }),
  };
  return { id, name, frame, outline, base, px, nx, ny, u0, v0, heights: encodeHeights(relief.heights), ...optional };
}

/** Fails when the heights are damaged. */
export function readReliefRecord(record: ReliefFileRecord): Relief {
  const { frame, outline, base, px, nx, ny, u0, v0, color, log = [] } = record;
  const bytes = base64ToBytes(record.heights);
  // Each height takes 4 bytes, so a grid of 3 × 2 samples needs exactly 24.
  if (bytes.length !== 4 * nx * ny) throw new Error("Its heights do not fit its grid");
  // This views the whole buffer, so the decoded bytes must fill theirs from the start.
  const heights = new Float32Array(bytes.buffer);
  return { frame, outline, base, px, nx, ny, u0, v0, heights, log, ...(color !== undefined && { color }) };
}
