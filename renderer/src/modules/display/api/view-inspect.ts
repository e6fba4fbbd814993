/*
 * Answers `view.inspect`: builds the scene once, draws it as a square picture from each asked view
 * and adds a manifest of its contents. The pixel budget is checked before the scene is built, so
 * too large a request is refused early. The pictures share one scene, renderer and style; just the
 * camera and projection change between them.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";
import { describeCameraView } from "#foundation/viewing/camera/render-camera.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { deliver } from "#interface/agent-api/exports/deliver.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { summarizeBodies } from "#interface/agent-api/session/summarize-bodies.ts";

import { readView } from "../render/read-view.ts";
import { buildRenderScene } from "../render/render-scene.ts";
import { renderView } from "../render/render-view.ts";

import { chooseGpuRenderer } from "./choose-renderer.ts";
import { pictureStyle } from "./picture-style.ts";
import { INSPECT_DEFAULTS } from "./render-specs.ts";
import { meshesResult, sceneReports } from "./scene-results.ts";

/** Of all pictures of one request. */
const PIXEL_BUDGET = 2 ** 22;
/**
 * Fixed, as the spec offers no margin for this method.
 */
const MARGIN = 0.08;

export async function handleViewInspect(context: ApiHandlerContext, params: ApiParams) {
  const views = Array.isArray(params.views) ? params.views : INSPECT_DEFAULTS.views;
  const size = isFiniteNumber(params.size) ? params.size : INSPECT_DEFAULTS.size;
  // Four views of 1024 px are exactly 4,194,304 pixels and pass; five make 5,242,880 and are
  // refused.
  if (views.length * size * size > PIXEL_BUDGET) {
    throw new ApiError(
      "invalidParams",
      `${views.length} views of ${size} px exceed the bundle budget of ${PIXEL_BUDGET} pixels`,
      { hint: "Ask for fewer views or a smaller size." },
    );
  }
  const scene = await buildRenderScene(context, params);
  // Read before the pictures are drawn, so that an edit made meanwhile doesn't put a newer number
  // on this scene.
  const revision = context.revision();
  // Chosen once, so the `renderer` of the answer stands for the whole set.
  const isOnGpu = chooseGpuRenderer(context, params.renderer);
  const images = [];
  // oxlint-disable no-await-in-loop -- the 3D view draws one picture at a time
  for (const asked of views) {
    const view = readView(asked);
    // Compares the name, so angles given as numbers stay orthographic even where they equal those
    // of iso.
    const projection = view === "iso" ? "perspective" : "orthographic";
    const { png } = await renderView(
      scene,
      {
        ...pictureStyle(params),
        view,
        projection,
        width: size,
        height: size,
        margin: MARGIN,
        focus: null,
        axes: true,
        annotate: null,
      },
      isOnGpu,
    );
    images.push({
      view: describeCameraView(view, projection),
      width: size,
      height: size,
      ...(await deliver(context.host, png, "image/png")),
    });
  }
  // oxlint-enable no-await-in-loop
  const { bodies, evaluation, notes } = scene;
  // Volumes are summed first and rounded once, so rounding errors don't add up. Reference meshes
  // are listed apart and don't count in the totals; three indices make one triangle.
  return {
    images,
    renderer: isOnGpu ? "gpu" : "software",
    manifest: {
      projectName: context.state().projectName,
      revision,
      units: "mm",
      bodies: summarizeBodies(bodies),
      ...meshesResult(scene, ({ id: bodyId, createdBy: meshId, name, min, max, mesh }) => ({
        meshId,
        bodyId,
        name,
        bbox: { min, max },
        triangleCount: mesh.indices.length / 3,
      })),
      totals: {
        bodies: bodies.length,
        volume: roundTo(
          bodies.reduce((sum, { volume }) => sum + volume, 0),
          3,
        ),
      },
      errors: evaluation.errors,
      warnings: evaluation.warnings,
      ...sceneReports(scene),
      notes,
    },
  };
}
