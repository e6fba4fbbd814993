/*
 * Turns decoded TIFF samples into 8-bit RGBA with straight alpha, as large as `shown`. Each output
 * pixel picks its nearest source row and column, reads its samples at the layout's bit depth,
 * converts them by colour kind and then sets the opacity. Samples missing from the data count as
 * 0.
 */
import type { PictureSize } from "../../pictures/picture-limits.ts";

import type { TiffLayout } from "./tiff-layout.ts";

/**
 * The pixels as red, green, blue and alpha. `shown` may be larger than the layout: pixels that aren't square are
 * repeated along their longer side.
 */
export function tiffToRgba(
  data: Uint8Array,
  { width, height, colours, bits, samples, alpha }: TiffLayout,
  palette: readonly number[],
  shown: PictureSize,
): Uint8Array<ArrayBuffer> {
  const rgba = new Uint8Array(shown.width * shown.height * 4);
  // Rows start on whole bytes: 10 pixels of one 1-bit sample take 2 bytes.
  const rowBytes = Math.ceil((width * samples * bits) / 8);
  const highest = 2 ** Math.min(8, bits) - 1;
  /** The first 8 bits; numbers of two bytes begin with the lower one. */
  const sample = (row: number, index: number): number => {
    if (bits === 8) return data[row + index] ?? 0;
    if (bits === 16) return data[row + 2 * index + 1] ?? 0;
    const bit = index * bits;
    // Samples are packed from the highest bit down: with 2 bits, index 5 starts at bit 10, so byte
    // 1 is shifted right by 4 and masked with 3.
    return ((data[row + (bit >> 3)] ?? 0) >> (8 - bits - (bit & 7))) & highest;
  };
  const entries = palette.length / 3;
  const colourSamples = { whiteIsZero: 1, blackIsZero: 1, palette: 1, rgb: 3, cmyk: 4 }[colours];

  let end = 0;
  for (let y = 0; y < shown.height; y += 1) {
    const row = Math.floor((y * height) / shown.height) * rowBytes;
    for (let x = 0; x < shown.width; x += 1, end += 4) {
      const at = Math.floor((x * width) / shown.width) * samples;
      const value = sample(row, at);
      if (colours === "rgb") {
        rgba[end] = value;
        rgba[end + 1] = sample(row, at + 1);
        rgba[end + 2] = sample(row, at + 2);
      } else if (colours === "cmyk") {
        const light = (255 - sample(row, at + 3)) / 255;
        for (let ink = 0; ink < 3; ink += 1) rgba[end + ink] = Math.round((255 - sample(row, at + ink)) * light);
      } else if (colours === "palette") {
        // The palette lists all reds, then all greens, then all blues, as 16-bit numbers whose
        // upper byte is kept.
        for (let part = 0; part < 3; part += 1) rgba[end + part] = (palette[part * entries + value] ?? 0) >> 8;
      } else {
        const grey = (value * 255) / highest;
        rgba.fill(colours === "whiteIsZero" ? 255 - grey : grey, end, end + 3);
      }
      const opacity = alpha === "none" ? 255 : sample(row, at + colourSamples);
      rgba[end + 3] = opacity;
      // Dividing by the opacity makes the colour straight. A colour of 100 at opacity 50 gives
      // 510, which the byte array would wrap to 254 without the cap.
      if (alpha === "premultiplied" && opacity > 0) {
        for (let part = 0; part < 3; part += 1) {
          rgba[end + part] = Math.min(255, Math.round(((rgba[end + part] ?? 0) * 255) / opacity));
        }
      }
    }
  }
  return rgba;
}
