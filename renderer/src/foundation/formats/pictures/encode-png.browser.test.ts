/*
 * Lets the browser decode encoded pictures and compares every byte with what went in. The pictures
 * are made up so that they cover transparent and opaque pixels, noise and flat runs.
 */
import { expect, test } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";

import { encodePng } from "./encode-png.ts";

const noise = seededRandom(1);
const seeThrough = (pixel: number, part: number): number => {
  // Every tenth pixel is fully transparent and black. A canvas multiplies colours by alpha, so
  // other colours would not come back from it.
  if (part === 3) return pixel % 10 === 0 ? 0 : 255;
  return pixel % 10 === 0 ? 0 : 256 * noise();
};
const photo = (_: number, part: number): number => (part === 3 ? 255 : 256 * noise());
/**
 * Runs of seven equal pixels make most neighbours the same, which leads the encoder to leave the
 * rows unfiltered.
 */
const drawing = (pixel: number, part: number): number => (part === 3 ? 255 : 50 * part + (Math.floor(pixel / 7) % 90));

test.each([
  [1, 1, "see-through", seeThrough],
  [3, 700, "see-through", seeThrough],
  // Its rows are packed in several turns.
  [401, 910, "see-through", seeThrough],
  [402, 310, "photographed", photo],
  [403, 310, "drawn", drawing],
])("gives a browser back all %s × %s pixels of a %s picture", async (width, height, _kind, partOf) => {
  // Values of up to 256 are rounded and clamped to 255 by the array.
  const pixels = Uint8ClampedArray.from({ length: width * height * 4 }, (_, at) => partOf(at >> 2, at % 4));
  const picture = await createImageBitmap(new Blob([await encodePng(pixels, width, height)]));
  const context = new OffscreenCanvas(width, height).getContext("2d");
  context?.drawImage(picture, 0, 0);
  expect([picture.width, picture.height]).toEqual([width, height]);
  const drawn = context?.getImageData(0, 0, width, height).data;
  expect(pixels.findIndex((value, at) => value !== drawn?.[at])).toBe(-1);
});

// A picture of 2 × 2 needs 16 bytes.
test("refuses pixels that are no such picture", async () => {
  await expect(encodePng(new Uint8Array(15), 2, 2)).rejects.toThrow("Pixel buffer size does not match");
});
