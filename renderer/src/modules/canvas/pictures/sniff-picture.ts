import { dataViewOf } from "#foundation/basics/bytes/data-view-of.ts";

import { exifOrientation, turnsAside } from "./exif-orientation.ts";
import type { PictureSize } from "./picture-limits.ts";

export type PictureMimeType = "image/png" | "image/jpeg";

/** What the head of a picture file tells. The size is that of the picture as it is shown: cameras store upright ones lying. */
export interface PictureHeader extends PictureSize {
  readonly mime: PictureMimeType;
  /** Whether every browser decodes it; the streams in camera files often are of another kind. */
  readonly isCommon: boolean;
  /** As its EXIF data has it; null when that doesn't say. */
  readonly orientation: number | null;
}

/** Null unless it is a PNG or JPEG file. */
export function sniffPicture(bytes: Uint8Array): PictureHeader | null {
  const view = dataViewOf(bytes);
  if (bytes.length >= 24 && view.getUint32(0) === 0x89_50_4e_47) return sniffPng(bytes, view);
  if (bytes.length >= 4 && view.getUint16(0) === 0xff_d8) return sniffJpeg(bytes, view);
  return null;
}

const IHDR = 0x49_48_44_52;
const IDAT = 0x49_44_41_54;
const EXIF = 0x65_58_49_66;

function sniffPng(bytes: Uint8Array, view: DataView): PictureHeader | null {
  if (view.getUint32(12) !== IHDR) return null;
  const size = { width: view.getUint32(16), height: view.getUint32(20) };
  let orientation: number | null = null;
  for (let at = 8; at + 12 <= bytes.length;) {
    const [length, type] = [view.getUint32(at), view.getUint32(at + 4)];
    if (type === IDAT) break;
    if (type === EXIF) orientation ??= exifOrientation(bytes.subarray(at + 8, at + 8 + length));
    at += 12 + length;
  }
  return headerOf("image/png", size, orientation, true);
}

const START_OF_SCAN = 0xda;
const APP1 = 0xe1;
const EXIF_MARK = "Exif\0\0";

const isFrameStart = (marker: number): boolean =>
  marker >= 0xc0 && marker <= 0xcf && marker !== 0xc4 && marker !== 0xc8 && marker !== 0xcc;

function sniffJpeg(bytes: Uint8Array, view: DataView): PictureHeader | null {
  let size: PictureSize | null = null;
  let isCommon = false;
  let orientation: number | null = null;
  // Behind the frame's head only the orientation may still follow.
  for (let at = 2; at + 9 < bytes.length && bytes[at] === 0xff;) {
    const marker = view.getUint8(at + 1);
    if (marker === 0xff) {
      at += 1;
      continue;
    }
    const length = view.getUint16(at + 2);
    if (marker === START_OF_SCAN || length < 2) break;
    if (isFrameStart(marker) && !size) {
      size = { height: view.getUint16(at + 5), width: view.getUint16(at + 7) };
      isCommon = marker <= 0xc2 && bytes[at + 4] === 8;
    }
    if (marker === APP1) orientation ??= orientationOf(bytes.subarray(at + 4, at + 2 + length));
    at += 2 + length;
  }
  return size && headerOf("image/jpeg", size, orientation, isCommon);
}

const orientationOf = (segment: Uint8Array): number | null =>
  String.fromCodePoint(...segment.subarray(0, 6)) === EXIF_MARK ? exifOrientation(segment.subarray(6)) : null;

function headerOf(
  mime: PictureMimeType,
  { width, height }: PictureSize,
  orientation: number | null,
  isCommon: boolean,
): PictureHeader | null {
  if (width === 0 || height === 0) return null;
  const [shownWidth, shownHeight] = turnsAside(orientation) ? [height, width] : [width, height];
  return { mime, width: shownWidth, height: shownHeight, isCommon, orientation };
}
