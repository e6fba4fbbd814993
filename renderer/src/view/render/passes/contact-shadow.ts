import type { Matrix4 } from "#foundation/math/matrix4.ts";

import { createDepthTarget, deleteDepthTarget, type DepthTarget } from "../graphics/depth-target.ts";
import { ON_SURFACES, OPAQUE } from "../graphics/draw-state.ts";
import type { ContactShadow, RenderFrame } from "../frame.ts";
import type { Graphics } from "../graphics/graphics.ts";
import { bindTarget } from "../graphics/render-target.ts";
import { INPUT } from "../graphics/vertex-feed.ts";

const MAP_SIZE = 512;

/** The soft shadow on the ground, from a map of how high the bodies' undersides hang over it. */
export class ContactShadows {
  readonly #graphics: Graphics;
  #map: DepthTarget | null = null;
  #key: string | null = null;

  constructor(graphics: Graphics) {
    this.#graphics = graphics;
  }

  get hasMap(): boolean {
    return this.#map !== null;
  }

  /** Brings the map up to date, and answers null when there is none; uses the `solid` program with a view of its own. */
  update(shadow: ContactShadow): WebGLTexture | null {
    const { gl, programs, states, vertices } = this.#graphics;
    this.#map ??= createDepthTarget(gl, MAP_SIZE, MAP_SIZE);
    if (!this.#map || shadow.key === this.#key) return this.#map?.texture ?? null;
    this.#key = shadow.key;
    bindTarget(gl, this.#map);
    states.use(OPAQUE);
    gl.clear(gl.DEPTH_BUFFER_BIT);
    programs.solid.use();
    programs.solid.matrix("uViewProj", fromBelow(shadow));
    programs.solid.flag("uClipEnabled", false);
    for (const caster of shadow.casters) vertices.drawShape(caster);
    return this.#map.texture;
  }

  draw(frame: RenderFrame, shadow: ContactShadow, map: WebGLTexture): void {
    const { gl, programs, states, vertices } = this.#graphics;
    const { contactShadow } = programs;
    const { min, max, z } = shadow;
    const [width, height] = [max[0] - min[0], max[1] - min[1]];
    const size = Math.max(width, height);
    states.use(ON_SURFACES);
    contactShadow.use();
    contactShadow.matrix("uViewProj", frame.viewProj);
    contactShadow.pair("uMin", ...min);
    contactShadow.pair("uMax", ...max);
    contactShadow.number("uRange", heightRange(shadow));
    contactShadow.number("uFade", Math.max(0.5, 0.06 * size));
    contactShadow.pair("uBlur", (0.08 * size) / width, (0.08 * size) / height);
    contactShadow.number("uStrength", shadow.strength);
    contactShadow.number("uPool", shadow.pool ?? 0);
    gl.bindTexture(gl.TEXTURE_2D, map);
    const [[left, front], [right, back]] = [min, max];
    const ground = [left, front, z, right, front, z, right, back, z, left, front, z, right, back, z, left, back, z];
    vertices.input(INPUT.position, 3, new Float32Array(ground));
    vertices.drawVertices(6);
    gl.bindTexture(gl.TEXTURE_2D, null);
  }

  dispose(): void {
    deleteDepthTarget(this.#graphics.gl, this.#map);
  }
}

/** What the map's depths from 0 to 1 stand for; a hundredth of it lies below the ground. */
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
