/*
 * Checks the size and type read from the heads of generated picture files, and that unusable files
 * give null.
 */
import { expect, it } from "vitest";

import { greyPng } from "#test/support/files/grey-png.ts";
import { jpegStream } from "#test/support/files/jpeg-stream.ts";

import { sniffPicture } from "./sniff-picture.ts";

/**
 * The sides differ, so that an exchange of width and height shows.
 */
const SIZE = { width: 80, height: 40 };

// Orientation 6 swaps the sides, 3 turns the picture without swapping them, and 9 lies outside 1
// to 8 and is ignored.
it.each([
  ["a JPEG", jpegStream(SIZE), "image/jpeg", [80, 40]],
  ["a progressive JPEG", jpegStream({ ...SIZE, frame: 0xc2 }), "image/jpeg", [80, 40]],
  ["a photo that was taken upside down", jpegStream({ ...SIZE, orientation: 3 }), "image/jpeg", [80, 40]],
  ["an upright photo, which is stored lying", jpegStream({ ...SIZE, orientation: 6 }), "image/jpeg", [40, 80]],
  ["a photo with a wrong orientation", jpegStream({ ...SIZE, orientation: 9 }), "image/jpeg", [80, 40]],
  ["a PNG", greyPng(80, 40, () => 0), "image/png", [80, 40]],
])("reads how large %s is shown", (_name, bytes, mime, [width, height]) => {
  expect(sniffPicture(bytes)).toMatchObject({ mime, width, height });
});

// The GIF is padded to 40 bytes, so its signature decides and not its length.
it.each([
  ["nothing", new Uint8Array()],
  ["a JPEG without a picture", jpegStream(SIZE).subarray(0, 12)],
  ["a JPEG of no width", jpegStream({ ...SIZE, width: 0 })],
  ["a PNG of no height", greyPng(80, 0, () => 0)],
  ["a GIF", Buffer.from("GIF89a".padEnd(40, "\0"))],
])("takes %s for no picture", (_name, bytes) => {
  expect(sniffPicture(bytes)).toBeNull();
});
