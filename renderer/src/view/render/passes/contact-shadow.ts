import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";

import type { ContactShadow, RenderFrame } from "../frame.ts";
import { ON_SURFACES, OPAQUE, REPLACE } from "../graphics/draw-state.ts";
import type { Graphics } from "../graphics/graphics.ts";
import { bindTarget } from "../graphics/render-target.ts";
import { createTextureTarget, deleteTextureTarget, type TextureTarget } from "../graphics/texture-target.ts";
import { INPUT } from "../graphics/vertex-feed.ts";

const HEIGHTS_SIZE = 512;
const SHADE_SIZE = 128;

/** The soft shadow on the ground, from how high the bodies' undersides hang over it. */
export class ContactShadows {
  readonly #graphics: Graphics;
  #heights: TextureTarget | null = null;
  #shade: TextureTarget | null = null;
  #key: string | null = null;

  constructor(graphics: Graphics) {
    this.#graphics = graphics;
  }

  get hasMap(): boolean {
    return this.#shade !== null;
  }

  /**
   * Works out the shadow when it has changed, and answers null when that is impossible. Gives the `solid` program a
   * view of its own.
   */
  update(shadow: ContactShadow): WebGLTexture | null {
    const { gl } = this.#graphics;
    this.#heights ??= createTextureTarget(gl, "depths", HEIGHTS_SIZE, HEIGHTS_SIZE);
    this.#shade ??= createTextureTarget(gl, "colours", SHADE_SIZE, SHADE_SIZE);
    if (!this.#heights || !this.#shade) return null;
    if (shadow.key !== this.#key) {
      this.#drawHeights(shadow, this.#heights);
      this.#blur(shadow, this.#heights, this.#shade);
      this.#key = shadow.key;
    }
    return this.#shade.texture;
  }

  draw(frame: RenderFrame, shadow: ContactShadow, shade: WebGLTexture): void {
    const { gl, programs, states, vertices } = this.#graphics;
    const { contactShadow } = programs;
    const { min, max, z } = shadow;
    states.use(ON_SURFACES);
    contactShadow.use();
    contactShadow.matrix("uViewProj", frame.viewProj);
    contactShadow.pair("uMin", ...min);
    contactShadow.pair("uMax", ...max);
    contactShadow.number("uStrength", shadow.strength);
    contactShadow.number("uPool", shadow.pool ?? 0);
    gl.bindTexture(gl.TEXTURE_2D, shade);
    const [[left, front], [right, back]] = [min, max];
    const ground = [left, front, z, right, front, z, right, back, z, left, front, z, right, back, z, left, back, z];
    vertices.input(INPUT.position, 3, new Float32Array(ground));
    vertices.drawVertices(6);
    gl.bindTexture(gl.TEXTURE_2D, null);
  }

  dispose(): void {
    deleteTextureTarget(this.#graphics.gl, this.#heights);
    deleteTextureTarget(this.#graphics.gl, this.#shade);
  }

  #drawHeights(shadow: ContactShadow, heights: TextureTarget): void {
    const { gl, programs, states, vertices } = this.#graphics;
    bindTarget(gl, heights);
    states.use(OPAQUE);
    gl.clear(gl.DEPTH_BUFFER_BIT);
    programs.solid.use();
    programs.solid.matrix("uViewProj", fromBelow(shadow));
    programs.solid.flag("uClipEnabled", false);
    for (const caster of shadow.casters) vertices.drawShape(caster);
  }

  #blur(shadow: ContactShadow, heights: TextureTarget, shade: TextureTarget): void {
    const { gl, programs, states, vertices } = this.#graphics;
    const { contactBlur } = programs;
    const [width, depth] = [shadow.max[0] - shadow.min[0], shadow.max[1] - shadow.min[1]];
    const size = Math.max(width, depth);
    bindTarget(gl, shade);
    states.use(REPLACE);
    contactBlur.use();
    contactBlur.number("uRange", heightRange(shadow));
    contactBlur.number("uFade", Math.max(0.5, 0.06 * size));
    contactBlur.pair("uBlur", (0.08 * size) / width, (0.08 * size) / depth);
    contactBlur.number("uSize", SHADE_SIZE);
    gl.bindTexture(gl.TEXTURE_2D, heights.texture);
    vertices.drawVertices(3);
    gl.bindTexture(gl.TEXTURE_2D, null);
  }
}

/** The heights that depths from 0 to 1 stand for; a hundredth of it lies below the ground. */
const heightRange = ({ top, z }: ContactShadow): number => Math.max(0.001, top - z) * 1.01 + 0.001;

/** Straight up from under the ground, so that the lowest point of each body wins. */
function fromBelow(shadow: ContactShadow): Matrix4 {
  const { min, max, z } = shadow;
  const range = heightRange(shadow);
  const bottom = z - 0.01 * range;
  const [width, height] = [max[0] - min[0], max[1] - min[1]];
  const matrix = new Float32Array(16);
  matrix[0] = 2 / width;
  matrix[5] = 2 / height;
  matrix[10] = 2 / range;
  matrix.set([-(min[0] + max[0]) / width, -(min[1] + max[1]) / height, -1 - (2 * bottom) / range, 1], 12);
  return matrix;
}
