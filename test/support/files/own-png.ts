import { inflateSync } from "node:zlib";

/** The pixels, red, green, blue and alpha, of a picture that the program has written. */
export function pixelsOfOwnPng(png: Buffer): Uint8Array {
  const [width, height] = [png.readUInt32BE(16), png.readUInt32BE(20)];
  // The head takes 33 bytes; then come the length and the name of the one chunk with pixels.
  const rows = inflateSync(png.subarray(41, 41 + png.readUInt32BE(33)));
  const pixels = new Uint8Array(width * height * 4);
  for (let at = 0; at < pixels.length; at += 1) {
    const column = at % (4 * width);
    const left = column < 4 ? 0 : (pixels[at - 4] ?? 0);
    pixels[at] = (rows[at + Math.floor(at / (4 * width)) + 1] ?? 0) + left;
  }
  return pixels;
}
