import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { PixelGrid } from "#foundation/viewing/raster/pixel-grid.ts";
import { renderSoftware } from "#foundation/viewing/raster/render-software.ts";
import type { SoftwareRenderBody } from "#foundation/viewing/raster/software-render-input.ts";
import { sectionPlaneEquation } from "#foundation/viewing/section/section-plane.ts";

import type { RenderScene } from "./render-scene.ts";
import type { ViewOptions } from "./view-options.ts";

/** Of up to 50 MB, kept for the next picture: making them anew takes longer than drawing a small part. */
const grid = new PixelGrid();

/** Without a window, or in place of the graphics device. */
export function renderInSoftware(
  scene: RenderScene,
  pose: CameraPose,
  { width, height, mode, background, axes }: ViewOptions,
): Uint8ClampedArray<ArrayBuffer> {
  const { bodies, referenceMeshes, section, markers } = scene;
  return renderSoftware(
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
      bodies: [...bodies, ...referenceMeshes].map((body) => drawnBody(scene, body)),
    },
    grid,
  );
}

const drawnBody = ({ opacities, marks }: RenderScene, body: ResultBody): SoftwareRenderBody => ({
  id: body.id,
  color: body.color,
  faceColours: faceColours(body),
  opacity: opacities.get(body.id),
  mesh: body.mesh,
  edges: body.edges,
  ...marks.of(body.id),
});

function faceColours({ faces, faceStyles }: ResultBody): ReadonlyMap<number, string> {
  const colours = new Map<number, string>();
  if (!faceStyles) return colours;
  for (const [index, { key }] of faces.entries()) {
    const colour = faceStyles[key]?.color;
    if (colour !== undefined) colours.set(index, colour);
  }
  return colours;
}
