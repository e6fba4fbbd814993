import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { ClipPlane, PickBatch, RenderFrame } from "./frame.ts";
import { GraphicsSession } from "./graphics-session.ts";
import type { RenderTarget } from "./graphics/render-target.ts";
import { CONTEXT_LOST, maxImageSize, readImage, readImageLater, type ImagePixels } from "./images/offscreen-image.ts";
import type { CoarseDepthMap, DepthWindow } from "./picking/pick-depths.ts";
import { readPickIdsInRect, readPickPixel } from "./picking/pick-reads.ts";

export interface RenderStats {
  readonly frames: number;
  /** How long the last frame took to hand over; the graphics card goes on by itself. */
  readonly lastCpuMs: number;
  /** What was copied to the graphics memory to stay there. */
  readonly uploadsLastFrame: number;
  readonly drawCalls: number;
  readonly cachedBuffers: number;
  readonly cachedBytes: number;
  readonly ambientOcclusion: boolean;
  readonly shadowMap: boolean;
  /** How often the pick ids were drawn since the start. */
  readonly idPasses: number;
}

const NO_STATS: RenderStats = {
  frames: 0,
  lastCpuMs: 0,
  uploadsLastFrame: 0,
  drawCalls: 0,
  cachedBuffers: 0,
  cachedBytes: 0,
  ambientOcclusion: false,
  shadowMap: false,
  idPasses: 0,
};

/**
 * Draws the 3D view into a canvas, and answers what lies under the pointer. When the browser takes the graphics context
 * away, everything is set up again as soon as it is back, and `onRestored` asks for a new frame; until then nothing is
 * drawn and nothing is found.
 */
export class ViewRenderer {
  readonly #gl: WebGL2RenderingContext;
  readonly #canvas: HTMLCanvasElement;
  readonly #onRestored: () => void;
  #session: GraphicsSession | null;
  #stats = NO_STATS;

  constructor(canvas: HTMLCanvasElement, onRestored: () => void = () => {}) {
    const gl = canvas.getContext("webgl2", {
      alpha: false,
      antialias: true,
      preserveDrawingBuffer: true,
      stencil: true,
    });
    if (!gl) throw new Error("The graphics context is not available.");
    this.#gl = gl;
    this.#canvas = canvas;
    this.#onRestored = onRestored;
    this.#session = gl.isContextLost() ? null : new GraphicsSession(gl);
    canvas.addEventListener("webglcontextlost", this.#lose);
    canvas.addEventListener("webglcontextrestored", this.#restore);
  }

  render(frame: RenderFrame): void {
    const session = this.#session;
    if (!session) return;
    const { graphics, painter, idBuffer } = session;
    const start = performance.now();
    const uploads = graphics.uploads;
    const drawCalls = graphics.vertices.drawCalls;
    const ambientOcclusion = painter.paint(frame, {
      framebuffer: null,
      width: this.#gl.drawingBufferWidth,
      height: this.#gl.drawingBufferHeight,
    });
    graphics.endFrame();
    this.#stats = {
      frames: this.#stats.frames + 1,
      lastCpuMs: performance.now() - start,
      uploadsLastFrame: graphics.uploads - uploads,
      drawCalls: graphics.vertices.drawCalls - drawCalls,
      cachedBuffers: graphics.cachedArrays,
      cachedBytes: graphics.cachedBytes,
      ambientOcclusion,
      shadowMap: painter.hasShadowMap,
      idPasses: idBuffer.passes,
    };
  }

  renderStats(): RenderStats {
    return { ...this.#stats, idPasses: this.#session?.idBuffer.passes ?? 0 };
  }

  /** In device pixels. */
  resize(width: number, height: number): void {
    const canvas = this.#canvas;
    // Setting a size clears the canvas, even when it stays the same.
    if (canvas.width !== width) canvas.width = width;
    if (canvas.height !== height) canvas.height = height;
  }

  /** Says what can be hit in the frame just drawn; costs nothing until somebody asks. */
  renderPicking(
    viewProj: Matrix4,
    batches: readonly PickBatch[],
    clip: ClipPlane,
    pxScale = 1,
    lineBias = 1.5e-4,
  ): void {
    this.#session?.idBuffer.show({ viewProj, batches, clip, pxScale, lineBias });
  }

  /** The pick id at a place in device pixels from the canvas's top left corner; 0 is nothing. */
  readPickPixel(x: number, y: number): number {
    return this.#session ? readPickPixel(this.#gl, this.#session.idBuffer, x, y) : 0;
  }

  /**
   * Every pick id in a rectangle between two corners, with the square of its smallest distance to a point: the middle of
   * the rectangle, unless another one is given.
   */
  readPickIdsInRect(
    x0: number,
    y0: number,
    x1: number,
    y1: number,
    cx = (x0 + x1) / 2,
    cy = (y0 + y1) / 2,
  ): Map<number, number> {
    return this.#session
      ? readPickIdsInRect(this.#gl, this.#session.idBuffer, { x0, y0, x1, y1 }, [cx, cy])
      : new Map<number, number>();
  }

  /** The depths in the square that reaches `half` device pixels from a place in all directions. */
  readPickDepthWindow(x: number, y: number, half: number): DepthWindow | null {
    return this.#session?.depthWindow.read(x, y, half) ?? null;
  }

  /** Starts the same read without waiting; false when it can't be started. */
  requestPickDepthWindow(x: number, y: number, half: number): boolean {
    return this.#session?.depthWindow.request(x, y, half) ?? false;
  }

  /** What was requested for just these numbers, once it has arrived. */
  takePickDepthWindow(x: number, y: number, half: number): DepthWindow | null {
    return this.#session?.depthWindow.take(x, y, half) ?? null;
  }

  cancelPickDepthWindow(): void {
    this.#session?.depthWindow.cancel();
  }

  /** The nearest depth in each block of this many device pixels, over the whole canvas. */
  readPickDepthCoarse(block: number): CoarseDepthMap | null {
    return this.#session?.coarseDepths.read(block) ?? null;
  }

  requestPickDepthCoarse(block: number): boolean {
    return this.#session?.coarseDepths.request(block) ?? false;
  }

  takePickDepthCoarse(block: number): CoarseDepthMap | null {
    return this.#session?.coarseDepths.take(block) ?? null;
  }

  cancelPickDepthCoarse(): void {
    this.#session?.coarseDepths.cancel();
  }

  /** The longest edge that an image may have. */
  maxImageSize(): number {
    // A lost context answers 0.
    if (!this.#session) throw new Error(CONTEXT_LOST);
    return maxImageSize(this.#gl);
  }

  /**
   * Draws beside the canvas and waits for the picture: its bytes with the top row first. Where a transparent image isn't
   * fully covered, its colours are multiplied by their alpha.
   */
  renderImage(frame: RenderFrame, width: number, height: number, transparent: boolean): ImagePixels {
    return readImage(this.#gl, { width, height }, this.#painterOf(frame, transparent));
  }

  /** The same without holding up the program. */
  async renderImageAsync(
    frame: RenderFrame,
    width: number,
    height: number,
    transparent: boolean,
  ): Promise<ImagePixels> {
    return readImageLater(this.#gl, { width, height }, this.#painterOf(frame, transparent));
  }

  /** How far the surfaces lie in front of the eye; see `DistanceImages`. */
  renderDepthImage(frame: RenderFrame, width: number, height: number, forward: Vec3, scale: number): Float32Array {
    if (!this.#session) throw new Error(CONTEXT_LOST);
    return this.#session.distances.read(frame, { width, height }, forward, scale);
  }

  /** The context stays with the canvas, whose next renderer uses it again. */
  dispose(): void {
    this.#canvas.removeEventListener("webglcontextlost", this.#lose);
    this.#canvas.removeEventListener("webglcontextrestored", this.#restore);
    this.#session?.dispose();
    this.#session = null;
  }

  #painterOf(frame: RenderFrame, transparent: boolean): (target: RenderTarget) => void {
    const painter = this.#session?.painter;
    if (!painter) throw new Error(CONTEXT_LOST);
    return (target) => painter.paint(frame, { ...target, transparent });
  }

  readonly #lose = (event: Event): void => {
    // Without this the browser never gives the context back.
    event.preventDefault();
    this.#session = null;
  };

  readonly #restore = (): void => {
    this.#session = new GraphicsSession(this.#gl);
    this.#onRestored();
  };
}
