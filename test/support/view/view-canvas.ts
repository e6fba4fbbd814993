/**
 * A small canvas for tests of the 3D view's pictures. The view looks straight down: a millimetre is a pixel, the origin
 * is in the middle, x goes right, y goes up and z comes towards the eye.
 */
import { orthographicMatrix } from "#foundation/basics/math/matrix4.ts";
import { DEFAULT_LIGHTING, type LitBatch, type RenderFrame, type Rgb, type Rgba } from "#view/render/frame.ts";
import { ViewRenderer } from "#view/render/view-renderer.ts";

const HALF_DEPTH = 50;

export const BLACK: Rgb = [0, 0, 0];

export const frameFromAbove = (size: number, content: Partial<RenderFrame>): RenderFrame => ({
  viewProj: orthographicMatrix(size / 2, size / 2, -HALF_DEPTH, HALF_DEPTH),
  cameraPosition: [0, 0, HALF_DEPTH],
  background: BLACK,
  lit: [],
  flat: [],
  clip: { enabled: false, normal: [0, 0, 1], offset: 0 },
  depth: { near: -HALF_DEPTH, far: HALF_DEPTH, orthographic: true, worldPerPxAt1: 1 },
  lighting: { ...DEFAULT_LIGHTING, right: [1, 0, 0], up: [0, 1, 0] },
  ...content,
});

interface Rectangle {
  readonly min?: readonly [x: number, y: number];
  readonly max?: readonly [x: number, y: number];
  readonly z?: number;
}

/** Two triangles that face the eye, as corners: bottom left, bottom right, top right and top left. */
export const rectangleMesh = ({ min = [-20, -20], max = [20, 20], z = 0 }: Rectangle = {}) => ({
  positions: new Float32Array([...min, z, max[0], min[1], z, ...max, z, min[0], max[1], z]),
  indices: new Uint32Array([0, 1, 2, 0, 2, 3]),
});

export const litRectangle = (place: Rectangle, look: Partial<LitBatch> = {}): LitBatch => ({
  ...rectangleMesh(place),
  normals: new Float32Array([0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1]),
  color: [0.72, 0.74, 0.76],
  alpha: 1,
  shading: "lit",
  depthTest: true,
  depthWrite: true,
  polygonOffset: false,
  ...look,
});

export class ViewCanvas {
  readonly element = document.createElement("canvas");
  readonly size: number;
  readonly renderer: ViewRenderer;
  readonly gl: WebGL2RenderingContext;
  restored = 0;

  constructor(size = 64) {
    this.size = size;
    this.element.width = size;
    this.element.height = size;
    this.renderer = new ViewRenderer(this.element, () => (this.restored += 1));
    const gl = this.element.getContext("webgl2");
    if (!gl) throw new Error("The canvas lost its context");
    this.gl = gl;
  }

  draw(content: Partial<RenderFrame>): RenderFrame {
    const frame = frameFromAbove(this.size, content);
    this.renderer.render(frame);
    return frame;
  }

  /** One pixel, whose lower left corner is the place given. */
  pixel(x: number, y: number): Rgba {
    const pixel = new Uint8Array(4);
    const { gl, size } = this;
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    gl.readPixels(x + size / 2, y + size / 2, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
    const [red = 0, green = 0, blue = 0, alpha = 0] = pixel;
    return [red, green, blue, alpha];
  }

  /** The median of 5 × 5 pixels. */
  colour(x: number, y: number): Rgb {
    const pixels = Array.from({ length: 25 }, (_, index) =>
      this.pixel(x + (index % 5) - 2, y + Math.floor(index / 5) - 2),
    );
    const median = (channel: 0 | 1 | 2): number =>
      pixels.map((pixel) => pixel[channel]).toSorted((a, b) => a - b)[12] ?? 0;
    return [median(0), median(1), median(2)];
  }

  /** Fails when WebGL has refused anything. */
  expectNoError(): void {
    const error = this.gl.getError();
    if (error !== this.gl.NO_ERROR) throw new Error(`WebGL refused something: ${error}`);
  }

  /** Browsers keep only few graphics contexts. */
  close(): void {
    this.renderer.dispose();
    this.gl.getExtension("WEBGL_lose_context")?.loseContext();
  }
}
