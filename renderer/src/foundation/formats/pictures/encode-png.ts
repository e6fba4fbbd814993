import { joinBytes } from "#foundation/basics/bytes/join-bytes.ts";
import { crc32 } from "#foundation/basics/bytes/zip/crc32.ts";

const SIGNATURE = Uint8Array.of(137, 80, 78, 71, 13, 10, 26, 10);
/** 8 bits for each of red, green, blue and alpha; then the packing, the filters and the order of rows, which are the plain ones. */
const PIXEL_FORMAT = [8, 6, 0, 0, 0];
/** How much is packed at a time. */
const SLICE_BYTES = 2 ** 20;

/** Takes straight colours, the top row first. Runs in every thread, and without a canvas. */
export async function encodePng(
  rgba: Uint8Array | Uint8ClampedArray,
  width: number,
  height: number,
): Promise<Uint8Array<ArrayBuffer>> {
  if (rgba.length !== width * height * 4) throw new Error("Pixel buffer size does not match");
  const packed: Uint8Array[] = [];
  for await (const part of filteredRows(rgba, width, height).pipeThrough(new CompressionStream("deflate"))) {
    packed.push(part);
  }
  return joinBytes([
    SIGNATURE,
    chunk("IHDR", Uint8Array.of(...bigEndian(width), ...bigEndian(height), ...PIXEL_FORMAT)),
    chunk("IDAT", joinBytes(packed)),
    chunk("IEND", new Uint8Array()),
  ]);
}

/** Each row begins with its filter, number 1: of every pixel, the row holds how it differs from the one to its left. */
function filteredRows(
  rgba: Uint8Array | Uint8ClampedArray,
  width: number,
  height: number,
): ReadableStream<Uint8Array<ArrayBuffer>> {
  // Four bytes at a time, which have to begin at a multiple of four.
  const { buffer, byteOffset } = rgba.byteOffset % 4 === 0 ? rgba : rgba.slice();
  const pixels = new Uint32Array(buffer, byteOffset, width * height);
  const differences = new Uint32Array(width);
  const differentBytes = new Uint8Array(differences.buffer);
  const rowBytes = 1 + 4 * width;
  const rowsAtOnce = Math.ceil(SLICE_BYTES / rowBytes);
  let y = 0;
  return new ReadableStream({
    pull(controller) {
      const count = Math.min(rowsAtOnce, height - y);
      if (count <= 0) {
        controller.close();
        return;
      }
      const rows = new Uint8Array(count * rowBytes);
      for (let row = 0; row < count; row += 1, y += 1) {
        let left = 0;
        for (let x = 0, at = y * width; x < width; x += 1, at += 1) {
          const pixel = pixels[at] ?? 0;
          differences[x] = pixel === left ? 0 : subtractBytes(pixel, left);
          left = pixel;
        }
        rows[row * rowBytes] = 1;
        rows.set(differentBytes, row * rowBytes + 1);
      }
      controller.enqueue(rows);
    },
  });
}

/** Each of the four bytes by itself: the highest bits are left out, so that nothing is borrowed from a neighbour. */
const subtractBytes = (from: number, amount: number): number =>
  ((from | 0x80_80_80_80) - (amount & 0x7f_7f_7f_7f)) ^ ((from ^ ~amount) & 0x80_80_80_80);

function chunk(type: string, data: Uint8Array): Uint8Array {
  const named = joinBytes([new TextEncoder().encode(type), data]);
  return joinBytes([Uint8Array.from(bigEndian(data.length)), named, Uint8Array.from(bigEndian(crc32(named)))]);
}

const bigEndian = (value: number): readonly number[] => [value >>> 24, value >>> 16, value >>> 8, value];
