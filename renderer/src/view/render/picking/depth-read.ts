import { PixelTransfer } from "../graphics/pixel-transfer.ts";
import { readPixels } from "../graphics/read-pixels.ts";

import { decodeDepth } from "./pick-depths.ts";

interface Size {
  readonly width: number;
  readonly height: number;
}

/** Pixels that are bound for reading. */
export interface BoundDepths<Place extends Size> {
  /** The bottom left corner, counted from the bottom. */
  readonly x: number;
  readonly y: number;
  readonly place: Place;
}

type Depths<Place> = Place & { readonly z: Float32Array };

/** Reads depths at once, or in two steps: request them, and take them later without waiting for the graphics card. */
export class DepthRead<Key extends readonly number[], Place extends Size> {
  readonly #gl: WebGL2RenderingContext;
  readonly #bind: (...key: Key) => BoundDepths<Place> | null;
  readonly #transfer: PixelTransfer;
  #pending: { readonly key: Key; readonly place: Place } | null = null;

  constructor(gl: WebGL2RenderingContext, bind: (...key: Key) => BoundDepths<Place> | null) {
    this.#gl = gl;
    this.#bind = bind;
    this.#transfer = new PixelTransfer(gl);
  }

  read(...key: Key): Depths<Place> | null {
    const bound = this.#bind(...key);
    if (!bound) return null;
    const { x, y, place } = bound;
    const codes = readPixels(this.#gl, x, y, place.width, place.height);
    this.#gl.bindFramebuffer(this.#gl.FRAMEBUFFER, null);
    return { ...place, z: decodeDepth(codes, place.width, place.height) };
  }

  /** False when only `read` can answer. */
  request(...key: Key): boolean {
    this.cancel();
    const bound = this.#bind(...key);
    if (!bound) return false;
    const { x, y, place } = bound;
    const isStarted = this.#transfer.start(x, y, place.width, place.height);
    this.#gl.bindFramebuffer(this.#gl.FRAMEBUFFER, null);
    if (isStarted) this.#pending = { key, place };
    return isStarted;
  }

  /** Null unless just this was requested and has arrived. */
  take(...key: Key): Depths<Place> | null {
    const pending = this.#pending;
    if (!pending?.key.every((part, index) => part === key[index]) || this.#transfer.state() !== "done") return null;
    this.#pending = null;
    const { place } = pending;
    return { ...place, z: decodeDepth(this.#transfer.take(), place.width, place.height) };
  }

  cancel(): void {
    this.#pending = null;
    this.#transfer.cancel();
  }

  dispose(): void {
    this.#transfer.dispose();
  }
}
