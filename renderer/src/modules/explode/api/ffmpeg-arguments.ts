import type { VideoFormat } from "../video/encode-video.ts";

const ENCODERS: Readonly<Record<VideoFormat, string>> = {
  // Players take the colours of large pictures for BT.709, whatever ffmpeg has used.
  mp4:
    "-vf scale=out_color_matrix=bt709 -colorspace bt709 -color_primaries bt709 -color_trc iec61966-2-1 " +
    "-c:v libx264 -pix_fmt yuv420p -crf 18 -movflags +faststart",
  webm: "-c:v libvpx-vp9 -pix_fmt yuv420p -b:v 0 -crf 32",
};

interface FramesToEncode {
  readonly format: VideoFormat;
  readonly fps: number;
  readonly frameCount: number;
}

/** The folder holds frame_00001.png and so on, perhaps also frames of an earlier, longer video. */
export const ffmpegArguments = (folder: string, { format, fps, frameCount }: FramesToEncode): readonly string[] => [
  ...`-y -v error -framerate ${fps} -pattern_type sequence -i`.split(" "),
  // Only here has "%" a meaning.
  `${folder.replaceAll("%", "%%")}/frame_%05d.png`,
  ...`-frames:v ${frameCount} ${ENCODERS[format]}`.split(" "),
  `${folder}.${format}`,
];
