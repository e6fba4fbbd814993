import { joinBytes } from "./join-bytes.ts";

/** With the two-byte head of zlib, as in PNG, or without, as in ZIP. */
type Packing = "deflate" | "deflate-raw";

/** A slice is unpacked whole before anything can stop it, and can grow a thousandfold. */
const SLICE_BYTES = 2 ** 16;

/** Stops soon after the limit, with as much as there is by then: a longer result tells that there was more. */
export function inflate(bytes: Uint8Array, packing: Packing, limit: number): Promise<Uint8Array<ArrayBuffer>> {
  let at = 0;
  const slices = new ReadableStream<Uint8Array<ArrayBuffer>>({
    pull(controller) {
      if (at >= bytes.length) controller.close();
      else controller.enqueue(new Uint8Array(bytes.subarray(at, (at += SLICE_BYTES))));
    },
  });
  return inflateStream(slices, packing, limit);
}

export async function inflateStream(
  slices: ReadableStream<Uint8Array<ArrayBuffer>>,
  packing: Packing,
  limit: number,
): Promise<Uint8Array<ArrayBuffer>> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of slices.pipeThrough(new DecompressionStream(packing))) {
    chunks.push(chunk);
    size += chunk.length;
    if (size > limit) break;
  }
  return joinBytes(chunks);
}
