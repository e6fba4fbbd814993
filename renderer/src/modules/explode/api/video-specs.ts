/*
 * Describes the step-image and video methods to callers. The choices for resolution, background,
 * camera view and motion come from the same tables that `video-params.ts` looks them up in, so a
 * new entry is offered and accepted at once. The defaults for resolution, rate, background and
 * content are repeated there as fallbacks and must be changed in both places.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  readScopeSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { STANDARD_VIEWS } from "#foundation/viewing/camera/standard-views.ts";
import { RENDER_BACKGROUNDS } from "#foundation/viewing/raster/colours.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";

import { EXPLODE_MOTIONS, VIDEO_RESOLUTIONS } from "../video/video-request.ts";

import { poseSchema, viewRefSchema as view } from "./explode-schemas.ts";

/**
 * Also the fallback in `handleStepImages`, for each side separately: a width of 640 alone gives
 * 640 × 720.
 */
export const STEP_IMAGE_SIZE = { width: 1280, height: 720 } as const;

const side: JsonSchema = { type: "integer", minimum: 64, maximum: 4096 };

/**
 * `filesystem.write` is not declared here because the handler asks for it only when `path` is
 * given. The fields of `render` are left open, and a size or step inside it is overridden by the
 * handler.
 */
export const STEP_IMAGES_SPEC: ApiMethodSpec = {
  kind: "query",
  capability: "document.read",
  summary:
    "One PNG per step of a view (each step completed; `view.render {explode}` with the same options), for build instructions. Headless with `path`: files `<path>/step-01.png` …; else inline.",
  params: objectSchema(
    {
      view,
      path: { ...nonEmptyStringSchema, description: "Folder (headless, filesystem.write)." },
      width: { ...side, default: STEP_IMAGE_SIZE.width },
      height: { ...side, default: STEP_IMAGE_SIZE.height },
      render: {
        type: "object",
        description: "Further `view.render` options (view, projection, displayMode, background …).",
      },
    },
    ["view"],
  ),
  result: "{images: [{step, name, path? | data?, byteLength}], count}",
};

/**
 * No parameter is marked as required, since whether `view` or `study` is needed depends on
 * `content`; `contentOf` decides that and throws. Odd sizes pass this schema and are rounded up
 * later, 641 to 642. Both maxima are even, so the rounding cannot exceed them.
 */
export const VIDEO_SPEC: ApiMethodSpec = {
  kind: "command",
  capability: "document.read",
  summary:
    'A video of an exploded view (explode, collapse, explode + collapse, orbit + explode) or a motion study: one camera fitted over the whole span. App: MP4 (H.264) or WebM (VP9) encoded in the browser (WebCodecs). Headless: PNG frames into the folder `path`, plus an MP4/WebM when a user-installed ffmpeg exists (PATH or VOVAROVAD_FFMPEG); `format: "frames"` writes only the frames.',
  params: objectSchema({
    view,
    study: { ...nonEmptyStringSchema, description: "Or a motion study (id or name)." },
    content: { enum: [...EXPLODE_MOTIONS, "motion"], default: "explodeCollapse" },
    format: { enum: ["mp4", "webm", "frames"], default: "mp4" },
    resolution: { enum: Object.keys(VIDEO_RESOLUTIONS), default: "1080p" },
    width: { type: "integer", minimum: 16, maximum: 7680 },
    height: { type: "integer", minimum: 16, maximum: 4320 },
    fps: { enum: [24, 30, 60], default: 30 },
    seconds: { type: "number", exclusiveMinimum: 0, maximum: 600 },
    secondsPerStep: { type: "number", exclusiveMinimum: 0, maximum: 60, default: 1 },
    camera: objectSchema({
      view: { enum: Object.keys(STANDARD_VIEWS) },
      azimuth: numberSchema,
      elevation: numberSchema,
      projection: { enum: ["perspective", "orthographic"] },
    }),
    background: { enum: Object.keys(RENDER_BACKGROUNDS), default: "light" },
    pose: poseSchema,
    path: {
      ...nonEmptyStringSchema,
      description: "Headless: the output folder (frames) — the video is written next to it as <path>.mp4/.webm.",
    },
    scope: readScopeSchema,
  }),
  result:
    '{mediaType, byteLength, frames, fps, seconds, width, height, data? (app, base64), path? (video), framesPath? (headless), ffmpeg: "used" | "absent" | "failed", notes}',
};
