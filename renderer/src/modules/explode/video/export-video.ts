/*
 * Exports an exploded view or a motion study as a video file, from the settled model to the save
 * step. Planning and drawing are prepared together, and the encoder then asks for one frame after
 * the other by its index, so pictures are made no faster than they are encoded. The dialog task
 * supplies the signal and the progress callback that the encoder uses.
 */
import { fileStem } from "#foundation/basics/text/file-stem.ts";
import { saveExport, type FileType } from "#interface/model-export/save-export.ts";
import { documentStore } from "#store/document/document-store.ts";
import { liveViewportSize } from "#view/capture/view-capture.ts";

import { runDialogTask } from "../tasks/run-explode-task.ts";

import { encodeVideo, type VideoFormat } from "./encode-video.ts";
import { modelToExport } from "./model-to-export.ts";
import { prepareVideoRender } from "./prepare-video.ts";
import type { VideoRequest } from "./video-request.ts";

/**
 * Keyed by the format type, so a new format does not compile until it has an entry here.
 */
const VIDEO_FILES: Readonly<Record<VideoFormat, FileType>> = {
  mp4: { label: "MP4 video", extensions: ["mp4"], mediaType: "video/mp4" },
  webm: { label: "WebM video", extensions: ["webm"], mediaType: "video/webm" },
};

/** Answers whether a file was saved: not when the user cancels, or opens another project meanwhile. */
export async function exportVideoFile(request: VideoRequest & { readonly format: VideoFormat }): Promise<boolean> {
  const { format, width, height, fps } = request;
  const isSaved = await runDialogTask({ kind: "video", label: "Exporting video…" }, async ({ signal, onProgress }) => {
    const context = await modelToExport(signal);
    const { projectName } = documentStore.getState();
    const { plan, frame } = prepareVideoRender(request, context, liveViewportSize() !== null);
    // The drawing gives bare pixels; the size is added because the encoder compares it with its
    // own for each frame.
    const bytes = await encodeVideo(plan.frameCount, async (index) => ({ data: await frame(index), width, height }), {
      format,
      width,
      height,
      fps,
      signal,
      onProgress,
    });
    return saveExport(bytes, fileStem(projectName, "Explode"), VIDEO_FILES[format]);
  });
  return isSaved ?? false;
}
