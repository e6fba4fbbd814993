import { dataViewOf } from "#foundation/basics/bytes/data-view-of.ts";

import { sniffPicture } from "../pictures/sniff-picture.ts";

/** How often the whole file may be read in vain: millions of false beginnings would each be followed to the end. */
const WASTE_LIMIT = 4;

interface JpegWalk {
  /** Just past the stream's end mark; null when it has none. */
  readonly end: number | null;
  readonly reached: number;
}

/**
 * The JPEG with the most pixels in a camera's own file. The sensor's data is often a JPEG stream as well, and the largest
 * one, but of a kind that only raw converters read.
 */
export function largestEmbeddedJpeg(bytes: Uint8Array): Uint8Array<ArrayBuffer> | null {
  let best: Uint8Array | null = null;
  let mostPixels = 0;
  let waste = 0;
  for (let at = bytes.indexOf(0xff); at >= 0 && at + 3 < bytes.length;) {
    if (bytes[at + 1] !== 0xd8 || bytes[at + 2] !== 0xff) {
      at = bytes.indexOf(0xff, at + 1);
      continue;
    }
    const { end, reached } = walkJpeg(bytes, at);
    if (end === null) {
      waste += reached - at;
      if (waste > WASTE_LIMIT * bytes.length) break;
      at = bytes.indexOf(0xff, at + 1);
      continue;
    }
    const stream = bytes.subarray(at, end);
    const header = sniffPicture(stream);
    const pixels = header?.isCommon ? header.width * header.height : 0;
    if (pixels > mostPixels) [best, mostPixels] = [stream, pixels];
    at = bytes.indexOf(0xff, end);
  }
  return best && new Uint8Array(best);
}

const isRestart = (marker: number): boolean => marker >= 0xd0 && marker <= 0xd7;

/** Follows the stream that begins at `start` from marker to marker. */
function walkJpeg(bytes: Uint8Array, start: number): JpegWalk {
  const view = dataViewOf(bytes);
  let at = start + 2;
  while (at + 4 <= bytes.length && bytes[at] === 0xff) {
    const marker = view.getUint8(at + 1);
    if (marker === 0xd9) return { end: at + 2, reached: at };
    // Markers may be preceded by any number of these, and some stand alone.
    if (marker === 0xff || isRestart(marker)) {
      at += marker === 0xff ? 1 : 2;
      continue;
    }
    const length = view.getUint16(at + 2);
    if (length < 2) break;
    at += 2 + length;
    if (marker === 0xda) at = scanEnd(bytes, at);
  }
  // The end mark may be the file's last two bytes.
  const isEnd = bytes[at] === 0xff && bytes[at + 1] === 0xd9;
  return { end: isEnd ? at + 2 : null, reached: Math.min(at, bytes.length) };
}

/** The next marker behind the coded data. */
function scanEnd(bytes: Uint8Array, start: number): number {
  let at = bytes.indexOf(0xff, start);
  while (at >= 0 && at + 1 < bytes.length) {
    const next = bytes[at + 1] ?? 0;
    if (next !== 0 && next !== 0xff && !isRestart(next)) return at;
    at = bytes.indexOf(0xff, at + 1);
  }
  return bytes.length;
}
