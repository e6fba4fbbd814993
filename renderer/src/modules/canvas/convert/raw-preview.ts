import { joinBytes } from "#foundation/basics/bytes/join-bytes.ts";

import { exifOrientation } from "../pictures/exif-orientation.ts";
import { sniffPicture } from "../pictures/sniff-picture.ts";

import { largestEmbeddedJpeg } from "./embedded-jpeg.ts";

/** A segment of EXIF data that holds nothing but the orientation. */
const EXIF_SEGMENT = [
  0xff, 0xe1, 0, 34, 0x45, 0x78, 0x69, 0x66, 0, 0, 0x4d, 0x4d, 0, 42, 0, 0, 0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, 0,
  0, 0, 0, 0, 0, 0,
];
const ORIENTATION_AT = 29;

/** The preview in a camera's own file, the way up that the camera was held: often only the file around it tells. */
export function rawPreview(file: Uint8Array): Uint8Array | null {
  const preview = largestEmbeddedJpeg(file);
  const orientation = exifOrientation(file);
  if (!preview || orientation === null || sniffPicture(preview)?.orientation !== null) return preview;
  const exif = Uint8Array.from(EXIF_SEGMENT);
  exif[ORIENTATION_AT] = orientation;
  return joinBytes([preview.subarray(0, 2), exif, preview.subarray(2)]);
}
