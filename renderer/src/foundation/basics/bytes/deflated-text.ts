import { base64ToBytes, bytesToBase64 } from "./base64.ts";
import { inflateStream } from "./inflate.ts";
import { joinBytes } from "./join-bytes.ts";
import { nextTask } from "./next-task.ts";

/** How much is packed or unpacked at a time; in between the window answers the user. */
const SLICE_BYTES = 2 ** 18;
const SLICE_DIGITS = 2 ** 19;

/** So long are the texts that a large result is written in. */
const TEXT_DIGITS = 2 ** 18;

/**
 * Deflates the parts, one after the other, and writes the result in Base64. The texts follow one another: joining them
 * would take memory for many megabytes at once, and that holds the window up.
 */
export async function deflateToTexts(parts: readonly (Float32Array | Uint32Array)[]): Promise<readonly string[]> {
  const texts: string[] = [];
  let text = "";
  let rest = new Uint8Array();
  for await (const chunk of inTurns(slicesOf(parts)).pipeThrough(new CompressionStream("deflate"))) {
    // Only three bytes at a time fill their digits.
    const bytes = joinBytes([rest, chunk]);
    const whole = bytes.length - (bytes.length % 3);
    text += bytesToBase64(bytes.subarray(0, whole));
    rest = bytes.subarray(whole);
    if (text.length < TEXT_DIGITS) continue;
    texts.push(text);
    text = "";
  }
  return [...texts, text + bytesToBase64(rest)];
}

/** Reads what `deflateToTexts` wrote, joined; stops soon after the limit, with as much as there is by then. */
export const inflateText = (text: string, limit: number): Promise<Uint8Array<ArrayBuffer>> =>
  inflateStream(inTurns(bytesOf(text)), "deflate", limit);

function* slicesOf(parts: readonly (Float32Array | Uint32Array)[]): Generator<Uint8Array<ArrayBuffer>, void> {
  for (const part of parts) {
    for (let at = 0; at < part.byteLength; at += SLICE_BYTES) {
      // A copy, since the streams may keep what they are given.
      yield new Uint8Array(part.buffer, part.byteOffset + at, Math.min(SLICE_BYTES, part.byteLength - at)).slice();
    }
  }
}

function* bytesOf(text: string): Generator<Uint8Array<ArrayBuffer>, void> {
  for (let at = 0; at < text.length; at += SLICE_DIGITS) yield base64ToBytes(text.slice(at, at + SLICE_DIGITS));
}

const inTurns = <Slice>(slices: Generator<Slice, void>): ReadableStream<Slice> =>
  new ReadableStream({
    async pull(controller) {
      await nextTask();
      const { value, done } = slices.next();
      if (done) controller.close();
      else controller.enqueue(value);
    },
  });
