import { pixelOfBytes } from "./colours.ts";
import type { PixelGrid } from "./pixel-grid.ts";

/** Straight colours, the top row first: each pixel is the mean of a square of the grid's, by how much they cover. */
export function downSample({ width, height, colours }: PixelGrid, scale: number): Uint8ClampedArray<ArrayBuffer> {
  if (scale === 1) return new Uint8ClampedArray(colours.slice().buffer);
  const pixels = new Uint32Array((width / scale) * (height / scale));
  for (let row = 0, to = 0; row < height; row += scale, to += width / scale) {
    const start = row * width;
    if (scale === 2) halveRow(colours, start, width, pixels, to);
    else
      for (let at = 0; at < width / scale; at += 1)
        pixels[to + at] = meanPixel(colours, start + at * scale, width, scale);
  }
  return new Uint8ClampedArray(pixels.buffer);
}

/** For a scale of 2, where nearly all squares are even or at least opaque. */
function halveRow(colours: Uint32Array, start: number, width: number, pixels: Uint32Array, to: number): void {
  for (let from = start, at = to; from < start + width; from += 2, at += 1) {
    const a = colours[from] ?? 0;
    const b = colours[from + 1] ?? 0;
    const c = colours[from + width] ?? 0;
    const d = colours[from + width + 1] ?? 0;
    if (a === b && a === c && a === d) {
      pixels[at] = a;
    } else if ((a & b & c & d) >>> 24 === 255) {
      // Red and blue are added up together: between them is room for the sum.
      const redAndBlue = (a & 0xff_00_ff) + (b & 0xff_00_ff) + (c & 0xff_00_ff) + (d & 0xff_00_ff) + 0x2_00_02;
      const green = ((a >> 8) & 255) + ((b >> 8) & 255) + ((c >> 8) & 255) + ((d >> 8) & 255) + 2;
      pixels[at] = 0xff_00_00_00 | ((redAndBlue >> 2) & 0xff_00_ff) | ((green >> 2) << 8);
    } else {
      pixels[at] = meanPixel(colours, from, width, 2);
    }
  }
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
