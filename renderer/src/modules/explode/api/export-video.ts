/*
 * Renders an exploded view or a motion study as a video and hands it out in one of two ways. In
 * the app window the frames go straight into the encoder and the host delivers the bytes.
 * Otherwise, and for the format `frames`, they become numbered PNG files, which ffmpeg then joins
 * if the host offers it. Both ways fetch frames by index from the same prepared render and add the
 * same facts about frame count, rate, length and size.
 */
import { isString } from "#foundation/basics/values/value-tests.ts";
import { encodePng } from "#foundation/formats/pictures/encode-png.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { deliver } from "#interface/agent-api/exports/deliver.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { writeHostFile } from "#interface/agent-api/session/host-files.ts";
import type { ApiSessionHost } from "#interface/agent-api/session/session-host.ts";
import { liveViewportSize } from "#view/capture/view-capture.ts";

import { encodeVideo, type VideoFormat } from "../video/encode-video.ts";
import { prepareVideoRender, type VideoRender } from "../video/prepare-video.ts";
import type { VideoRequest } from "../video/video-request.ts";

import { requestedContext } from "./explode-method.ts";
import { ffmpegArguments } from "./ffmpeg-arguments.ts";
import { videoRequestFromParams } from "./video-params.ts";

const MEDIA_TYPES: Readonly<Record<VideoFormat, string>> = { mp4: "video/mp4", webm: "video/webm" };

interface MadeVideo {
  readonly mediaType: string;
  /**
   * The size of the video if one was made, otherwise the sum of all PNG files.
   */
  readonly byteLength: number;
  readonly path?: string;
  /**
   * `absent` also stands for cases where ffmpeg was not tried: encoding in the window and the
   * format `frames`.
   */
  readonly ffmpeg: "used" | "absent" | "failed";
  readonly notes: readonly string[];
}

/** The window encodes the video itself; without one its frames are files, for the user's ffmpeg if there is one. */
export async function handleExportVideo(context: ApiHandlerContext, params: ApiParams) {
  const request = videoRequestFromParams(params);
  const model = await requestedContext(context, params);
  const { host } = context;
  const isInWindow = host.server === "app";
  const render = prepareVideoRender(request, model, isInWindow && liveViewportSize() !== null);
  const { width, height } = request;
  const { frameCount, fps, seconds } = render.plan;
  const facts = { frames: frameCount, fps, seconds, width, height };
  // Any other value, and none at all, counts as `mp4`.
  const format = params.format === "webm" || params.format === "frames" ? params.format : "mp4";
  if (isInWindow && format !== "frames") {
    return { ...(await encodeInWindow(host, render, request, format, params.path)), ...facts };
  }

  // Reached without a window, or in the window with the format `frames`; both need a folder.
  if (!isString(params.path)) {
    throw new ApiError("invalidParams", "export.video writes frames to a folder: give `path`", {
      hint: 'e.g. "out/explode" → out/explode/frame_00001.png … and out/explode.mp4',
    });
  }
  // The method's spec asks only for `document.read`, so the right to write files is requested
  // here, before the first one is written.
  context.requireCapability("filesystem.write", "export.video");
  const frames = await writeFrames(host, params.path, render, request);
  const onlyFrames = { mediaType: "image/png", byteLength: frames.byteLength, ffmpeg: "absent", notes: [] } as const;
  // The result of ffmpeg overrides that of the frames field by field. A failed run changes only
  // `ffmpeg` and `notes`, so the media type stays `image/png` and the byte count stays that of the
  // frames.
  const made: MadeVideo =
    format === "frames"
      ? onlyFrames
      : { ...onlyFrames, ...(await runFfmpeg(host, frames.folder, { format, fps, frameCount })) };
  return { ...made, ...facts, framesPath: frames.folder };
}

async function encodeInWindow(
  host: ApiSessionHost,
  { plan, frame }: VideoRender,
  { width, height, fps }: VideoRequest,
  format: VideoFormat,
  path: unknown,
) {
  if (path !== undefined) {
    throw new ApiError("invalidParams", "The app returns the video inline; leave out `path`", {
      hint: "Save the bytes in the client, or use the headless CLI with `path`.",
    });
  }
  const bytes = await encodeVideo(plan.frameCount, async (index) => ({ data: await frame(index), width, height }), {
    format,
    width,
    height,
    fps,
  });
  return { ...(await deliver(host, bytes, MEDIA_TYPES[format])), ffmpeg: "absent", notes: [] };
}

async function writeFrames(
  host: ApiSessionHost,
  path: string,
  { plan, frame }: VideoRender,
  { width, height }: VideoRequest,
): Promise<{ readonly folder: string; readonly byteLength: number }> {
  // The video's name is the folder plus an extension, so a trailing slash must go: `out/explode/`
  // would otherwise lead to `out/explode/.mp4`.
  const wanted = path.replace(/[/\\]+$/u, "");
  await host.makeFolder?.(wanted);
  let folder = wanted;
  let byteLength = 0;
  // oxlint-disable no-await-in-loop -- each picture is large, so only one exists at a time
  for (let index = 0; index < plan.frameCount; index += 1) {
    const png = await encodePng(await frame(index), width, height);
    // Index 0 becomes `frame_00001.png`. The five digits must match the `frame_%05d.png` pattern
    // given to ffmpeg.
    const name = `frame_${String(index + 1).padStart(5, "0")}.png`;
    const file = await writeHostFile(host, `${wanted}/${name}`, png);
    // The folder is taken from the path the host reports, which need not be spelled like the
    // wanted one. Cutting the 15 characters of `frame_00001.png` and the slash leaves it.
    folder = file.slice(0, -name.length - 1);
    byteLength += png.length;
  }
  // oxlint-enable no-await-in-loop
  return { folder, byteLength };
}

async function runFfmpeg(
  host: ApiSessionHost,
  folder: string,
  video: Parameters<typeof ffmpegArguments>[1],
): Promise<Partial<MadeVideo>> {
  const ffmpeg = await host.ffmpeg?.();
  if (!ffmpeg) {
    return { notes: ["No ffmpeg on PATH or VOVAROVAD_FFMPEG: only the PNG frames were written."] };
  }
  const { code, output } = await ffmpeg(ffmpegArguments(folder, video));
  // A run that ended without an exit code counts as failed too.
  if (code !== 0) {
    const reason = output.trim().split("\n").slice(-2).join(" ");
    return { ffmpeg: "failed", notes: [`ffmpeg failed (${code ?? "no exit code"}): ${reason}`] };
  }
  // Must be the same name as the last of the `ffmpegArguments`, where ffmpeg writes the video.
  const path = `${folder}.${video.format}`;
  // Read back only for its size. If the host cannot read files or the reading fails, the size is 0
  // and the video still counts as made.
  const bytes = await host.readFile?.(path).catch(() => null);
  return { mediaType: MEDIA_TYPES[video.format], byteLength: bytes?.length ?? 0, path, ffmpeg: "used" };
}
