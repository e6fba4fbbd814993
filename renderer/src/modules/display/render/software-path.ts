import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { PixelGrid } from "#foundation/viewing/raster/pixel-grid.ts";
import { renderInGrid } from "#foundation/viewing/raster/render-software.ts";
import { softwareBody } from "#foundation/viewing/raster/software-body.ts";
import { sectionPlaneEquation } from "#foundation/viewing/section/section-plane.ts";

import type { RenderScene } from "./render-scene.ts";
import type { ViewOptions } from "./view-options.ts";

/** Of up to 50 MB, kept for the next picture: making it anew takes longer than drawing a small part. */
let spareGrid: PixelGrid | null = null;

/** Nobody else draws in it until it is given back. */
export function takeGrid(): PixelGrid {
  const grid = spareGrid ?? new PixelGrid();
  spareGrid = null;
  return grid;
}

export function giveBackGrid(grid: PixelGrid): void {
  spareGrid = grid;
}

/** Without a window, or in place of the graphics device. The picture may lie in the grid. */
export function renderInSoftware(
  scene: RenderScene,
  pose: CameraPose,
  { width, height, mode, background, axes }: ViewOptions,
  grid: PixelGrid,
): Uint8ClampedArray<ArrayBuffer> {
  const { bodies, referenceMeshes, section, markers, opacities, marks } = scene;
  return renderInGrid(
    {
      width,
      height,
      pose,
      mode,
      background,
      clip: section && sectionPlaneEquation(section),
      ...(section?.sectionOnly && { sectionOnly: section.background ? "background" : "cut" }),
      axes,
      markers,
      bodies: [...bodies, ...referenceMeshes].map((body) =>
        softwareBody(body, opacities.get(body.id), marks.of(body.id)),
      ),
    },
    grid,
  );
}
