import { runJudge } from "./run-judge.ts";

/** What "ffmpeg" reads in a video; it has to decode every frame for that. */
export function judgedVideo(file: string) {
  const printed = runJudge("ffprobe", "-v", "error", "-count_frames", "-show_streams", "-of", "json", file);
  const [stream] = Object(JSON.parse(printed)).streams;
  const { codec_name: codec, width, height, r_frame_rate: fps, nb_read_frames: frames } = stream;
  return { codec, width, height, fps, frames: Number(frames) };
}
