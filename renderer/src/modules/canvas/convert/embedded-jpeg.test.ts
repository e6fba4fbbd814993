/*
 * Checks that `largestEmbeddedJpeg` picks the right stream from made-up camera files, and that it
 * gives up in time on a file full of false beginnings.
 */
import { expect, it } from "vitest";

import { jpegStream } from "#test/support/files/jpeg-stream.ts";

import { largestEmbeddedJpeg } from "./embedded-jpeg.ts";

const thumbnail = jpegStream({ width: 160, height: 120 });
const preview = jpegStream({ width: 1728, height: 1152 });
/**
 * Each has 2360 × 1798 = 4,243,280 pixels against the preview's 1,990,656, so size alone would
 * choose the wrong stream.
 */
const sensorData = [
  jpegStream({ width: 2360, height: 1798, frame: 0xc3, bits: 14 }),
  jpegStream({ width: 2360, height: 1798, frame: 0xc1, bits: 12 }),
];
const fileOf = (...parts: readonly Uint8Array[]): Uint8Array =>
  Buffer.concat(parts.flatMap((part) => [Buffer.from([0xff, 0xd8, 0, 9]), part]));

it.each([
  ["the preview, not the larger data of the sensor", fileOf(thumbnail, preview, ...sensorData), preview],
  ["the thumbnail, where there is nothing else", fileOf(thumbnail), thumbnail],
  ["the thumbnail, where the preview is cut off", fileOf(thumbnail, preview.subarray(0, -1)), thumbnail],
  ["nothing, where all is the sensor's", fileOf(...sensorData), null],
])("finds %s", (_name, file, expected) => {
  expect(largestEmbeddedJpeg(file)).toEqual(expected);
});

it("gives a file up that only ever begins pictures", () => {
  // Each of 300,000 beginnings leads through all those behind it.
  const beginning = Uint8Array.of(0xff, 0xd8, 0xff, 0xe0, 0, 4, 0xff, 0xe1, 0, 2);
  // Ten bytes repeated 300,000 times. A walk runs to the end of the file in vain, so the fifth one
  // exceeds the limit of four file lengths and ends the search.
  const file = new Uint8Array(3_000_000).map((_, at) => beginning[at % beginning.length] ?? 0);
  const startedAt = performance.now();
  expect(largestEmbeddedJpeg(file)).toBeNull();
  expect(performance.now() - startedAt).toBeLessThan(10_000);
});
