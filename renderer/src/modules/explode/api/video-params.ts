/*
 * Turns the loose parameters of a video call into a complete request. Values that are missing or
 * of the wrong type fall back to defaults, but a video without the view or study it should show is
 * refused.
 */
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { STANDARD_VIEWS } from "#foundation/viewing/camera/standard-views.ts";
import { RENDER_BACKGROUNDS } from "#foundation/viewing/raster/colours.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { poseRequest } from "#interface/agent-api/references/transform-request.ts";
import type { ApiParams } from "#interface/agent-api/session/handler-context.ts";

import {
  EXPLODE_MOTIONS,
  VIDEO_RESOLUTIONS,
  type VideoCamera,
  type VideoContent,
  type VideoRequest,
} from "../video/video-request.ts";

/**
 * Looks at own keys only, so a text such as `toString` gives `undefined` and not an inherited
 * member.
 */
const keyOf = <Key extends string>(record: Readonly<Record<Key, unknown>>, value: unknown): Key | undefined => {
  const isKey = (text: unknown): text is Key => isString(text) && Object.hasOwn(record, text);
  return isKey(value) ? value : undefined;
};

/** Encoders take no odd sizes. */
const even = (pixels: number): number => pixels + (pixels % 2);

/**
 * A given width or height wins over the resolution, each on its own: a width of 1001 alone becomes
 * 1002, and the height still comes from the resolution. The two durations are left out when not
 * given.
 */
export function videoRequestFromParams(params: ApiParams): VideoRequest {
  const { width, height, fps, seconds, secondsPerStep, pose } = params;
  const size = VIDEO_RESOLUTIONS[keyOf(VIDEO_RESOLUTIONS, params.resolution) ?? "1080p"];
  return {
    content: contentOf(params),
    width: even(isFiniteNumber(width) ? width : size.width),
    height: even(isFiniteNumber(height) ? height : size.height),
    fps: isFiniteNumber(fps) ? fps : 30,
    ...(isFiniteNumber(seconds) && { seconds }),
    ...(isFiniteNumber(secondsPerStep) && { secondsPerStep }),
    camera: cameraOf(isRecord(params.camera) ? params.camera : {}),
    background: keyOf(RENDER_BACKGROUNDS, params.background) ?? "light",
    ...(isRecord(pose) && { pose: poseRequest(pose).values }),
  };
}

/**
 * A `study` without `content` is enough for a motion video, even if a `view` is given too. An
 * unknown `content` ends as `explodeCollapse`.
 */
function contentOf({ content, study, view }: ApiParams): VideoContent {
  if (content === "motion" || (content === undefined && isString(study))) {
    if (isString(study)) return { kind: "motion", study };
    throw new ApiError("invalidParams", "A motion video needs `study`");
  }
  if (!isString(view)) throw new ApiError("invalidParams", "An explode video needs `view`");
  return { kind: EXPLODE_MOTIONS.find((kind) => kind === content) ?? "explodeCollapse", view };
}

function cameraOf({ view, azimuth, elevation, projection }: ApiParams): VideoCamera {
  // One angle is enough to override the named view: an azimuth of 10 alone gives azimuth 10 and
  // elevation 36.
  const isTurned = isFiniteNumber(azimuth) || isFiniteNumber(elevation);
  return {
    view: isTurned
      ? { azimuth: isFiniteNumber(azimuth) ? azimuth : -45, elevation: isFiniteNumber(elevation) ? elevation : 36 }
      : (keyOf(STANDARD_VIEWS, view) ?? "iso"),
    projection: projection === "orthographic" ? "orthographic" : "perspective",
  };
}
