import { joinBytes } from "#foundation/basics/bytes/join-bytes.ts";
import { crc32 } from "#foundation/basics/bytes/zip/crc32.ts";

const SIGNATURE = Uint8Array.of(137, 80, 78, 71, 13, 10, 26, 10);
/** How much is packed at a time. */
const SLICE_BYTES = 2 ** 20;

/** Of every so many rows, pixels are looked at to see what kind of picture it is. */
const SAMPLED_ROWS = 16;

/** Takes straight colours, the top row first. Runs in every thread, and without a canvas. */
export async function encodePng(
  rgba: Uint8Array | Uint8ClampedArray,
  width: number,
  height: number,
): Promise<Uint8Array<ArrayBuffer>> {
  if (rgba.length !== width * height * 4) throw new Error("Pixel buffer size does not match");
  // Four bytes at a time, which have to begin at a multiple of four.
  const { buffer, byteOffset } = rgba.byteOffset % 4 === 0 ? rgba : rgba.slice();
  const pixels = new Uint32Array(buffer, byteOffset, width * height);
  const hasAlpha = !isOpaque(pixels);
  const packed: Uint8Array[] = [];
  for await (const part of packedRows(pixels, width, height, hasAlpha).pipeThrough(new CompressionStream("deflate"))) {
    packed.push(part);
  }
  // 8 bits for each colour; then the packing, the filters and the order of rows, which are the plain ones.
  const pixelFormat = [8, hasAlpha ? 6 : 2, 0, 0, 0];
  return joinBytes([
    SIGNATURE,
    chunk("IHDR", Uint8Array.of(...bigEndian(width), ...bigEndian(height), ...pixelFormat)),
    chunk("IDAT", joinBytes(packed)),
    chunk("IEND", new Uint8Array()),
  ]);
}

function isOpaque(pixels: Uint32Array): boolean {
  let shared = -1;
  for (let at = 0; at < pixels.length; at += 1) shared &= pixels[at] ?? 0;
  return shared >>> 24 === 255;
}

/**
 * Each row begins with its filter. In photos and scans that is number 1: of every pixel, the row holds how it differs from
 * the one to its left. Drawings, where most pixels are the same as that one, pack better and much faster as they are.
 */
function packedRows(
  pixels: Uint32Array,
  width: number,
  height: number,
  hasAlpha: boolean,
): ReadableStream<Uint8Array<ArrayBuffer>> {
  const filter = isDrawing(pixels, width, height) ? 0 : 1;
  const pixelBytes = hasAlpha ? 4 : 3;
  const row = new Uint32Array(4 * Math.ceil(width / 4));
  const rowBytes = new Uint8Array(row.buffer, 0, pixelBytes * width);
  const rowSize = 1 + rowBytes.length;
  const rowsAtOnce = Math.ceil(SLICE_BYTES / rowSize);
  let y = 0;
  return new ReadableStream({
    pull(controller) {
      const count = Math.min(rowsAtOnce, height - y);
      if (count <= 0) {
        controller.close();
        return;
      }
      const rows = new Uint8Array(count * rowSize);
      for (let at = 0; at < rows.length; at += rowSize, y += 1) {
        row.set(pixels.subarray(y * width, (y + 1) * width));
        if (filter === 1) subtractNeighbours(row);
        if (!hasAlpha) dropAlpha(row);
        rows[at] = filter;
        rows.set(rowBytes, at + 1);
      }
      controller.enqueue(rows);
    },
  });
}

function isDrawing(pixels: Uint32Array, width: number, height: number): boolean {
  let repeated = 0;
  let looked = 0;
  for (let y = 0; y < height; y += SAMPLED_ROWS) {
    for (let at = y * width + 1; at < (y + 1) * width; at += 1, looked += 1) {
      if (pixels[at] === pixels[at - 1]) repeated += 1;
    }
  }
  return 2 * repeated > looked;
}

function subtractNeighbours(row: Uint32Array): void {
  let left = 0;
  for (let x = 0; x < row.length; x += 1) {
    const pixel = row[x] ?? 0;
    row[x] = pixel === left ? 0 : subtractBytes(pixel, left);
    left = pixel;
  }
}

/** Moves the three colours of all pixels together. The length is a multiple of four: so many pixels fill three numbers. */
function dropAlpha(row: Uint32Array): void {
  for (let from = 0, to = 0; from < row.length; from += 4, to += 3) {
    const second = row[from + 1] ?? 0;
    const third = row[from + 2] ?? 0;
    row[to] = ((row[from] ?? 0) & 0xff_ff_ff) | (second << 24);
    row[to + 1] = ((second >>> 8) & 0xff_ff) | (third << 16);
    row[to + 2] = ((third >>> 16) & 0xff) | ((row[from + 3] ?? 0) << 8);
  }
}

/** Each of the four bytes by itself: the highest bits are left out, so that nothing is borrowed from a neighbour. */
const subtractBytes = (from: number, amount: number): number =>
  ((from | 0x80_80_80_80) - (amount & 0x7f_7f_7f_7f)) ^ ((from ^ ~amount) & 0x80_80_80_80);

function chunk(type: string, data: Uint8Array): Uint8Array {
  const named = joinBytes([new TextEncoder().encode(type), data]);
  return joinBytes([Uint8Array.from(bigEndian(data.length)), named, Uint8Array.from(bigEndian(crc32(named)))]);
}

const bigEndian = (value: number): readonly number[] => [value >>> 24, value >>> 16, value >>> 8, value];
