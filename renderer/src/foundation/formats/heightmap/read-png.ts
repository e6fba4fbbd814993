/*
 * Decodes a PNG into one brightness value for each pixel. The chunks are read first, for the
 * header and the compressed data; the header is then checked against what is supported before
 * anything is inflated. The inflated rows are restored one after the other, each from the row
 * above it, and turned into brightness at once. What the file gets wrong is reported as a
 * HeightmapError.
 */
import { dataViewOf } from "#foundation/basics/bytes/data-view-of.ts";
import { inflate } from "#foundation/basics/bytes/inflate.ts";
import { joinBytes } from "#foundation/basics/bytes/join-bytes.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";

import { HeightmapError, type Heightmap } from "./heightmap.ts";

const SIGNATURE = [137, 80, 78, 71, 13, 10, 26, 10];
/** By colour type. */
const CHANNELS: Readonly<Record<number, number>> = { 0: 1, 2: 3, 4: 2, 6: 4 };
/** More than cameras take; a small file can claim a picture that no memory holds. */
const MAX_PIXELS = 2 ** 27;

interface PngHeader extends Omit<Heightmap, "values"> {
  readonly interlace: number;
}

/** The brightness of a PNG's pixels; transparency counts for nothing. */
export async function decodePng(bytes: Uint8Array): Promise<Heightmap> {
  const { header, data } = readChunks(bytes);
  if (!header || header.width < 2 || header.height < 2) {
    throw new HeightmapError("Heightmap PNG must be at least 2 × 2 pixels");
  }
  const { interlace, ...picture } = header;
  const { width, height, bitDepth, colorType } = picture;
  const channels = CHANNELS[colorType];
  if (interlace !== 0) throw new HeightmapError("Interlaced PNG heightmaps are not supported");
  if (bitDepth !== 8 && bitDepth !== 16) {
    throw new HeightmapError(`Unsupported PNG bit depth ${bitDepth} (expected 8 or 16)`);
  }
  if (channels === undefined) {
    throw new HeightmapError(
      `Unsupported PNG color type ${colorType} (expected grayscale, grayscale+alpha, RGB, or RGBA)`,
    );
  }
  if (data.length === 0) throw new HeightmapError("PNG contains no image data");
  // Checked before the row size is used, as the width and height are mere claims of the file.
  if (width * height > MAX_PIXELS) throw new HeightmapError(`Heightmap PNG is too large (${width} × ${height} pixels)`);

  // Whole bytes, since only depths of 8 and 16 get here: RGB at 16 bits takes 6. A row two pixels
  // wide then has a stride of 13, its filter byte included.
  const pixelBytes = (channels * bitDepth) / 8;
  const stride = 1 + width * pixelBytes;
  const rows = await inflate(joinBytes(data), "deflate", height * stride).catch((error: unknown) => {
    throw new HeightmapError(`Could not decompress PNG image data: ${errorText(error)}`);
  });
  // A stream may end early without an error, and the missing rows would otherwise be read as
  // black.
  if (rows.length < height * stride) throw new HeightmapError("Decompressed PNG image data is truncated");

  const values = new Float32Array(width * height);
  // The first row has none above it, and the format counts that as zeros.
  let above = new Uint8Array(stride - 1);
  for (let y = 0; y < height; y++) {
    // A view into rows and not a copy: unfilter restores it in place, and it then serves as the
    // row above for the next, so the rows must be taken from top to bottom.
    const row = rows.subarray(y * stride + 1, (y + 1) * stride);
    unfilter(rows[y * stride] ?? 0, row, above, pixelBytes);
    // Takes the index of a sample, not of a byte; at 16 bits the high byte comes first, so 128, 0
    // is 32768 / 65535.
    const sample = (at: number): number =>
      bitDepth === 8 ? (row[at] ?? 0) / 255 : ((row[2 * at] ?? 0) * 256 + (row[2 * at + 1] ?? 0)) / 65_535;
    for (let x = 0, at = 0; x < width; x++, at += channels) {
      // One or two channels mean grey, and the first is the brightness. The weights for red, green
      // and blue add up to 1, so white stays 1. Alpha is passed over by the step of the loop.
      values[y * width + x] =
        channels < 3 ? sample(at) : 0.2126 * sample(at) + 0.7152 * sample(at + 1) + 0.0722 * sample(at + 2);
    }
    above = row;
  }
  return { ...picture, values };
}

function readChunks(bytes: Uint8Array): { header: PngHeader | null; data: readonly Uint8Array[] } {
  // The signature takes 8 bytes and a full IHDR chunk 25, so nothing shorter than 33 can be a
  // picture.
  if (bytes.length < 33 || SIGNATURE.some((byte, at) => bytes[at] !== byte)) {
    throw new HeightmapError("File is not a PNG image");
  }
  const view = dataViewOf(bytes);
  let header: PngHeader | null = null;
  const data: Uint8Array[] = [];
  // An empty chunk takes 12 bytes: length, type and checksum, four each. Fewer bytes at the end
  // are ignored.
  for (let at = SIGNATURE.length; at + 12 <= bytes.length;) {
    // The end of the chunk's data; the checksum after it must be there but is not compared.
    const end = at + 8 + view.getUint32(at);
    if (end + 4 > bytes.length) throw new HeightmapError("PNG file is truncated");
    const type = String.fromCodePoint(...bytes.subarray(at + 4, at + 8));
    if (type === "IEND") break;
    if (type === "IHDR") header = readHeader(bytes.subarray(at + 8, end));
    // Several IDAT chunks form one compressed stream, so they are kept in file order, as views,
    // and joined by decodePng.
    if (type === "IDAT") data.push(bytes.subarray(at + 8, end));
    at = end + 4;
  }
  return { header, data };
}

function readHeader(chunk: Uint8Array): PngHeader {
  if (chunk.length < 13) throw new HeightmapError("PNG IHDR chunk is malformed");
  const view = dataViewOf(chunk);
  // Reads two one-byte fields at once, compression and filter method; zero is the only value the
  // format defines for either.
  if (view.getUint16(10) !== 0) throw new HeightmapError("Unsupported PNG compression or filter method");
  return {
    width: view.getUint32(0),
    height: view.getUint32(4),
    bitDepth: view.getUint8(8),
    colorType: view.getUint8(9),
    interlace: view.getUint8(12),
  };
}

/** A row holds how each byte differs from a guess made of its neighbours; by filter. */
const GUESSES: readonly ((left: number, up: number, corner: number) => number)[] = [
  () => 0,
  (left) => left,
  (_, up) => up,
  (left, up) => (left + up) >> 1,
  (left, up, corner) => {
    // The estimate is left + up - corner, and the neighbour nearest to it wins; ties go to left,
    // then up. With left 50, up 60 and corner 40 the estimate is 70, the distances are 20, 10 and
    // 30, and up is taken.
    const toLeft = Math.abs(up - corner);
    const toUp = Math.abs(left - corner);
    const toCorner = Math.abs(left + up - 2 * corner);
    if (toLeft <= toUp && toLeft <= toCorner) return left;
    return toUp <= toCorner ? up : corner;
  },
];

function unfilter(filter: number, row: Uint8Array, above: Uint8Array, pixelBytes: number): void {
  const guess = GUESSES[filter];
  if (!guess) throw new HeightmapError(`Invalid PNG row filter ${filter}`);
  for (let at = 0; at < row.length; at++) {
    // Runs from left to right, because the left neighbour must already be restored. It lies a
    // whole pixel back, so that like channels are compared; before the row's start it counts as
    // zero. The byte array wraps the sum: 200 + 100 is stored as 44.
    row[at] = (row[at] ?? 0) + guess(row[at - pixelBytes] ?? 0, above[at] ?? 0, above[at - pixelBytes] ?? 0);
  }
}
