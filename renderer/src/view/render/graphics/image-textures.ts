/*
 * Turns image sources into mipmapped textures and binds them to the active texture unit. A source
 * is uploaded when the cache doesn't hold it. The budget is infinite and entries are added with
 * size 0, so bytes set no limit here.
 */
import { MemoryBudget, UploadCache } from "./upload-cache.ts";

const MAX_IDLE_FRAMES = 240;

/** Pictures in the graphics memory. */
export class ImageTextures {
  readonly #gl: WebGL2RenderingContext;
  readonly #cache: UploadCache<TexImageSource, WebGLTexture>;
  uploads = 0;

  constructor(gl: WebGL2RenderingContext) {
    this.#gl = gl;
    this.#cache = new UploadCache(new MemoryBudget(Infinity), MAX_IDLE_FRAMES, (texture) => gl.deleteTexture(texture));
  }

  /**
   * Only the source object is looked up: while it is cached, later changes to a canvas's pixels
   * aren't uploaded.
   */
  bind(source: TexImageSource): void {
    this.#gl.bindTexture(this.#gl.TEXTURE_2D, this.#cache.find(source) ?? this.#upload(source));
  }

  endFrame(): void {
    this.#cache.endFrame();
  }

  dispose(): void {
    this.#cache.dispose();
  }

  #upload(source: TexImageSource): WebGLTexture {
    const gl = this.#gl;
    const texture = gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, texture);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, withPlainColours(source));
    // The minifying filter below reads mipmaps, and without them the texture would be incomplete.
    gl.generateMipmap(gl.TEXTURE_2D);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR_MIPMAP_LINEAR);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
    this.#cache.add(source, texture, 0);
    this.uploads += 1;
    return texture;
  }
}

/** The colours of a bitmap are usually multiplied by their alpha, which nobody can ask it; a canvas hands them out as they were. */
function withPlainColours(source: TexImageSource): TexImageSource {
  if (!(source instanceof ImageBitmap)) return source;
  const canvas = new OffscreenCanvas(source.width, source.height);
  // Without a 2D context the drawing is skipped and the canvas stays transparent.
  canvas.getContext("2d")?.drawImage(source, 0, 0);
  return canvas;
}
