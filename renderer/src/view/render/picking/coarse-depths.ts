import type { BoundDepths } from "./depth-read.ts";
import { OVER_EVERYTHING, type DrawState } from "../graphics/draw-state.ts";
import type { Graphics } from "../graphics/graphics.ts";
import type { IdBuffer } from "./id-buffer.ts";
import type { CoarseDepthMap } from "./pick-depths.ts";
import { bindTarget } from "../graphics/render-target.ts";
import { MAX_DEPTH_BLOCK } from "../shaders/nearest-depth.ts";

const REPLACE: DrawState = { ...OVER_EVERYTHING, blend: false };

/** Shrinks the depths of the whole canvas on the graphics card, so that only few have to be read. */
export class CoarseDepths {
  readonly #graphics: Graphics;
  readonly #framebuffer: WebGLFramebuffer;
  #image: { readonly texture: WebGLTexture; readonly width: number; readonly height: number } | null = null;

  constructor(graphics: Graphics) {
    this.#graphics = graphics;
    this.#framebuffer = graphics.gl.createFramebuffer();
  }

  /** Draws and binds the nearest depth in each block of this many pixels. */
  bind(idBuffer: IdBuffer, pixels: number): BoundDepths<Omit<CoarseDepthMap, "z">> | null {
    const source = idBuffer.upToDate();
    if (!source) return null;
    const { gl, programs, states, vertices } = this.#graphics;
    const block = Math.min(Math.max(Math.round(pixels), 1), MAX_DEPTH_BLOCK);
    const [width, height] = [Math.ceil(source.width / block), Math.ceil(source.height / block)];
    this.#resize(width, height);
    bindTarget(gl, { framebuffer: this.#framebuffer, width, height });
    gl.bindTexture(gl.TEXTURE_2D, source.depths);
    states.use(REPLACE);
    programs.nearestDepth.use();
    programs.nearestDepth.integer("uBlock", block);
    vertices.drawVertices(3);
    gl.bindTexture(gl.TEXTURE_2D, null);
    return { x: 0, y: 0, place: { width, height, block, offsetY: source.height - height * block } };
  }

  dispose(): void {
    const { gl } = this.#graphics;
    gl.deleteFramebuffer(this.#framebuffer);
    gl.deleteTexture(this.#image?.texture ?? null);
  }

  #resize(width: number, height: number): void {
    if (this.#image?.width === width && this.#image.height === height) return;
    const { gl } = this.#graphics;
    gl.deleteTexture(this.#image?.texture ?? null);
    const texture = gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, texture);
    gl.texStorage2D(gl.TEXTURE_2D, 1, gl.RGBA8, width, height);
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.#framebuffer);
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, 0);
    this.#image = { texture, width, height };
  }
}
