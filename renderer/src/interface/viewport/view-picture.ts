import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { projectToScreen, screenRay, type Ray } from "#foundation/viewing/camera/screen-rays.ts";
import type { PickTable } from "#view/picking/pick-table.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import type { FrameDepth } from "#view/render/frame.ts";
import { ViewRenderer } from "#view/render/view-renderer.ts";
import { sceneComposer } from "#view/scene/build-scene.ts";
import type { SceneInputs } from "#view/scene/scene-inputs.ts";
import type { SnapView } from "#view/snapping/snap-view.ts";

/** More makes no difference that people see. */
const MAX_DPR = 2;

const screenDpr = (): number => Math.min(window.devicePixelRatio || 1, MAX_DPR);

interface Drawn {
  readonly pose: CameraPose;
  readonly pickTable: PickTable;
  readonly depth: FrameDepth | undefined;
}

/** The canvas of the 3D view, and what the last picture in it shows where. Places are in logical pixels of the page. */
export class ViewPicture {
  readonly #host: HTMLElement;
  readonly #renderer: ViewRenderer | null;
  readonly #compose = sceneComposer();
  #drawn: Drawn | null = null;
  #dpr = 1;

  /** Without graphics there is no picture; everything else goes on working. */
  constructor(host: HTMLElement, canvas: HTMLCanvasElement, onRestored: () => void) {
    this.#host = host;
    try {
      this.#renderer = new ViewRenderer(canvas, onRestored);
    } catch (error) {
      console.warn("The 3D view can't draw:", error);
      this.#renderer = null;
    }
  }

  get renderer(): ViewRenderer | null {
    return this.#renderer;
  }

  /** Device pixels for a logical pixel. */
  get dpr(): number {
    return this.#dpr;
  }

  /** Not after the window was moved to a screen with other pixels, where it may keep its size. */
  get fitsScreen(): boolean {
    return this.#dpr === screenDpr();
  }

  /** In logical pixels; 0 while the view isn't laid out. */
  get size(): { readonly width: number; readonly height: number } {
    return { width: this.#host.clientWidth, height: this.#host.clientHeight };
  }

  get aspect(): number {
    const { width, height } = this.size;
    return Math.max(1, width) / Math.max(1, height);
  }

  fitHost(): void {
    const { width, height } = this.size;
    this.#dpr = screenDpr();
    this.#renderer?.resize(Math.max(1, Math.round(width * this.#dpr)), Math.max(1, Math.round(height * this.#dpr)));
  }

  draw(inputs: SceneInputs): void {
    if (!this.#renderer) return;
    const { frame, pickBatches, pickTable } = this.#compose(inputs);
    const { viewProj, clip, depth } = frame;
    this.#renderer.render(frame);
    this.#renderer.renderPicking(viewProj, pickBatches, clip, this.#dpr, depth?.lineBias);
    this.#drawn = { pose: inputs.pose, pickTable, depth };
  }

  /** The depths of the last picture; null once the camera has moved on. */
  depthsFor(pose: CameraPose): FrameDepth | null {
    return this.#drawn?.pose === pose ? (this.#drawn.depth ?? null) : null;
  }

  pickAt(place: Vec2): PickTarget | null {
    const [x, y] = this.toView(place);
    const id = this.#renderer?.readPickPixel(x * this.#dpr, y * this.#dpr) ?? 0;
    return this.#drawn?.pickTable.resolve(id) ?? null;
  }

  /** What is seen within a radius, the nearest first. */
  targetsNear(place: Vec2, radiusPx: number): readonly PickTarget[] {
    const [x, y] = this.toView(place).map((part) => part * this.#dpr);
    const radius = radiusPx * this.#dpr;
    if (x === undefined || y === undefined || !this.#renderer) return [];
    const ids = this.#renderer.readPickIdsInRect(x - radius, y - radius, x + radius, y + radius, x, y);
    const near = [...ids].filter(([, squared]) => squared <= radius ** 2).toSorted(([, a], [, b]) => a - b);
    return this.#targetsOf(near.map(([id]) => id));
  }

  /** What is seen between two places, or anywhere. */
  targetsWithin(corners?: readonly [Vec2, Vec2]): readonly PickTarget[] {
    if (!this.#renderer) return [];
    const { width, height } = this.size;
    const [[x0, y0], [x1, y1]] = corners
      ? [this.toView(corners[0]), this.toView(corners[1])]
      : [
          [0, 0],
          [width, height],
        ];
    const dpr = this.#dpr;
    return this.#targetsOf([...this.#renderer.readPickIdsInRect(x0 * dpr, y0 * dpr, x1 * dpr, y1 * dpr).keys()]);
  }

  #targetsOf(ids: readonly number[]): readonly PickTarget[] {
    return ids.flatMap((id) => this.#drawn?.pickTable.resolve(id) ?? []);
  }

  /** From the page's top left corner to the view's. */
  toView([x, y]: Vec2): Vec2 {
    const { left, top } = this.#host.getBoundingClientRect();
    return [x - left, y - top];
  }

  rayAt(place: Vec2, pose: CameraPose): Ray | null {
    const [x, y] = this.toView(place);
    const { width, height } = this.size;
    return width > 0 && height > 0 ? screenRay(viewProjection(pose, width / height), x, y, width, height) : null;
  }

  /** Where a point is seen, in logical pixels of the view. */
  project(point: Vec3, pose: CameraPose): Vec2 | null {
    const { width, height } = this.size;
    return width > 0 && height > 0 ? projectToScreen(viewProjection(pose, width / height), point, width, height) : null;
  }

  snapView(pose: CameraPose): SnapView | null {
    const { left, top } = this.#host.getBoundingClientRect();
    const { width, height } = this.size;
    return width > 0 && height > 0 ? { matrix: viewProjection(pose, width / height), left, top, width, height } : null;
  }

  dispose(): void {
    this.#renderer?.dispose();
  }
}
