/*
 * Gathers the shader programs, the draw states and the stores of buffers, float textures and
 * images on one WebGL2 context. Buffers and float textures share one memory budget, while images
 * have their own; so the cached bytes and arrays leave images out, but the upload count includes
 * them. The end of a frame is passed on to all three stores.
 */
import { Buffers } from "./buffers.ts";
import { DrawStates } from "./draw-state.ts";
import { FloatTextures } from "./float-textures.ts";
import { ImageTextures } from "./image-textures.ts";
import { buildPrograms, type Programs } from "./programs.ts";
import { MemoryBudget } from "./upload-cache.ts";
import { VertexFeed } from "./vertex-feed.ts";

const MAX_CACHED_BYTES = 384 * 1024 * 1024;

/** What every pass draws with: a graphics context, and all that is kept in it from frame to frame. */
export class Graphics {
  readonly gl: WebGL2RenderingContext;
  readonly programs: Programs;
  readonly states: DrawStates;
  readonly buffers: Buffers;
  readonly vertices: VertexFeed;
  readonly floats: FloatTextures;
  readonly images: ImageTextures;
  /**
   * Field initialisers run before the constructor's body, so the budget exists when both stores
   * receive it.
   */
  readonly #memory = new MemoryBudget(MAX_CACHED_BYTES);

  constructor(gl: WebGL2RenderingContext) {
    this.gl = gl;
    this.programs = buildPrograms(gl);
    this.states = new DrawStates(gl);
    this.buffers = new Buffers(gl, this.#memory);
    // Needs the buffers, so it is built after them.
    this.vertices = new VertexFeed(gl, this.buffers);
    this.floats = new FloatTextures(gl, this.#memory);
    this.images = new ImageTextures(gl);
  }

  get cachedBytes(): number {
    return this.#memory.bytes;
  }

  get cachedArrays(): number {
    return this.buffers.size + this.floats.size;
  }

  get uploads(): number {
    return this.buffers.uploads + this.floats.uploads + this.images.uploads;
  }

  endFrame(): void {
    this.buffers.endFrame();
    this.floats.endFrame();
    this.images.endFrame();
  }

  dispose(): void {
    for (const program of Object.values<Programs[keyof Programs]>({ ...this.programs })) program.dispose();
    this.buffers.dispose();
    this.floats.dispose();
    this.images.dispose();
  }
}
