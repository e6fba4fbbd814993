/*
 * Lays out the signature, head and pixel data of a greyscale PNG, asking a function for each pixel
 * and deflating all rows as one block.
 */
import { deflateSync } from "node:zlib";

import { crc32 } from "#foundation/basics/bytes/zip/crc32.ts";

function pngChunk(type: string, data: Uint8Array): Buffer {
  const chunk = Buffer.concat([Buffer.alloc(4), Buffer.from(type), data, Buffer.alloc(4)]);
  chunk.writeUInt32BE(data.length);
  // Covers name and data, but neither the length before them nor these last four bytes.
  chunk.writeUInt32BE(crc32(chunk.subarray(4, -4)), chunk.length - 4);
  return chunk;
}

/** `grey` runs from 0 to 255, and `y` from the top. */
export function greyPng(width: number, height: number, grey: (x: number, y: number) => number): Buffer {
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width);
  head.writeUInt32BE(height, 4);
  // Eight bits a pixel; the zero after it stands for greyscale.
  head[8] = 8;
  // Each row begins with its filter, which is none.
  const rows = new Uint8Array((width + 1) * height).map((_, at) => {
    const x = (at % (width + 1)) - 1;
    return x < 0 ? 0 : grey(x, Math.floor(at / (width + 1)));
  });
  return Buffer.concat([
    Buffer.from("89504e470d0a1a0a", "hex"),
    pngChunk("IHDR", head),
    pngChunk("IDAT", deflateSync(rows)),
  ]);
}
