import { inflateSync } from "node:zlib";

/** The pixels, red, green, blue and alpha, of a picture that the program has written. */
export function pixelsOfOwnPng(png: Buffer): Uint8Array {
  const [width, height] = [png.readUInt32BE(16), png.readUInt32BE(20)];
  const pixelBytes = png[25] === 6 ? 4 : 3;
  const rowBytes = 1 + pixelBytes * width;
  // The head takes 33 bytes; then come the length and the name of the one chunk with pixels.
  const rows = inflateSync(png.subarray(41, 41 + png.readUInt32BE(33)));
  const pixels = new Uint8Array(width * height * 4).fill(255);
  for (let pixel = 0; pixel < width * height; pixel += 1) {
    const [column, row] = [pixel % width, Math.floor(pixel / width)];
    // Each row begins with its filter: 1 tells how a pixel differs from the one to its left.
    const isDifference = rows[row * rowBytes] === 1 && column > 0;
    for (let part = 0; part < pixelBytes; part += 1) {
      const left = isDifference ? (pixels[4 * (pixel - 1) + part] ?? 0) : 0;
      pixels[4 * pixel + part] = (rows[row * rowBytes + 1 + pixelBytes * column + part] ?? 0) + left;
    }
  }
  return pixels;
}
