/*
 * Binds the step-image and video specs to their handlers. Each handler's module is imported
 * dynamically through `handlerOnUse`, which keeps the encoding and rendering code out of the
 * static imports.
 */
import { handlerOnUse } from "#interface/agent-api/session/handler-on-use.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import { explodeMethod } from "./explode-method.ts";
import { STEP_IMAGES_SPEC, VIDEO_SPEC } from "./video-specs.ts";

export const VIDEO_METHODS: Readonly<Record<string, ApiMethod>> = {
  "explode.stepImages": explodeMethod(
    STEP_IMAGES_SPEC,
    handlerOnUse(async () => (await import("./step-images.ts")).handleStepImages),
  ),
  "export.video": explodeMethod(
    VIDEO_SPEC,
    handlerOnUse(async () => (await import("./export-video.ts")).handleExportVideo),
  ),
};
