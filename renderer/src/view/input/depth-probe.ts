import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import { boundsCentre, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { pointOnRayAtDepth, viewDepth } from "#foundation/viewing/camera/camera-matrices.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import {
  NEAR_RADIUS_PX,
  nearestCoarseDepth,
  nearestScreenBoxDepth,
  surfaceDepthAt,
  type PointerDepth,
  type ScreenBox,
} from "#view/picking/pointer-depth.ts";
import type { DepthPoint } from "#view/picking/pointer-depth.ts";
import type { FrameDepth } from "#view/render/frame.ts";
import type { ViewRenderer } from "#view/render/view-renderer.ts";

type DepthReader = Pick<
  ViewRenderer,
  | "readPickDepthWindow"
  | "requestPickDepthWindow"
  | "takePickDepthWindow"
  | "cancelPickDepthWindow"
  | "readPickDepthCoarse"
  | "requestPickDepthCoarse"
  | "takePickDepthCoarse"
  | "cancelPickDepthCoarse"
>;

const COARSE_BLOCK_PX = 8;

/** The picture that the depths belong to. */
export interface DrawnPicture {
  readonly renderer: DepthReader;
  readonly depth: FrameDepth;
  /** Of the view, in logical pixels. */
  readonly size: { readonly width: number; readonly height: number };
  /** Device pixels for a logical one. */
  readonly dpr: number;
}

interface Question {
  /** In logical pixels of the view. */
  readonly place: Vec2;
  readonly pose: CameraPose;
  readonly ray: Ray;
  /** Null when the camera has moved since the last picture. */
  readonly picture: DrawnPicture | null;
  readonly visibleBodies: readonly Bounds[];
  readonly screenBoxes: () => readonly ScreenBox[];
  /** Looks far around the pointer too. */
  readonly thorough: boolean;
}

/** Finds out how deep the model lies under the pointer, or what is nearest to that. */
export class DepthProbe {
  #request: { readonly place: Vec2; readonly pose: CameraPose } | null = null;

  /** So that the answer is there when the first move of a drag asks for it. */
  prefetch(place: Vec2, pose: CameraPose, { renderer, dpr }: DrawnPicture): void {
    this.#request = null;
    const [x, y, half] = [place[0] * dpr, place[1] * dpr, NEAR_RADIUS_PX * dpr];
    if (!renderer.requestPickDepthWindow(x, y, half)) return;
    renderer.requestPickDepthCoarse(COARSE_BLOCK_PX * dpr);
    this.#request = { place, pose };
  }

  pointAt(question: Question): DepthPoint | null {
    const { pose, ray, picture, visibleBodies } = question;
    const found = (picture && this.#read(question, picture)) ?? depthOfModel(pose, visibleBodies);
    const point = pointOnRayAtDepth(pose, ray, found.depth);
    return point && { point, rule: found.rule };
  }

  #read({ place, pose, thorough, screenBoxes }: Question, picture: DrawnPicture): PointerDepth | null {
    const { renderer, depth, size, dpr } = picture;
    const request = this.#request;
    this.#request = null;
    const isPrefetched = request?.pose === pose && request.place[0] === place[0] && request.place[1] === place[1];
    const [x, y, radius] = [place[0] * dpr, place[1] * dpr, NEAR_RADIUS_PX * dpr];
    const block = COARSE_BLOCK_PX * dpr;
    try {
      const window =
        (isPrefetched ? renderer.takePickDepthWindow(x, y, radius) : null) ??
        renderer.readPickDepthWindow(x, y, radius);
      if (!window) return null;
      const near = surfaceDepthAt(window, [x, y], depth, radius);
      if (near) return near;
      const map =
        (isPrefetched ? renderer.takePickDepthCoarse(block) : null) ??
        (thorough ? renderer.readPickDepthCoarse(block) : null);
      return map && (nearestCoarseDepth(map, [x, y], depth) ?? nearestScreenBoxDepth(screenBoxes(), place, size));
    } finally {
      renderer.cancelPickDepthWindow();
      renderer.cancelPickDepthCoarse();
    }
  }
}

/** The middle of what is visible, or the camera's target when nothing is. */
function depthOfModel(pose: CameraPose, visibleBodies: readonly Bounds[]): PointerDepth {
  const bounds = joinBounds(visibleBodies);
  if (!bounds) return { depth: pose.distance, rule: "target" };
  return { depth: viewDepth(pose, boundsCentre(bounds)), rule: "model" };
}
