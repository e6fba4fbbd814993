/*
 * Checks the codec strings and default bitrates that the encoder is asked for at common sizes.
 * Both forms get the same bitrate, a tenth of a bit for each pixel: 1280 × 720 × 24 × 0.1 =
 * 2,211,840.
 */
import { expect, it } from "vitest";

import { videoEncoderConfig } from "./encode-video.ts";

it.each([
  [1280, 720, 24, "avc1.64001f", "vp09.00.31.08", 2_211_840],
  [1280, 720, 60, "avc1.640020", "vp09.00.40.08", 5_529_600],
  [1920, 1080, 30, "avc1.640028", "vp09.00.40.08", 6_220_800],
  [1920, 1080, 60, "avc1.64002a", "vp09.00.41.08", 12_441_600],
  [3840, 2160, 30, "avc1.640033", "vp09.00.50.08", 24_883_200],
  [3840, 2160, 60, "avc1.640034", "vp09.00.51.08", 49_766_400],
])("asks for a stream that holds %i × %i at %i fps", async (width, height, fps, avc, vp9, bitrate) => {
  const configs = (["mp4", "webm"] as const).map((format) => videoEncoderConfig({ format, width, height, fps }));
  expect(configs).toMatchObject([
    { codec: avc, bitrate },
    { codec: vp9, bitrate },
  ]);
});
