import type { ApiMethod } from "#store/api/api-contribution.ts";

import { explodeMethod } from "./explode-method.ts";
import { handleExportVideo } from "./export-video.ts";
import { handleStepImages } from "./step-images.ts";
import { STEP_IMAGES_SPEC, VIDEO_SPEC } from "./video-specs.ts";

export const VIDEO_METHODS: Readonly<Record<string, ApiMethod>> = {
  "explode.stepImages": explodeMethod(STEP_IMAGES_SPEC, handleStepImages),
  "export.video": explodeMethod(VIDEO_SPEC, handleExportVideo),
};
