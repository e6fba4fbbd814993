/*
 * Cuts a square down to the canvas and binds the id buffer's depth codes for reading there.
 */
import type { BoundDepths } from "./depth-read.ts";
import type { IdBuffer } from "./id-buffer.ts";
import type { DepthWindow } from "./pick-depths.ts";

/** Binds the depths in a square around a place on the canvas; null when it lies outside. */
export function bindDepthWindow(
  gl: WebGL2RenderingContext,
  idBuffer: IdBuffer,
  [x, y, half]: readonly [x: number, y: number, half: number],
): BoundDepths<Omit<DepthWindow, "z">> | null {
  const target = idBuffer.upToDate();
  if (!target) return null;
  // On a canvas of 100 by 80, the place (2, 10) with a half of 4 gives x0 0, y0 6, width 6 and
  // height 8.
  const x0 = Math.max(0, Math.floor(x - half));
  const y0 = Math.max(0, Math.floor(y - half));
  const width = Math.min(target.width, Math.ceil(x + half)) - x0;
  const height = Math.min(target.height, Math.ceil(y + half)) - y0;
  if (width <= 0 || height <= 0) return null;
  gl.bindFramebuffer(gl.FRAMEBUFFER, target.framebuffer);
  gl.readBuffer(gl.COLOR_ATTACHMENT1);
  // WebGL counts rows from the bottom: in that example y is 80 - 6 - 8 = 66.
  return { x: x0, y: target.height - y0 - height, place: { x0, y0, width, height } };
}
