import { vecDot, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { cameraEye, isOrthographic, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { fovFromTanHalf, tanHalfFov } from "#foundation/viewing/camera/field-of-view.ts";
import type { RenderFrame, Rgb } from "#view/render/frame.ts";
import type { ViewRenderer } from "#view/render/view-renderer.ts";
import { buildScene } from "#view/scene/build-scene.ts";
import type { SceneInputs } from "#view/scene/scene-inputs.ts";
import type { DepthOfField } from "#view/scene/surroundings/environment.ts";

import { depthOfFieldBlur } from "./depth-of-field.ts";
import { straightenAlpha } from "./straight-alpha.ts";

export interface CaptureOptions {
  /** In pixels. */
  readonly width: number;
  readonly height: number;
  /** How high, in logical pixels, the view is whose look the image has: the view on the page when absent. */
  readonly referenceHeight?: number | undefined;
  /** What to show instead of what the view shows. */
  readonly scene?: Partial<SceneInputs> | undefined;
  /** Whether the grid and the axes may be seen. */
  readonly grid: boolean;
  /** Whether edges are drawn; as in the view when absent. */
  readonly edges?: boolean | undefined;
  readonly dof?: Omit<DepthOfField, "enabled"> | undefined;
  /** In place of that of the theme. */
  readonly background?: { readonly color: Rgb; readonly light: boolean } | undefined;
  /** Leaves out the background. */
  readonly transparent: boolean;
}

export interface CapturedImage {
  /** Straight colours, the top row first. */
  readonly rgba: Uint8ClampedArray<ArrayBuffer>;
  readonly width: number;
  readonly height: number;
}

/** The 3D view on the page, as far as images of it need it. */
export interface CaptureSource {
  readonly renderer: Pick<ViewRenderer, "maxImageSize" | "renderDepthImage" | "renderImage" | "renderImageAsync">;
  /** In logical pixels. */
  readonly width: number;
  readonly height: number;
  /** What the view would draw at a size in device pixels; null while it doesn't know its colours. */
  readonly sceneInputs: (size: ImageFormat) => SceneInputs | null;
}

interface ImageFormat {
  readonly width: number;
  readonly height: number;
  /** Device pixels for a logical pixel. */
  readonly dpr: number;
}

/** Draws the view, or a scene made from it, beside the page. */
export async function captureViewImage(source: CaptureSource, options: CaptureOptions): Promise<CapturedImage> {
  const { renderer } = source;
  const { width, height, transparent, dof } = options;
  const max = renderer.maxImageSize();
  if (width > max || height > max) {
    throw new Error(`This graphics driver renders images up to ${max} × ${max} pixels.`);
  }
  // An image that is narrower than the view shows more above and below, not less at the sides.
  const growth = options.scene?.pose ? 1 : Math.max(1, (source.width * height) / (source.height * width));
  const dpr = height / Math.max(1, growth * (options.referenceHeight ?? source.height));
  const viewInputs = source.sceneInputs({ width, height, dpr });
  if (!viewInputs) throw new Error("The 3D view is not ready.");

  const inputs = inputsForImage({ ...viewInputs, pose: tallerView(viewInputs.pose, growth) }, options);
  const { frame } = buildScene(inputs);
  const rgba = dof
    ? renderer.renderImage(frame, width, height, transparent)
    : await renderer.renderImageAsync(frame, width, height, transparent);
  if (transparent) straightenAlpha(rgba);
  return { rgba: dof ? withDepthOfField(renderer, frame, inputs.pose, rgba, options, dof) : rgba, width, height };
}

function tallerView(pose: CameraPose, growth: number): CameraPose {
  if (growth === 1) return pose;
  if (isOrthographic(pose)) return { ...pose, distance: growth * pose.distance };
  return { ...pose, fov: fovFromTanHalf(growth * tanHalfFov(pose.fov)) };
}

/** On a transparent background the ground would be a grey haze around the model. */
const withoutGround = ({ visualization }: Pick<SceneInputs, "visualization">): Pick<SceneInputs, "visualization"> => ({
  visualization: visualization && { ...visualization, ground: "off" },
});

/** Nothing that only serves to work with the model belongs in an image of it. */
const inputsForImage = (
  view: SceneInputs,
  { scene, grid, edges, background, transparent }: CaptureOptions,
): SceneInputs => ({
  ...view,
  ...scene,
  ...(transparent && withoutGround({ ...view, ...scene })),
  dpr: view.dpr,
  colors: background ? { ...view.colors, background: background.color, light: background.light } : view.colors,
  forExport: true,
  hover: null,
  gridVisible: view.gridVisible && grid,
  edgesVisible: edges ?? scene?.edgesVisible ?? view.edgesVisible,
  axesVisible: view.axesVisible && grid,
  extrudeHandle: null,
  moveHandle: null,
  axisHandles: [],
  angleHandles: [],
  guides: null,
  pivot: null,
});

function withDepthOfField(
  renderer: CaptureSource["renderer"],
  frame: RenderFrame,
  pose: CameraPose,
  rgba: Uint8ClampedArray,
  { width, height }: CaptureOptions,
  dof: Omit<DepthOfField, "enabled">,
): Uint8ClampedArray<ArrayBuffer> {
  const eye = cameraEye(pose);
  const forward: Vec3 = vecNormalize(vecSub(pose.target, eye));
  const focusDistance = Math.max(0.001, vecDot(vecSub(dof.focusPoint ?? pose.target, eye), forward));
  const range = Math.max(frame.depth?.far ?? 1, 4 * focusDistance);
  // The frame of a parallel view puts the eye far away, where the light is reckoned from.
  const distances = renderer.renderDepthImage({ ...frame, cameraPosition: eye }, width, height, forward, range);
  return depthOfFieldBlur(rgba, distances, width, height, focusDistance, dof);
}
