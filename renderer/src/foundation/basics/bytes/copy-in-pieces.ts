import { nextTask } from "./next-task.ts";

/** Taking new memory costs far more than the copying: a hundred megabytes at once would hold the window for a second. */
const PIECE = 2 ** 21;

/** A copy to hand over to a worker, made while the window goes on working. */
export async function copyInPieces({ buffer, byteOffset, byteLength }: ArrayBufferView): Promise<ArrayBuffer> {
  const source = new Uint8Array(buffer, byteOffset, byteLength);
  const copy = new Uint8Array(byteLength);
  for (let start = 0; start < byteLength; start += PIECE) {
    copy.set(source.subarray(start, start + PIECE), start);
    // oxlint-disable-next-line no-await-in-loop -- the pauses are what this is for
    if (start + PIECE < byteLength) await nextTask();
  }
  return copy.buffer;
}
