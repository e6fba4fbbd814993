import { pixelOfBytes } from "./colours.ts";
import type { PixelGrid } from "./pixel-grid.ts";

/** Straight colours, the top row first: each pixel is the mean of a square of the grid's, by how much they cover. */
export function downSample({ width, height, colours }: PixelGrid, scale: number): Uint8ClampedArray<ArrayBuffer> {
  if (scale === 1) return new Uint8ClampedArray(colours.slice().buffer);
  const pixels = new Uint32Array((width / scale) * (height / scale));
  let to = 0;
  for (let row = 0; row < height; row += scale) {
    for (let column = 0; column < width; column += scale, to += 1) {
      const start = row * width + column;
      const first = colours[start] ?? 0;
      const end = start + (scale - 1) * width;
      // Most squares lie within one surface, whose corners tell it by themselves for a scale of 2.
      const isEven =
        scale === 2 && first === colours[start + 1] && first === colours[end] && first === colours[end + 1];
      pixels[to] = isEven ? first : meanPixel(colours, start, width, scale);
    }
  }
  return new Uint8ClampedArray(pixels.buffer);
}

function meanPixel(colours: Uint32Array, start: number, width: number, scale: number): number {
  let [red, green, blue, cover] = [0, 0, 0, 0];
  for (let down = 0; down < scale; down += 1) {
    for (let at = start + down * width, end = at + scale; at < end; at += 1) {
      const pixel = colours[at] ?? 0;
      const alpha = pixel >>> 24;
      red += (pixel & 255) * alpha;
      green += ((pixel >> 8) & 255) * alpha;
      blue += ((pixel >> 16) & 255) * alpha;
      cover += alpha;
    }
  }
  if (cover === 0) return 0;
  const mean = (sum: number): number => Math.round(sum / cover);
  return pixelOfBytes(mean(red), mean(green), mean(blue), Math.round(cover / (scale * scale)));
}
