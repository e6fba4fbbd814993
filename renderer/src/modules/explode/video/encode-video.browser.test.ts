/*
 * Encodes videos and plays them in the browser to check that each time shows the frame that
 * belongs there. Every picture carries its own index as eight black or white stripes, which are
 * read back from the playing video. Further tests cover a video of one frame, cancelling, and
 * input that is refused.
 */
import { expect, it, vi } from "vitest";

import { encodeVideo, type VideoFormat, type VideoPicture } from "./encode-video.ts";

const [WIDTH, HEIGHT, FPS] = [320, 180, 30] as const;
/**
 * Enough for indexes up to 255, so the 150 frames below stay distinct.
 */
const BITS = 8;

/** Shows its number in stripes, the lowest bit at the left. */
async function numbered(index: number): Promise<VideoPicture> {
  const data = new Uint8ClampedArray(WIDTH * HEIGHT * 4).fill(255);
  for (let pixel = 0; pixel < WIDTH * HEIGHT; pixel += 1) {
    // Each stripe is 40 pixels wide: the pixel in column 100 belongs to bit 2.
    const bit = Math.floor(((pixel % WIDTH) * BITS) / WIDTH);
    // The end is exclusive, so red, green and blue are set and alpha keeps its 255.
    data.fill(((index >> bit) & 1) * 255, 4 * pixel, 4 * pixel + 3);
  }
  return { data, width: WIDTH, height: HEIGHT };
}

async function play(bytes: Uint8Array<ArrayBuffer>, type: string): Promise<HTMLVideoElement> {
  const video = document.createElement("video");
  video.muted = true;
  video.src = URL.createObjectURL(new Blob([bytes], { type }));
  // From state 2 on, the picture at the present position can be drawn.
  await vi.waitFor(() => expect(video.readyState).toBeGreaterThanOrEqual(2));
  return video;
}

function shownNumber(video: HTMLVideoElement): number {
  const context = new OffscreenCanvas(WIDTH, HEIGHT).getContext("2d");
  context?.drawImage(video, 0, 0);
  const pixels = context?.getImageData(0, HEIGHT / 2, WIDTH, 1).data;
  // Samples the middle of each stripe, away from edges that compression may blur. For bit 0 that
  // is column 20, at byte 80.
  const middles = Array.from({ length: BITS }, (_, bit) => 4 * Math.floor(((bit + 0.5) * WIDTH) / BITS));
  // Halfway between black and white is the border, so slightly altered colours still read
  // correctly. Stripes 1, 3, 4 and 6 in white give 2 + 8 + 16 + 64 = 90.
  return middles.reduce((sum, at, bit) => sum + ((pixels?.[at] ?? 0) > 127 ? 2 ** bit : 0), 0);
}

async function expectNumber(video: HTMLVideoElement, frame: number, at: number): Promise<void> {
  video.currentTime = at;
  // The picture may come a moment after the player says that it is there.
  await vi.waitFor(() => expect([video.seeking, shownNumber(video)]).toEqual([false, frame]));
}

it.each<VideoFormat>(["mp4", "webm"])("writes %s files in which the browser finds every frame", async (format) => {
  // Five seconds at 30 fps. The frames are visited out of order, so the player has to seek both
  // ways, and each is asked for at the middle of its time, where rounding can't reach a neighbour.
  const frameCount = 150;
  const bytes = await encodeVideo(frameCount, numbered, { format, width: WIDTH, height: HEIGHT, fps: FPS });
  const video = await play(bytes, `video/${format}`);
  expect([video.videoWidth, video.videoHeight, video.duration]).toEqual([WIDTH, HEIGHT, frameCount / FPS]);
  // oxlint-disable-next-line no-await-in-loop -- a player shows one frame at a time
  for (const frame of [149, 0, 59, 60, 61, 137, 1, 119]) await expectNumber(video, frame, (frame + 0.5) / FPS);
});

it.each<VideoFormat>(["mp4", "webm"])("writes %s files of a single frame", async (format) => {
  const options = { format, width: WIDTH, height: HEIGHT, fps: 24 };
  const video = await play(await encodeVideo(1, () => numbered(90), options), `video/${format}`);
  await expectNumber(video, 90, 0);
});

it("stops at the next frame when it is cancelled", async () => {
  const stop = new AbortController();
  const asked: number[] = [];
  const frameAt = (index: number): Promise<VideoPicture> => {
    asked.push(index);
    // A click would come in a task of its own.
    if (index === 3) setTimeout(() => stop.abort());
    // Each picture takes 5 ms, so the abort comes while frame 3 is still awaited.
    return new Promise((resolve) => setTimeout(() => resolve(numbered(index)), 5));
  };
  const options = { format: "mp4", width: WIDTH, height: HEIGHT, fps: FPS, signal: stop.signal } as const;
  await expect(encodeVideo(100, frameAt, options)).rejects.toMatchObject({ name: "AbortError" });
  // Frame 3 had been asked for before the abort, and none may follow it.
  expect(asked).toEqual([0, 1, 2, 3]);
});

// Each case replaces part of the usual size. The pictures stay 320×180, so a width of 322 passes
// the check for even numbers and fails at the first frame.
it.each([
  ["odd sizes", { width: 321 }, "Video width and height must be even"],
  ["pictures of another size", { width: 322 }, "Frame 0 is 320×180, not 322×180"],
  [
    "what the browser can't encode",
    { width: 7680, height: 4320 },
    "This browser cannot encode H.264 at 7680×4320 30 fps",
  ],
])("refuses %s", async (_what, size, message) => {
  const options = { format: "mp4", fps: FPS, height: HEIGHT, ...size } as const;
  await expect(encodeVideo(2, numbered, options)).rejects.toThrow(message);
});
