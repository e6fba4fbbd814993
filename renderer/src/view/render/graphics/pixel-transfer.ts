/** Pixels on their way from the graphics card to the program, which needn't wait for them. */
export class PixelTransfer {
  readonly #gl: WebGL2RenderingContext;
  readonly #buffer: WebGLBuffer;
  #pixelCount = 0;
  #fence: WebGLSync | null = null;

  constructor(gl: WebGL2RenderingContext) {
    this.#gl = gl;
    this.#buffer = gl.createBuffer();
  }

  /** Starts to copy a rectangle of what is bound for reading; false when it can't be told when the copy is done. */
  start(x: number, y: number, width: number, height: number): boolean {
    const gl = this.#gl;
    this.cancel();
    this.#pixelCount = width * height;
    gl.bindBuffer(gl.PIXEL_PACK_BUFFER, this.#buffer);
    gl.bufferData(gl.PIXEL_PACK_BUFFER, 4 * this.#pixelCount, gl.STREAM_READ);
    gl.readPixels(x, y, width, height, gl.RGBA, gl.UNSIGNED_BYTE, 0);
    gl.bindBuffer(gl.PIXEL_PACK_BUFFER, null);
    this.#fence = gl.fenceSync(gl.SYNC_GPU_COMMANDS_COMPLETE, 0);
    gl.flush();
    return this.#fence !== null;
  }

  /** Browsers let a copy become done only between two tasks, never while one waits for it. */
  state(): "none" | "running" | "done" | "failed" {
    const gl = this.#gl;
    if (!this.#fence) return "none";
    const status = gl.clientWaitSync(this.#fence, 0, 0);
    if (status === gl.WAIT_FAILED || gl.isContextLost()) return "failed";
    return status === gl.TIMEOUT_EXPIRED ? "running" : "done";
  }

  /** As `readPixels` gives them; waits when the copy isn't done. */
  take(): Uint32Array<ArrayBuffer> {
    const gl = this.#gl;
    const pixels = new Uint32Array(this.#pixelCount);
    gl.bindBuffer(gl.PIXEL_PACK_BUFFER, this.#buffer);
    gl.getBufferSubData(gl.PIXEL_PACK_BUFFER, 0, pixels);
    gl.bindBuffer(gl.PIXEL_PACK_BUFFER, null);
    this.cancel();
    return pixels;
  }

  cancel(): void {
    this.#gl.deleteSync(this.#fence);
    this.#fence = null;
  }

  dispose(): void {
    this.cancel();
    this.#gl.deleteBuffer(this.#buffer);
  }
}
