/*
 * Has the id buffer brought up to date, then draws its depth codes into a smaller colour target,
 * one pixel for each block, and leaves that target bound for the reader. The target is kept and
 * made anew only when its size changes.
 */
import { REPLACE } from "../graphics/draw-state.ts";
import type { Graphics } from "../graphics/graphics.ts";
import { bindTarget } from "../graphics/render-target.ts";
import { createTextureTarget, deleteTextureTarget, type TextureTarget } from "../graphics/texture-target.ts";
import { MAX_DEPTH_BLOCK } from "../shaders/nearest-depth.ts";

import type { BoundDepths } from "./depth-read.ts";
import type { IdBuffer } from "./id-buffer.ts";
import type { CoarseDepthMap } from "./pick-depths.ts";

/** Shrinks the depths of the whole canvas on the graphics card, so that only few have to be read. */
export class CoarseDepths {
  readonly #graphics: Graphics;
  #target: TextureTarget | null = null;

  constructor(graphics: Graphics) {
    this.#graphics = graphics;
  }

  /** Draws and binds the nearest depth in each block of this many pixels. */
  bind(idBuffer: IdBuffer, pixels: number): BoundDepths<Omit<CoarseDepthMap, "z">> | null {
    // Has to come before the own target is bound, since a redraw of the ids leaves no framebuffer
    // bound.
    const source = idBuffer.upToDate();
    if (!source) return null;
    const { gl, programs, states, vertices } = this.#graphics;
    // The block may differ from what was asked for, 0.3 becoming 1, so readers have to go by the
    // one in `place`.
    const block = Math.min(Math.max(Math.round(pixels), 1), MAX_DEPTH_BLOCK);
    const [width, height] = [Math.ceil(source.width / block), Math.ceil(source.height / block)];
    const target = this.#targetOf(width, height);
    if (!target) return null;
    bindTarget(gl, target);
    gl.bindTexture(gl.TEXTURE_2D, source.depths);
    states.use(REPLACE);
    programs.nearestDepth.use();
    programs.nearestDepth.integer("uBlock", block);
    vertices.drawVertices(3);
    gl.bindTexture(gl.TEXTURE_2D, null);
    // Blocks are counted from the bottom, so the topmost may stick out: 600 rows in blocks of 16
    // give 38 blocks or 608 rows, and an offset of -8.
    return { x: 0, y: 0, place: { width, height, block, offsetY: source.height - height * block } };
  }

  dispose(): void {
    deleteTextureTarget(this.#graphics.gl, this.#target);
  }

  #targetOf(width: number, height: number): TextureTarget | null {
    if (this.#target?.width !== width || this.#target.height !== height) {
      deleteTextureTarget(this.#graphics.gl, this.#target);
      this.#target = createTextureTarget(this.#graphics.gl, "colours", width, height);
    }
    return this.#target;
  }
}
