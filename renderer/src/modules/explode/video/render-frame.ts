import { bodyMaterialIds, bodyOpacities } from "#foundation/model/appearance/body-appearance.ts";
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { RENDER_BACKGROUNDS, type RenderBackground, type Rgb } from "#foundation/viewing/raster/colours.ts";
import { PixelGrid } from "#foundation/viewing/raster/pixel-grid.ts";
import { renderSoftware } from "#foundation/viewing/raster/render-software.ts";
import { softwareBody } from "#foundation/viewing/raster/software-body.ts";
import { renderViewPixels } from "#view/capture/view-capture.ts";
import type { LineBatch } from "#view/render/frame.ts";
import { transformedBodies } from "#view/scene/bodies/transformed-bodies.ts";
import { PLAIN_SCENE, type BodyTransforms, type SceneInputs } from "#view/scene/scene-inputs.ts";

import type { MovedModel } from "./moved-model.ts";

export interface PictureFormat {
  /** In pixels. */
  readonly width: number;
  readonly height: number;
  readonly background: RenderBackground;
}

/** Lines are as wide as in a view of this height. */
const REFERENCE_HEIGHT = 720;
const TRAIL_COLOUR: Rgb = [0.08, 0.59, 0.95];

/** Answers straight colours, the top row first. */
export type DrawPicture = (model: MovedModel, pose: CameraPose) => Promise<Uint8ClampedArray<ArrayBuffer>>;

/**
 * Draws the model as it was when this was called, in one place after the other: with the 3D view on the page, or without
 * any graphics device. Bodies that the user has hidden are shown too.
 */
export function pictureDrawer(context: BodyTransformContext, format: PictureFormat, onGpu: boolean): DrawPicture {
  return onGpu ? drawerOnGpu(context, format) : softwareDrawer(context, format);
}

const matricesOf = (transforms: MovedModel["transforms"]): BodyTransforms =>
  new Map([...transforms].map(([id, matrix]) => [id, Float32Array.from(matrix)]));

const segmentsOf = (trails: MovedModel["trails"]): Float32Array =>
  Float32Array.from(trails.flatMap(({ from, to }) => [...from, ...to]));

function softwareDrawer(
  { bodies, features }: BodyTransformContext,
  { width, height, background }: PictureFormat,
): DrawPicture {
  const grid = new PixelGrid();
  const opacities = bodyOpacities(features);
  return async ({ transforms, trails }, pose) =>
    renderSoftware(
      {
        width,
        height,
        pose,
        mode: "shadedEdges",
        background,
        axes: false,
        markers: trails.length > 0 ? [{ color: TRAIL_COLOUR, lines: [segmentsOf(trails)] }] : [],
        bodies: transformedBodies(bodies, matricesOf(transforms)).map((body) =>
          softwareBody(body, opacities.get(body.id)),
        ),
      },
      grid,
    );
}

function drawerOnGpu(
  { bodies, features }: BodyTransformContext,
  { width, height, background }: PictureFormat,
): DrawPicture {
  // A section that the user looks at cuts the pictures too.
  const { section: _shown, ...plain } = PLAIN_SCENE;
  const scene: Partial<SceneInputs> = {
    ...plain,
    bodies,
    materials: bodyMaterialIds(features),
    opacities: bodyOpacities(features),
    axesVisible: false,
  };
  const [red, green, blue] = RENDER_BACKGROUNDS[background];
  const color: Rgb = [red / 255, green / 255, blue / 255];
  return async ({ transforms, trails }, pose) => {
    const { rgba } = await renderViewPixels({
      width,
      height,
      referenceHeight: REFERENCE_HEIGHT,
      grid: false,
      edges: true,
      transparent: background === "transparent",
      ...(background !== "transparent" && { background: { color, light: background === "light" } }),
      // The bodies stay where they are, so that their meshes go to the graphics card only once.
      scene: { ...scene, pose, bodyTransforms: matricesOf(transforms), extraOverlaysLast: trailLines(trails) },
    });
    return rgba;
  };
}

const trailLines = (trails: MovedModel["trails"]): readonly LineBatch[] =>
  trails.length === 0
    ? []
    : [
        {
          kind: "lines",
          segments: segmentsOf(trails),
          widthPx: 1.5,
          dashPx: 6,
          color: [...TRAIL_COLOUR, 0.9],
          depthTest: false,
        },
      ];
