import { isStatic } from "../frame.ts";

import { MAX_IDLE_FRAMES } from "./buffers.ts";
import { UploadCache, type MemoryBudget } from "./upload-cache.ts";

const FLOATS_PER_TEXEL = 3;
/** Every graphics card takes textures of this width. */
const ROW_TEXELS = 2048;
const ROW_FLOATS = ROW_TEXELS * FLOATS_PER_TEXEL;

/**
 * Arrays of numbers that shaders read by their index, three to a texel. Wide lines draw many times faster this way
 * than as instances of a rectangle.
 */
export class FloatTextures {
  readonly #gl: WebGL2RenderingContext;
  readonly #cache: UploadCache<Float32Array, WebGLTexture>;
  /** Holds the arrays that are drawn once, one behind the other. */
  readonly #staged: WebGLTexture;
  readonly #stagedAt = new Map<Float32Array, number>();
  #stagedLength = 0;
  #staging = new Float32Array(ROW_FLOATS);
  uploads = 0;

  constructor(gl: WebGL2RenderingContext, budget: MemoryBudget) {
    this.#gl = gl;
    this.#cache = new UploadCache(budget, MAX_IDLE_FRAMES, (texture) => gl.deleteTexture(texture));
    this.#staged = gl.createTexture();
  }

  get size(): number {
    return this.#cache.size;
  }

  /** Forgets the arrays that were staged before. */
  clearStaged(): void {
    this.#stagedAt.clear();
    this.#stagedLength = 0;
  }

  /** An array that isn't marked static must be staged and uploaded together with others before it is bound. */
  stage(array: Float32Array): void {
    if (isStatic(array) || this.#stagedAt.has(array)) return;
    this.#stagedAt.set(array, this.#stagedLength);
    this.#stagedLength += Math.ceil(array.length / FLOATS_PER_TEXEL) * FLOATS_PER_TEXEL;
  }

  uploadStaged(): void {
    if (this.#stagedLength === 0) return;
    const gl = this.#gl;
    const rows = Math.ceil(this.#stagedLength / ROW_FLOATS);
    if (this.#staging.length < rows * ROW_FLOATS) this.#staging = new Float32Array(2 * rows * ROW_FLOATS);
    for (const [array, start] of this.#stagedAt) this.#staging.set(array, start);
    gl.bindTexture(gl.TEXTURE_2D, this.#staged);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGB32F, ROW_TEXELS, rows, 0, gl.RGB, gl.FLOAT, this.#staging);
    readUnfiltered(gl);
  }

  /** Makes an array readable on a texture unit and answers the texel at which it starts. */
  bind(array: Float32Array, unit: number): number {
    const gl = this.#gl;
    if (unit !== 0) gl.activeTexture(gl.TEXTURE0 + unit);
    const start = this.#stagedAt.get(array);
    gl.bindTexture(
      gl.TEXTURE_2D,
      start === undefined ? (this.#cache.find(array) ?? this.#upload(array)) : this.#staged,
    );
    if (unit !== 0) gl.activeTexture(gl.TEXTURE0);
    return (start ?? 0) / FLOATS_PER_TEXEL;
  }

  endFrame(): void {
    this.#cache.endFrame();
  }

  dispose(): void {
    this.#cache.dispose();
    this.#gl.deleteTexture(this.#staged);
  }

  #upload(array: Float32Array): WebGLTexture {
    const gl = this.#gl;
    const texture = gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, texture);
    const texels = Math.max(1, Math.ceil(array.length / FLOATS_PER_TEXEL));
    const width = Math.min(texels, ROW_TEXELS);
    gl.texStorage2D(gl.TEXTURE_2D, 1, gl.RGB32F, width, Math.ceil(texels / width));
    readUnfiltered(gl);
    const fullRows = Math.floor(array.length / (width * FLOATS_PER_TEXEL));
    if (fullRows > 0) gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, 0, width, fullRows, gl.RGB, gl.FLOAT, array);
    const rest = array.subarray(fullRows * width * FLOATS_PER_TEXEL);
    if (rest.length > 0) {
      const lastRow = new Float32Array(width * FLOATS_PER_TEXEL);
      lastRow.set(rest);
      gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, fullRows, width, 1, gl.RGB, gl.FLOAT, lastRow);
    }
    this.#cache.add(array, texture, array.byteLength);
    this.uploads += 1;
    return texture;
  }
}

function readUnfiltered(gl: WebGL2RenderingContext): void {
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.NEAREST);
}
