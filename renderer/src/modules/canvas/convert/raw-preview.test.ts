/*
 * Checks that `rawPreview` passes the camera file's orientation on to a preview that has none, and
 * leaves a preview's own orientation alone.
 */
import { expect, it } from "vitest";

import { exifSegment, jpegStream } from "#test/support/files/jpeg-stream.ts";

import { sniffPicture } from "../pictures/sniff-picture.ts";

import { rawPreview } from "./raw-preview.ts";

/** Camera files begin like the EXIF data of a photo. */
const cameraFile = (orientation: number, preview: Uint8Array): Uint8Array =>
  Buffer.concat([Uint8Array.from(exifSegment(orientation).slice(10)), preview]);

it.each([
  ["turns a preview that doesn't know how the camera was held", undefined, [1152, 1728]],
  ["leaves one alone that does", 1, [1728, 1152]],
])("%s", (_name, orientation, [width, height]) => {
  const preview = jpegStream({ width: 1728, height: 1152, ...(orientation && { orientation }) });
  // The file says 6, a quarter turn, so 1728 × 1152 is reported as 1152 × 1728 once that is
  // written into the preview.
  const found = rawPreview(cameraFile(6, preview));
  expect(found && sniffPicture(found)).toMatchObject({ width, height });
});
