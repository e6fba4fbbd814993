/*
 * Draws the casters from below into a height map, turns that into a map of contacts, blurs this
 * into the shade, and lays the shade over the ground as a rectangle. Each step reads the texture
 * that the step before has filled, so their order is fixed. The textures are made on the first
 * update and kept until they are disposed of, and the steps run again only when the key of the
 * shadow changes. A caller passes the texture that `update` answers on to `draw`.
 */
import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import type { ContactShadow, RenderFrame } from "../frame.ts";
import { ON_SURFACES, OPAQUE, REPLACE } from "../graphics/draw-state.ts";
import type { Graphics } from "../graphics/graphics.ts";
import { bindTarget } from "../graphics/render-target.ts";
import { createTextureTarget, deleteTextureTarget, type TextureTarget } from "../graphics/texture-target.ts";
import { INPUT } from "../graphics/vertex-feed.ts";
import { HEIGHTS_PER_PIXEL } from "../shaders/contact-shadow.ts";

const SHADE_SIZE = 128;
const HEIGHTS_SIZE = HEIGHTS_PER_PIXEL * SHADE_SIZE;

/** The soft shadow on the ground, from how high the bodies' undersides hang over it. */
export class ContactShadows {
  readonly #graphics: Graphics;
  #heights: TextureTarget | null = null;
  #contacts: TextureTarget | null = null;
  #shade: TextureTarget | null = null;
  /**
   * The key of the shadow that the shade holds; null at first, so that the first update draws.
   */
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
    // A target that couldn't be made stays null and is tried again at the next update.
    this.#heights ??= createTextureTarget(gl, "depths", HEIGHTS_SIZE, HEIGHTS_SIZE);
    this.#contacts ??= createTextureTarget(gl, "colours", SHADE_SIZE, SHADE_SIZE);
    this.#shade ??= createTextureTarget(gl, "colours", SHADE_SIZE, SHADE_SIZE);
    if (!this.#heights || !this.#contacts || !this.#shade) return null;
    // Strength and pool are read only in `draw`, so they may change under the same key; a change
    // of casters, bounds or heights needs a new one.
    if (shadow.key !== this.#key) {
      this.#drawHeights(shadow, this.#heights);
      this.#findContacts(shadow, this.#heights, this.#contacts);
      this.#blur(shadow, this.#contacts, this.#shade);
      // Set last, so that a step that throws leaves the old key and the work is done again.
      this.#key = shadow.key;
    }
    return this.#shade.texture;
  }

  /**
   * An update that redraws leaves its own target bound, so the caller has to bind the picture's
   * target before this.
   */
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
    // Two triangles that share the diagonal from the left front to the right back corner.
    const ground = [left, front, z, right, front, z, right, back, z, left, front, z, right, back, z, left, back, z];
    vertices.input(INPUT.position, 3, new Float32Array(ground));
    vertices.drawVertices(6);
    gl.bindTexture(gl.TEXTURE_2D, null);
  }

  dispose(): void {
    deleteTextureTarget(this.#graphics.gl, this.#heights);
    deleteTextureTarget(this.#graphics.gl, this.#contacts);
    deleteTextureTarget(this.#graphics.gl, this.#shade);
  }

  #drawHeights(shadow: ContactShadow, heights: TextureTarget): void {
    const { gl, programs, states, vertices } = this.#graphics;
    bindTarget(gl, heights);
    states.use(OPAQUE);
    // Clearing obeys the depth mask, so a state that writes depth has to be in use by now.
    gl.clear(gl.DEPTH_BUFFER_BIT);
    programs.solid.use();
    programs.solid.matrix("uViewProj", fromBelow(shadow));
    // The casters count whole here, even where the section cuts them in the picture.
    programs.solid.flag("uClipEnabled", false);
    for (const caster of shadow.casters) vertices.drawShape(caster);
  }

  #findContacts(shadow: ContactShadow, heights: TextureTarget, contacts: TextureTarget): void {
    const { contact } = this.#graphics.programs;
    contact.use();
    contact.number("uRange", heightRange(shadow));
    // The fade is 6% of the longer side but at least 0.5: a ground of 20 by 10 gives 1.2, one of 5
    // by 5 gives 0.5 instead of 0.3.
    contact.number("uFade", Math.max(0.5, 0.06 * Math.max(...groundSize(shadow))));
    this.#fill(contacts, heights);
  }

  #blur(shadow: ContactShadow, contacts: TextureTarget, shade: TextureTarget): void {
    const { contactBlur } = this.#graphics.programs;
    const [width, depth] = groundSize(shadow);
    const reach = 0.08 * Math.max(width, depth);
    contactBlur.use();
    // One reach in the world becomes a share of each side, so that the blur is equally wide both
    // ways on an oblong ground: 20 by 10 gives a reach of 1.6, thus 0.08 and 0.16.
    contactBlur.pair("uBlur", reach / width, reach / depth);
    contactBlur.number("uSize", SHADE_SIZE);
    this.#fill(shade, contacts);
  }

  /** With what the program in use makes of the source. */
  #fill(target: TextureTarget, source: TextureTarget): void {
    const { gl, states, vertices } = this.#graphics;
    bindTarget(gl, target);
    states.use(REPLACE);
    gl.bindTexture(gl.TEXTURE_2D, source.texture);
    vertices.drawVertices(3);
    // Left bound, the texture could be sampled while a later pass draws into it, a feedback loop
    // that WebGL rejects.
    gl.bindTexture(gl.TEXTURE_2D, null);
  }
}

const groundSize = ({ min, max }: ContactShadow): Vec2 => [max[0] - min[0], max[1] - min[1]];

/** The heights that depths from 0 to 1 stand for; a hundredth of it lies below the ground. */
const heightRange = ({ top, z }: ContactShadow): number => Math.max(0.001, top - z) * 1.01 + 0.001;

/** Straight up from under the ground, so that the lowest point of each body wins. */
function fromBelow(shadow: ContactShadow): Matrix4 {
  // Column by column, scale first and the shift in the last four entries. For x from 0 to 20 the
  // scale is 0.1 and the shift -1, so the ends land on -1 and 1. Heights grow with depth from
  // `bottom`, which puts the ground at depth 0.01 and lets the depth test keep the lowest surface.
  // The ground must have an extent on both axes, as both divide here.
  const { min, max, z } = shadow;
  const range = heightRange(shadow);
  const bottom = z - 0.01 * range;
  const [width, height] = groundSize(shadow);
  const matrix = new Float32Array(16);
  matrix[0] = 2 / width;
  matrix[5] = 2 / height;
  matrix[10] = 2 / range;
  matrix.set([-(min[0] + max[0]) / width, -(min[1] + max[1]) / height, -1 - (2 * bottom) / range, 1], 12);
  return matrix;
}
