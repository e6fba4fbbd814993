/*
 * Turns pictures that are drawn on demand into the bytes of a finished MP4 or WebM file. The
 * settings are tested against the browser first, then each picture is drawn, wrapped as a frame
 * and handed to one encoder, which collects the compressed chunks. When the encoder has been
 * flushed and closed, those chunks go to the muxer of the chosen form. A cancelled signal, a
 * picture of the wrong size or a failing encoder ends the run with an exception, so no partial
 * file is answered.
 */
import { nextTask } from "#foundation/basics/bytes/next-task.ts";
import { muxMp4 } from "#foundation/formats/mp4/mux-mp4.ts";
import { muxWebm } from "#foundation/formats/webm/mux-webm.ts";

import { avcCodecString, vp9CodecString } from "./codec-strings.ts";
import { FrameEncoder } from "./frame-encoder.ts";
import { VideoEncodeError } from "./video-errors.ts";

export type VideoFormat = "mp4" | "webm";

export interface VideoEncodeOptions {
  readonly format: VideoFormat;
  /** In pixels; both even. */
  readonly width: number;
  readonly height: number;
  readonly fps: number;
  /** Bits per second. */
  readonly bitrate?: number;
  /** Seconds between the pictures that players can begin with. */
  readonly keyframeEvery?: number;
  readonly signal?: AbortSignal;
  /** From 0 to 1. */
  readonly onProgress?: (progress: number) => void;
}

export interface VideoPicture {
  /** Four bytes for each pixel, the top row first. */
  readonly data: Uint8ClampedArray<ArrayBuffer>;
  readonly width: number;
  readonly height: number;
}

const MICROSECONDS = 1_000_000;
/**
 * With a timescale of fps × 1000 a frame lasts exactly 1000 units, and a rate such as 29.97 still
 * gives a whole timescale, 29,970.
 */
const UNITS_PER_FRAME = 1000;
/**
 * Small pictures would get too little from the rule per pixel: 320 × 180 at 30 fps comes to
 * 172,800 bits per second and is raised to this.
 */
const LEAST_BITRATE = 2_000_000;
const BITS_PER_PIXEL = 0.1;

export const canEncodeVideo = (): boolean => "VideoEncoder" in globalThis;

export function videoEncoderConfig({ format, width, height, fps, bitrate }: VideoEncodeOptions): VideoEncoderConfig {
  return {
    codec: (format === "mp4" ? avcCodecString : vp9CodecString)(width, height, fps),
    width,
    height,
    framerate: fps,
    bitrate: bitrate ?? Math.max(LEAST_BITRATE, Math.round(width * height * fps * BITS_PER_PIXEL)),
    latencyMode: "quality",
    // MP4 files keep apart what the other form repeats in the stream.
    ...(format === "mp4" && { avc: { format: "avc" } }),
  };
}

/** Draws and encodes one picture after the other, and answers the whole file. */
export async function encodeVideo(
  frameCount: number,
  frameAt: (index: number) => Promise<VideoPicture>,
  options: VideoEncodeOptions,
): Promise<Uint8Array<ArrayBuffer>> {
  const { format, width, height, fps, keyframeEvery = 2, signal, onProgress } = options;
  if (!canEncodeVideo()) throw new VideoEncodeError("This browser has no video encoder (WebCodecs)");
  if (width % 2 !== 0 || height % 2 !== 0) throw new VideoEncodeError("Video width and height must be even");
  const config = videoEncoderConfig(options);
  if (!(await VideoEncoder.isConfigSupported(config)).supported) {
    const codec = format === "mp4" ? "H.264" : "VP9";
    throw new VideoEncodeError(`This browser cannot encode ${codec} at ${width}×${height} ${fps} fps`);
  }

  const frameDuration = MICROSECONDS / fps;
  // At 30 fps and 2 seconds, frames 0, 60, 120 and so on are key frames. The least value of 1
  // matters, because a remainder by 0 is NaN and not even the first frame would be a key frame.
  const keyInterval = Math.max(1, Math.round(keyframeEvery * fps));
  const encoder = new FrameEncoder(config);
  try {
    // oxlint-disable no-await-in-loop -- each picture is large, so only a few exist at a time
    for (let index = 0; index < frameCount; index += 1) {
      stopIfCancelled(signal);
      // Errors of the encoder arrive between frames, so asking here saves drawing a picture that
      // could not be encoded.
      encoder.check();
      const picture = await frameAt(index);
      if (picture.width !== width || picture.height !== height) {
        throw new VideoEncodeError(`Frame ${index} is ${picture.width}×${picture.height}, not ${width}×${height}`);
      }
      // Times are rounded from the index rather than summed, so that errors do not add up: at 30
      // fps frame 3 is at 100,000 µs, where three rounded durations give 99,999.
      const frame = new VideoFrame(picture.data, {
        format: "RGBA",
        codedWidth: width,
        codedHeight: height,
        timestamp: Math.round(index * frameDuration),
        duration: Math.round(frameDuration),
      });
      await encoder.encode(frame, index % keyInterval === 0);
      onProgress?.((index + 1) / frameCount);
      // Clicks on Cancel, too, have to get their turn.
      await nextTask();
    }
    // oxlint-enable no-await-in-loop
    await encoder.finish();
    // Cancel may have been pressed after the last check in the loop, or while the encoder was
    // flushing.
    stopIfCancelled(signal);
  } finally {
    // Runs after failures too. The chunks were copied out on arrival, so they can still be read
    // after closing.
    encoder.close();
  }
  return fileOf(encoder, frameCount, options);
}

function stopIfCancelled(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new DOMException("Export Video was cancelled", "AbortError");
}

function fileOf(
  { chunks, description }: FrameEncoder,
  frameCount: number,
  { format, width, height, fps }: VideoEncodeOptions,
): Uint8Array<ArrayBuffer> {
  if (chunks.length === 0) throw new VideoEncodeError("The encoder produced no frames");
  if (format === "webm") {
    const frames = chunks.map(({ data, timestamp, key }) => ({ data, key, timestampMs: timestamp / 1000 }));
    return muxWebm({ width, height }, frames, (frameCount * 1000) / fps);
  }
  if (!description) throw new VideoEncodeError("The H.264 encoder gave no decoder configuration");
  // Chunks come in decoding order, and the offset says how far the time of showing is from that
  // place. At 30 fps the chunk at index 1 with 33,333 µs gives 1000 − 1000 = 0; if it held frame 3
  // instead, it would give 3000 − 1000 = 2000.
  const samples = chunks.map(({ data, timestamp, key }, index) => ({
    data,
    key,
    duration: UNITS_PER_FRAME,
    compositionOffset: Math.round((timestamp * fps * UNITS_PER_FRAME) / MICROSECONDS) - index * UNITS_PER_FRAME,
  }));
  return muxMp4({ width, height, timescale: Math.round(fps * UNITS_PER_FRAME), avcC: description }, samples);
}
