import { nextTask } from "./next-task.ts";

const DIGITS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
const PADDING = 61;

/** The two digits of every 12 bits, the first in the low byte: the order in which machines store them. */
const DIGIT_PAIRS = Uint16Array.from(
  { length: 4096 },
  (_, bits) => DIGITS.charCodeAt(bits >> 6) | (DIGITS.charCodeAt(bits & 63) << 8),
);

/** By the digit's character code; 64 stands for what is no digit. */
const DIGIT_VALUES = new Uint8Array(256).fill(64);
for (let value = 0; value < 64; value += 1) DIGIT_VALUES[DIGITS.charCodeAt(value)] = value;

// `btoa` and `atob` go through texts with one character per byte: files of many megabytes take them several times as long.

/** Missing in Node 20. Where it is there, its texts are also cheaper to throw away than a `TextDecoder`'s. */
type EncodingBytes = Uint8Array & { readonly toBase64?: () => string };

export const bytesToBase64 = (bytes: EncodingBytes): string => bytes.toBase64?.() ?? encodeInPairs(bytes);

function encodeInPairs(bytes: Uint8Array): string {
  const pairs = new Uint16Array(Math.ceil(bytes.length / 3) * 2);
  let end = 0;
  for (let at = 0; at < bytes.length; at += 3) {
    const bits = ((bytes[at] ?? 0) << 16) | ((bytes[at + 1] ?? 0) << 8) | (bytes[at + 2] ?? 0);
    pairs[end] = DIGIT_PAIRS[bits >> 12] ?? 0;
    pairs[end + 1] = DIGIT_PAIRS[bits & 4095] ?? 0;
    end += 2;
  }
  const digits = new Uint8Array(pairs.buffer);
  const missing = (3 - (bytes.length % 3)) % 3;
  return new TextDecoder().decode(digits.fill(PADDING, digits.length - missing));
}

/** A multiple of three, so that only the last piece is padded. */
const PIECE_BYTES = 3 * 2 ** 17;

/** For bytes by the million: other work gets its turn in between. */
export async function bytesToBase64InTurns(bytes: Uint8Array): Promise<string> {
  const pieces: string[] = [];
  for (let at = 0; at < bytes.length; at += PIECE_BYTES) {
    pieces.push(bytesToBase64(bytes.subarray(at, at + PIECE_BYTES)));
    // oxlint-disable-next-line no-await-in-loop -- that is the point
    await nextTask();
  }
  return pieces.join("");
}

/** Refuses texts with anything else in them. */
export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const length = text.length - (/={0,2}$/.exec(text)?.[0].length ?? 0);
  if (text.length % 4 !== 0) throw new Error("The Base64 text is cut off.");
  const bytes = new Uint8Array((length * 3) >> 2);
  let invalid = 0;
  let end = 0;
  for (let at = 0; at < length; at += 4) {
    const a = valueAt(text, at);
    const b = valueAt(text, at + 1);
    const c = at + 2 < length ? valueAt(text, at + 2) : 0;
    const d = at + 3 < length ? valueAt(text, at + 3) : 0;
    invalid |= a | b | c | d;
    const bits = (a << 18) | (b << 12) | (c << 6) | d;
    // What lies beyond the end of the array is dropped.
    bytes[end] = bits >> 16;
    bytes[end + 1] = bits >> 8;
    bytes[end + 2] = bits;
    end += 3;
  }
  if (invalid > 63) throw new Error("The text is not Base64.");
  return bytes;
}

const valueAt = (text: string, at: number): number => DIGIT_VALUES[text.charCodeAt(at)] ?? 64;
