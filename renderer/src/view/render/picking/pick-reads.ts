import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { readPixels } from "../graphics/read-pixels.ts";

import type { IdBuffer } from "./id-buffer.ts";

/** The pick id at a place on the canvas, in device pixels from its top left corner; 0 is nothing. */
export function readPickPixel(gl: WebGL2RenderingContext, idBuffer: IdBuffer, x: number, y: number): number {
  const target = idBuffer.upToDate();
  if (!target) return 0;
  const [column, row] = [Math.round(x), Math.round(y)];
  if (column < 0 || row < 0 || column >= target.width || row >= target.height) return 0;
  return readIds(gl, target, column, row, 1, 1)[0] ?? 0;
}

/** Between two opposite corners. */
interface Rectangle {
  readonly x0: number;
  readonly y0: number;
  readonly x1: number;
  readonly y1: number;
}

/** Every pick id in a rectangle, with the square of its smallest distance to a point. */
export function readPickIdsInRect(
  gl: WebGL2RenderingContext,
  idBuffer: IdBuffer,
  { x0, y0, x1, y1 }: Rectangle,
  [cx, cy]: Vec2,
): Map<number, number> {
  const distances = new Map<number, number>();
  const target = idBuffer.upToDate();
  if (!target) return distances;
  const left = Math.max(0, Math.floor(Math.min(x0, x1)));
  const right = Math.min(target.width - 1, Math.ceil(Math.max(x0, x1)));
  const top = Math.max(0, Math.floor(Math.min(y0, y1)));
  const bottom = Math.min(target.height - 1, Math.ceil(Math.max(y0, y1)));
  if (right < left || bottom < top) return distances;
  const width = right - left + 1;
  const height = bottom - top + 1;
  const ids = readIds(gl, target, left, top, width, height);
  for (let row = 0; row < height; row += 1) {
    const dy = bottom - row - cy;
    for (let column = 0; column < width;) {
      const id = ids[row * width + column] ?? 0;
      const start = column;
      while (column < width && ids[row * width + column] === id) column += 1;
      if (id === 0) continue;
      // The nearest pixel of the run.
      const dx = Math.min(Math.max(Math.round(cx), left + start), left + column - 1) - cx;
      distances.set(id, Math.min(distances.get(id) ?? Infinity, dx * dx + dy * dy));
    }
  }
  return distances;
}

/** The id pass writes the lowest byte of each id into red. */
function readIds(
  gl: WebGL2RenderingContext,
  target: { readonly framebuffer: WebGLFramebuffer; readonly height: number },
  x: number,
  y: number,
  width: number,
  height: number,
): Uint32Array {
  gl.bindFramebuffer(gl.FRAMEBUFFER, target.framebuffer);
  gl.readBuffer(gl.COLOR_ATTACHMENT0);
  return readPixels(gl, x, target.height - y - height, width, height);
}
