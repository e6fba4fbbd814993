/*
 * Draws the depth of those lit batches that write depth into a texture that later shading can
 * sample. The texture is kept between frames and replaced when the size of the picture changes;
 * once it can't be made, this object stops trying.
 */
import type { RenderFrame } from "../frame.ts";
import { OPAQUE } from "../graphics/draw-state.ts";
import type { Graphics } from "../graphics/graphics.ts";
import { bindTarget, type RenderTarget } from "../graphics/render-target.ts";
import { createTextureTarget, deleteTextureTarget, type TextureTarget } from "../graphics/texture-target.ts";

/** The depth image from which creases are found, of half the size of the picture. */
export class OcclusionDepth {
  readonly #graphics: Graphics;
  #target: TextureTarget | null = null;
  #isImpossible = false;

  constructor(graphics: Graphics) {
    this.#graphics = graphics;
  }

  /** Null when the frame wants no darker creases, or can't have them. */
  draw(frame: RenderFrame, { width, height }: RenderTarget): WebGLTexture | null {
    const isWanted = frame.ao && frame.depth && frame.lit.some((batch) => batch.depthWrite);
    // Rounded up, so that an odd last column is covered: 801 pixels give 401. No texture is made
    // for a frame that doesn't want one.
    const target = isWanted && this.#targetOf(Math.ceil(width / 2), Math.ceil(height / 2));
    if (!target) return null;
    const { gl, programs, states, vertices } = this.#graphics;
    bindTarget(gl, target);
    states.use(OPAQUE);
    gl.clear(gl.DEPTH_BUFFER_BIT);
    // The view isn't set here: the program must already hold the one of the frame.
    programs.solid.use();
    programs.solid.flag("uClipEnabled", frame.clip.enabled);
    for (const batch of frame.lit) if (batch.depthWrite) vertices.drawShape(batch);
    return target.texture;
  }

  dispose(): void {
    deleteTextureTarget(this.#graphics.gl, this.#target);
  }

  #targetOf(width: number, height: number): TextureTarget | null {
    if (this.#isImpossible) return null;
    // Without a target its width is undefined, which differs from any number, so this makes the
    // first one too.
    if (this.#target?.width !== width || this.#target.height !== height) {
      const { gl } = this.#graphics;
      deleteTextureTarget(gl, this.#target);
      this.#target = createTextureTarget(gl, "depths", width, height);
      this.#isImpossible = this.#target === null;
    }
    return this.#target;
  }
}
