import { dataViewOf } from "#foundation/basics/bytes/data-view-of.ts";

const ORIENTATION = 0x01_12;
const SHORT = 3;

/** How a picture is to be turned and mirrored for people, from 1 to 8; null when its EXIF data doesn't say. */
export function exifOrientation(exif: Uint8Array): number | null {
  if (exif.length < 14) return null;
  const view = dataViewOf(exif);
  const order = view.getUint16(0);
  const isLittle = order === 0x49_49;
  if (!isLittle && order !== 0x4d_4d) return null;
  const start = view.getUint32(4, isLittle);
  if (start + 2 > exif.length) return null;
  const count = view.getUint16(start, isLittle);
  for (let entry = start + 2; entry < start + 2 + 12 * count && entry + 12 <= exif.length; entry += 12) {
    if (view.getUint16(entry, isLittle) !== ORIENTATION) continue;
    const value = view.getUint16(entry + 8, isLittle);
    const isWhole = view.getUint16(entry + 2, isLittle) === SHORT && view.getUint32(entry + 4, isLittle) === 1;
    return isWhole && value >= 1 && value <= 8 ? value : null;
  }
  return null;
}

/** Whether width and height change places. */
export const turnsAside = (orientation: number | null): boolean => orientation !== null && orientation >= 5;
