/*
 * Has the browser decode a picture and draws it again as PNG. The size that the file claims is
 * checked against the pixel limit first, and only then is the picture decoded and handed to
 * `drawToPng`.
 */
import { dataViewOf } from "#foundation/basics/bytes/data-view-of.ts";

import { hasTooManyPixels, tooManyPixels, type PictureSize } from "../pictures/picture-limits.ts";

import { drawToPng } from "./draw-to-png.ts";

const MIME_TYPES = { bmp: "image/bmp", gif: "image/gif", ico: "image/x-icon", webp: "image/webp" } as const;

/** Formats that the browser reads, but the project doesn't keep. */
export type RedrawnFormat = keyof typeof MIME_TYPES;

export async function redrawPicture(bytes: Uint8Array, format: RedrawnFormat): Promise<Uint8Array> {
  // Outside a browser there may be no decoder at all.
  if (!("createImageBitmap" in globalThis)) {
    throw new Error("This picture format is converted by the app; insert a PNG or JPEG here");
  }
  const claimed = claimedSize(bytes, format);
  if (hasTooManyPixels(claimed)) throw tooManyPixels(claimed);
  const bitmap = await createImageBitmap(new Blob([new Uint8Array(bytes)], { type: MIME_TYPES[format] })).catch(() => {
    throw new Error(`The ${format.toUpperCase()} picture is damaged`);
  });
  try {
    return await drawToPng(bitmap, bitmap.width, bitmap.height);
  } finally {
    // Frees the decoded pixels even when drawing fails.
    bitmap.close();
  }
}

const NO_SIZE: PictureSize = { width: 0, height: 0 };

/** Read before anything is decoded: a few bytes can claim more pixels than the memory holds. Icons are always small. */
function claimedSize(bytes: Uint8Array, format: RedrawnFormat): PictureSize {
  // The furthest read below ends at byte 29, so 30 bytes keep all of them inside the view.
  if (bytes.length < 30 || format === "ico") return NO_SIZE;
  const view = dataViewOf(bytes);
  const sizeAt = (at: number): PictureSize => ({
    width: view.getUint16(at, true),
    height: view.getUint16(at + 2, true),
  });
  if (format === "gif") return sizeAt(6);
  if (format === "bmp") {
    // The first of them has a head of 12 bytes.
    if (view.getUint32(14, true) === 12) return sizeAt(18);
    // A negative height is valid here and means that the rows run from top to bottom.
    return { width: Math.abs(view.getInt32(18, true)), height: Math.abs(view.getInt32(22, true)) };
  }
  const chunk = view.getUint8(15);
  const threeBytes = (at: number): number => (view.getUint32(at, true) & 0xff_ff_ff) + 1;
  if (chunk === 0x58) return { width: threeBytes(24), height: threeBytes(26) >> 8 };
  if (chunk === 0x4c) {
    const bits = view.getUint32(21, true);
    // Two fields of 14 bits, each holding the size less one: a picture of 4 × 2 stores 3 and 1, so
    // `bits` starts as 3 + 16,384 = 16,387.
    return { width: (bits & 0x3f_ff) + 1, height: ((bits >>> 14) & 0x3f_ff) + 1 };
  }
  const { width, height } = sizeAt(26);
  // The upper two bits of each number are a scaling hint, not part of the size.
  return { width: width & 0x3f_ff, height: height & 0x3f_ff };
}
