/** The bytes of pixels that come in rows from the bottom up, as pictures are stored: the top row first. */
export function topDownPixels(pixels: Uint32Array, width: number, height: number): Uint8ClampedArray<ArrayBuffer> {
  const turned = new Uint32Array(width * height);
  for (let row = 0; row < height; row += 1) {
    turned.set(pixels.subarray(row * width, (row + 1) * width), (height - 1 - row) * width);
  }
  return new Uint8ClampedArray(turned.buffer);
}
