/*
 * Checks `readTiff` on a fax with oblong pixels and on damaged files that must be refused instead
 * of keeping it busy. Most of the files are put together byte by byte with `directory` and `tiff`,
 * because no proper encoder would write them.
 */
import UTIF from "utif2";
import { expect, it } from "vitest";

import { sniffPicture } from "../../pictures/sniff-picture.ts";

import { readTiff } from "./read-tiff.ts";

/** Big-endian; each tag with its type, count and value, and where the next directory stands. */
function directory(
  tags: readonly (readonly [tag: number, type: number, count: number, value: number])[],
  next: number,
) {
  // Two bytes for the number of tags, twelve for each tag and four for the next directory's place.
  const bytes = Buffer.alloc(6 + 12 * tags.length);
  bytes.writeUInt16BE(tags.length);
  for (const [index, [tag, type, count, value]] of tags.entries()) {
    const at = 2 + 12 * index;
    bytes.writeUInt16BE(tag, at);
    bytes.writeUInt16BE(type, at + 2);
    bytes.writeUInt32BE(count, at + 4);
    // A two-byte value stands in the first half of its four-byte field, so 4 is written as 4 ×
    // 65,536, giving the bytes 0, 4, 0, 0.
    bytes.writeUInt32BE(type === 3 ? value * 65_536 : value, at + 8);
  }
  bytes.writeUInt32BE(next, bytes.length - 4);
  return bytes;
}
/**
 * The header puts the first directory at byte 8, so a `next` of 8 leads back to itself.
 */
const tiff = (...parts: readonly Buffer[]) =>
  new Uint8Array(Buffer.concat([Buffer.from([77, 77, 0, 42, 0, 0, 0, 8]), ...parts]));

const [WIDTH, HEIGHT] = [[256, 3, 1, 4] as const, [257, 3, 1, 2] as const];
const GREY = [WIDTH, HEIGHT, [258, 3, 1, 8], [262, 3, 1, 1]] as const;

it("makes the pixels of a fax as high as they are", async () => {
  const rgba = new Uint8Array(4 * 2 * 4).fill(255);
  const fax = UTIF.encodeImage(rgba, 4, 2);
  const view = new DataView(fax);
  // The library writes 72 dots to the inch; the second value is that across the rows.
  const places = Array.from({ length: 990 }, (_, at) => at).filter((at) => view.getUint32(at) === 72);
  // With 72 dots across and 36 down, the ratio is 2, and the two rows are shown as four.
  view.setUint32(places[1] ?? 0, 36);
  const { png } = await readTiff(new Uint8Array(fax));
  expect(sniffPicture(png)).toMatchObject({ width: 4, height: 4 });
});

// In the last case the file has 8 + 6 + 12 × 6 = 86 bytes, while its strip claims bytes 80 to 87.
it.each([
  ["directories that form a ring", tiff(directory([], 8)), "The TIFF file has no image"],
  ["a ring of pictures", tiff(directory(GREY, 8)), "The TIFF image could not be decoded"],
  ["billions of strips", tiff(directory([...GREY, [273, 4, 4e9, 8]], 0)), "The TIFF image could not be decoded"],
  [
    "more pixels than there is memory for",
    tiff(
      directory(
        [
          [256, 4, 1, 20_000],
          [257, 4, 1, 20_000],
        ],
        0,
      ),
    ),
    "The picture is too large (20000 × 20000 px; at most 150 megapixels).",
  ],
  [
    "a strip that the file lacks",
    tiff(directory([...GREY, [273, 4, 1, 80], [279, 4, 1, 8]], 0)),
    "The TIFF image could not be decoded",
  ],
])("refuses %s at once", async (_name, bytes, message) => {
  await expect(readTiff(bytes)).rejects.toThrow(message);
});
