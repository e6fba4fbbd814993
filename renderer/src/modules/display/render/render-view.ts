/*
 * Draws a prepared scene from one view and encodes it as a PNG with its labels. Camera pose and
 * label anchors are worked out once, then the pixels come from the GPU or from the software
 * renderer, and both paths end in the same write step. The software path borrows a pixel grid and
 * has to return it even when drawing fails.
 */
import { encodePng } from "#foundation/formats/pictures/encode-png.ts";
import type { AnnotationAnchor } from "#foundation/viewing/annotations/anchor.ts";
import { annotationAnchors } from "#foundation/viewing/annotations/annotation-anchors.ts";
import { drawLabels } from "#foundation/viewing/annotations/draw-labels.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { renderCameraPose } from "#foundation/viewing/camera/render-camera.ts";
import { sectionPlaneEquation } from "#foundation/viewing/section/section-plane.ts";

import { renderOnGpu } from "./gpu-path.ts";
import type { RenderScene } from "./render-scene.ts";
import { giveBackGrid, renderInSoftware, takeGrid } from "./software-path.ts";
import type { ViewOptions } from "./view-options.ts";

export async function renderView(scene: RenderScene, options: ViewOptions, isOnGpu: boolean) {
  const { view, projection, width, height, margin, focus, annotate } = options;
  // A focus box replaces the scene bounds for framing only; what is drawn stays the same.
  const pose = renderCameraPose(view, projection, focus ?? scene.bounds, width / height, { margin });
  const anchors = annotate ? anchorsOf(scene, pose, options, annotate) : [];
  // Labels are painted into the pixels before encoding, so they are part of the PNG. The anchors
  // are returned too.
  const write = async (rgba: Uint8ClampedArray<ArrayBuffer>) => {
    drawLabels(rgba, width, height, anchors);
    return { png: await encodePng(rgba, width, height), anchors };
  };
  if (isOnGpu) return write(await renderOnGpu(scene, pose, options));
  const grid = takeGrid();
  try {
    // The await matters: the pixels may lie in the grid, and without it the finally block would
    // give the grid back while the PNG is still being encoded.
    return await write(renderInSoftware(scene, pose, options, grid));
  } finally {
    giveBackGrid(grid);
  }
}

/**
 * Uses the same clip plane as the software picture. With cutOnly, set when only the section shows
 * and no background is kept, the anchors are told that just the cut is visible.
 */
const anchorsOf = (
  { bodies, referenceMeshes, section }: RenderScene,
  pose: CameraPose,
  { width, height }: ViewOptions,
  { kind, limit }: NonNullable<ViewOptions["annotate"]>,
): readonly AnnotationAnchor[] =>
  annotationAnchors(
    {
      bodies,
      others: referenceMeshes,
      pose,
      width,
      height,
      clip: section && sectionPlaneEquation(section),
      cutOnly: section !== null && section.sectionOnly && !section.background,
    },
    kind,
    limit,
  );
