import type { PoseValues } from "#foundation/model/body-transforms/body-transforms.ts";
import type { RenderProjection, RenderView } from "#foundation/viewing/camera/render-camera.ts";
import type { RenderBackground } from "#foundation/viewing/raster/colours.ts";

export const EXPLODE_MOTIONS = ["explode", "collapse", "explodeCollapse", "orbitExplode"] as const;
export type ExplodeMotion = (typeof EXPLODE_MOTIONS)[number];

export type VideoContent =
  /** The view by its id or name. */
  | { readonly kind: ExplodeMotion; readonly view: string }
  /** The study by its id or name, and the seconds of it that are shown. */
  | { readonly kind: "motion"; readonly study: string; readonly from?: number; readonly to?: number };

export interface VideoCamera {
  readonly view: RenderView;
  readonly projection: RenderProjection;
}

export const USUAL_CAMERA: VideoCamera = { view: "iso", projection: "perspective" };

export interface VideoRequest {
  readonly content: VideoContent;
  /** In pixels. */
  readonly width: number;
  readonly height: number;
  readonly fps: number;
  /** How long the whole video takes; by default as long as its steps, or the study. */
  readonly seconds?: number;
  readonly secondsPerStep?: number;
  readonly camera?: VideoCamera;
  readonly background?: RenderBackground;
  /** Where the assembly stands before it explodes. */
  readonly pose?: PoseValues;
}

export const VIDEO_RESOLUTIONS = {
  "720p": { width: 1280, height: 720 },
  "1080p": { width: 1920, height: 1080 },
  "4k": { width: 3840, height: 2160 },
} as const;
export type VideoResolution = keyof typeof VIDEO_RESOLUTIONS;
