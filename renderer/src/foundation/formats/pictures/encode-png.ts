import { joinBytes } from "#foundation/basics/bytes/join-bytes.ts";
import { crc32 } from "#foundation/basics/bytes/zip/crc32.ts";

const SIGNATURE = Uint8Array.of(137, 80, 78, 71, 13, 10, 26, 10);
/** 8 bits for each of red, green, blue and alpha; then the packing, the filters and the order of rows, which are the plain ones. */
const PIXEL_FORMAT = [8, 6, 0, 0, 0];
/** How much is packed at a time. */
const SLICE_BYTES = 2 ** 18;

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
  const rowBytes = width * 4;
  const rowsAtOnce = Math.ceil(SLICE_BYTES / (rowBytes + 1));
  let y = 0;
  return new ReadableStream({
    pull(controller) {
      const count = Math.min(rowsAtOnce, height - y);
      if (count <= 0) {
        controller.close();
        return;
      }
      const rows = new Uint8Array(count * (rowBytes + 1));
      let end = 0;
      for (const last = y + count; y < last; y += 1) {
        const start = y * rowBytes;
        rows[end] = 1;
        rows.set(rgba.subarray(start, start + 4), end + 1);
        end += 5;
        for (let at = start + 4; at < start + rowBytes; at += 1) {
          rows[end] = (rgba[at] ?? 0) - (rgba[at - 4] ?? 0);
          end += 1;
        }
      }
      controller.enqueue(rows);
    },
  });
}

function chunk(type: string, data: Uint8Array): Uint8Array {
  const named = joinBytes([new TextEncoder().encode(type), data]);
  return joinBytes([Uint8Array.from(bigEndian(data.length)), named, Uint8Array.from(bigEndian(crc32(named)))]);
}

const bigEndian = (value: number): readonly number[] => [value >>> 24, value >>> 16, value >>> 8, value];
