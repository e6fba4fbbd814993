import { expect, test } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";

import { encodePng } from "./encode-png.ts";

test.each([
  [1, 1],
  [3, 700],
  // Its rows are packed in several turns.
  [401, 310],
])("gives a browser back all %s × %s pixels", async (width, height) => {
  const random = seededRandom(width);
  const pixels = Uint8ClampedArray.from({ length: width * height * 4 }, (_, at) =>
    at % 4 < 3 ? 256 * random() : random() < 0.9 ? 255 : 0,
  );
  for (let at = 0; at < pixels.length; at += 4) if (pixels[at + 3] === 0) pixels.fill(0, at, at + 4);
  const picture = await createImageBitmap(new Blob([await encodePng(pixels, width, height)]));
  const context = new OffscreenCanvas(width, height).getContext("2d");
  context?.drawImage(picture, 0, 0);
  expect([picture.width, picture.height]).toEqual([width, height]);
  const drawn = context?.getImageData(0, 0, width, height).data;
  expect(pixels.findIndex((value, at) => value !== drawn?.[at])).toBe(-1);
});

test("refuses pixels that are no such picture", async () => {
  await expect(encodePng(new Uint8Array(15), 2, 2)).rejects.toThrow("Pixel buffer size does not match");
});
