/*
 * Puts typed arrays into WebGL buffers and binds them for a draw. A static array is uploaded once
 * and then found in a cache for as long as it stays there. Other arrays are written again at each
 * bind, into a scratch buffer chosen by slot.
 */
import { isStatic } from "../frame.ts";

import { UploadCache, type MemoryBudget } from "./upload-cache.ts";

export const MAX_IDLE_FRAMES = 120;

/** Vertices and indices in the graphics memory. */
export class Buffers {
  readonly #gl: WebGL2RenderingContext;
  readonly #cache: UploadCache<Float32Array | Uint32Array, WebGLBuffer>;
  /** For arrays that are drawn once; a draw that needs several takes a slot for each. */
  readonly #scratch = new Map<number, WebGLBuffer>();
  uploads = 0;

  constructor(gl: WebGL2RenderingContext, budget: MemoryBudget) {
    this.#gl = gl;
    this.#cache = new UploadCache(budget, MAX_IDLE_FRAMES, (buffer) => gl.deleteBuffer(buffer));
  }

  get size(): number {
    return this.#cache.size;
  }

  bindVertices(array: Float32Array, slot: number): void {
    this.#bind(this.#gl.ARRAY_BUFFER, array, slot);
  }

  /**
   * Slot -1 keeps indices apart from vertex slots, which must not be -1: WebGL forbids binding a
   * buffer to both targets.
   */
  bindIndices(array: Uint32Array): void {
    this.#bind(this.#gl.ELEMENT_ARRAY_BUFFER, array, -1);
  }

  endFrame(): void {
    this.#cache.endFrame();
  }

  dispose(): void {
    this.#cache.dispose();
    for (const buffer of this.#scratch.values()) this.#gl.deleteBuffer(buffer);
  }

  #bind(target: GLenum, array: Float32Array | Uint32Array, slot: number): void {
    const gl = this.#gl;
    const cached = this.#cache.find(array);
    if (cached) {
      gl.bindBuffer(target, cached);
    } else if (isStatic(array)) {
      const buffer = gl.createBuffer();
      gl.bindBuffer(target, buffer);
      gl.bufferData(target, array, gl.STATIC_DRAW);
      this.#cache.add(array, buffer, array.byteLength);
      this.uploads += 1;
    } else {
      // A slot's buffer is used again and its contents replaced, so two arrays bound with slot 0
      // for one draw would both read the second array.
      const buffer = this.#scratch.get(slot) ?? gl.createBuffer();
      this.#scratch.set(slot, buffer);
      gl.bindBuffer(target, buffer);
      gl.bufferData(target, array, gl.STREAM_DRAW);
    }
  }
}
