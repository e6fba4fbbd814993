/**
 * Lays out a binary glTF file in one allocation: a header, a JSON chunk, then a binary chunk with
 * the parts in the order given. The byte offsets in the document must already match that order.
 */
const [MAGIC, JSON_CHUNK, BINARY_CHUNK] = [0x46_54_6c_67, 0x4e_4f_53_4a, 0x00_4e_49_42];
const BLANK = 0x20;

/** A glTF document and its one buffer, given in parts, as one file. */
export function glbContainer(
  document: object,
  parts: readonly (Float32Array | Uint32Array)[],
): Uint8Array<ArrayBuffer> {
  const json = new TextEncoder().encode(JSON.stringify(document));
  // Chunks are aligned to four bytes: 57 bytes of JSON take 60, the last three blank. The parts
  // hold four-byte numbers and need no padding.
  const jsonSize = 4 * Math.ceil(json.length / 4);
  const bufferSize = parts.reduce((size, part) => size + part.byteLength, 0);
  // The 28 bytes are the file header of 12 and two chunk headers of 8.
  const file = new Uint8Array(28 + jsonSize + bufferSize);
  let at = 0;
  const append = (part: ArrayBufferView): void => {
    file.set(new Uint8Array(part.buffer, part.byteOffset, part.byteLength), at);
    at += part.byteLength;
  };
  append(Uint32Array.of(MAGIC, 2, file.length, jsonSize, JSON_CHUNK));
  append(json);
  append(new Uint8Array(jsonSize - json.length).fill(BLANK));
  append(Uint32Array.of(bufferSize, BINARY_CHUNK));
  for (const part of parts) append(part);
  return file;
}
