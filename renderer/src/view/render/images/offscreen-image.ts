import { PixelTransfer } from "../graphics/pixel-transfer.ts";
import { readPixels } from "../graphics/read-pixels.ts";
import type { RenderTarget } from "../graphics/render-target.ts";

import { topDownPixels } from "./top-down-pixels.ts";

/** Red, green, blue and alpha for each pixel, the top row first. */
export type ImagePixels = Uint8ClampedArray<ArrayBuffer>;

export interface ImageSize {
  readonly width: number;
  readonly height: number;
}

const MAX_IMAGE_EDGE = 8192;
const MAX_SAMPLES = 4;
/** Over larger buffers drivers lose the context, so the largest images get less smoothing, or none. */
const MOST_SAMPLES = 2 ** 27;

/** The longest edge that the driver can hold. */
export const maxImageSize = (gl: WebGL2RenderingContext): number =>
  Math.min(
    Number(gl.getParameter(gl.MAX_RENDERBUFFER_SIZE)),
    Number(gl.getParameter(gl.MAX_TEXTURE_SIZE)),
    MAX_IMAGE_EDGE,
  );

/** Draws beside the canvas and waits for the picture. */
export const readImage = (gl: WebGL2RenderingContext, size: ImageSize, draw: (target: RenderTarget) => void) =>
  withPicture(gl, size, draw, () =>
    topDownPixels(readPixels(gl, 0, 0, size.width, size.height), size.width, size.height),
  );

export const CONTEXT_LOST = "The graphics context was lost while rendering the image.";
const SHORT_WAITS = 30;
const MAX_WAITS = 2002;

/** Draws beside the canvas, and leaves the program free until the graphics card is done. */
export async function readImageLater(
  gl: WebGL2RenderingContext,
  size: ImageSize,
  draw: (target: RenderTarget) => void,
): Promise<ImagePixels> {
  const transfer = new PixelTransfer(gl);
  try {
    const canAsk = withPicture(gl, size, draw, () => transfer.start(0, 0, size.width, size.height));
    if (canAsk) await arrival(transfer);
    return topDownPixels(transfer.take(), size.width, size.height);
  } finally {
    transfer.dispose();
  }
}

async function arrival(transfer: PixelTransfer): Promise<void> {
  for (let waits = 1; waits <= MAX_WAITS; waits += 1) {
    const state = transfer.state();
    if (state === "failed") throw new Error(CONTEXT_LOST);
    if (state === "done") return;
    // Short pictures come back soon; for the others there is no hurry.
    // eslint-disable-next-line no-await-in-loop
    await pause(waits <= SHORT_WAITS ? 4 : 16);
  }
  throw new Error("The graphics driver did not finish the image.");
}

const pause = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => {
    setTimeout(resolve, milliseconds);
  });

/** Asked for another number than it has, a driver takes the next higher one. */
function samplesFor(gl: WebGL2RenderingContext, pixels: number): number {
  const offered: readonly number[] = [...gl.getInternalformatParameter(gl.RENDERBUFFER, gl.RGBA8, gl.SAMPLES)];
  return Math.max(0, ...offered.filter((samples) => samples <= MAX_SAMPLES && samples * pixels <= MOST_SAMPLES));
}

/** The picture is bound for reading while `read` runs, and gone afterwards. */
function withPicture<Result>(
  gl: WebGL2RenderingContext,
  { width, height }: ImageSize,
  draw: (target: RenderTarget) => void,
  read: () => Result,
): Result {
  const samples = samplesFor(gl, width * height);
  const smooth = gl.createFramebuffer();
  const picture = gl.createFramebuffer();
  const buffers: WebGLRenderbuffer[] = [];
  const attach = (framebuffer: WebGLFramebuffer, point: GLenum, format: GLenum, bufferSamples: number): void => {
    const buffer = gl.createRenderbuffer();
    buffers.push(buffer);
    gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
    gl.bindRenderbuffer(gl.RENDERBUFFER, buffer);
    gl.renderbufferStorageMultisample(gl.RENDERBUFFER, bufferSamples, format, width, height);
    gl.framebufferRenderbuffer(gl.FRAMEBUFFER, point, gl.RENDERBUFFER, buffer);
  };
  try {
    attach(picture, gl.COLOR_ATTACHMENT0, gl.RGBA8, 0);
    attach(smooth, gl.COLOR_ATTACHMENT0, gl.RGBA8, samples);
    attach(smooth, gl.DEPTH_STENCIL_ATTACHMENT, gl.DEPTH24_STENCIL8, samples);
    if (gl.checkFramebufferStatus(gl.FRAMEBUFFER) !== gl.FRAMEBUFFER_COMPLETE) {
      throw new Error(gl.isContextLost() ? CONTEXT_LOST : "The graphics driver cannot render an image of this size.");
    }
    draw({ framebuffer: smooth, width, height });
    gl.bindFramebuffer(gl.READ_FRAMEBUFFER, smooth);
    gl.bindFramebuffer(gl.DRAW_FRAMEBUFFER, picture);
    gl.blitFramebuffer(0, 0, width, height, 0, 0, width, height, gl.COLOR_BUFFER_BIT, gl.NEAREST);
    gl.bindFramebuffer(gl.FRAMEBUFFER, picture);
    return read();
  } finally {
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    gl.deleteFramebuffer(smooth);
    gl.deleteFramebuffer(picture);
    for (const buffer of buffers) gl.deleteRenderbuffer(buffer);
  }
}
