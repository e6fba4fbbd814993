/**
 * What is bound for reading, in rows from the bottom up. Waits for the graphics card. Each number holds a pixel's four
 * bytes with red in the lowest one, as they lie in memory.
 */
export function readPixels(
  gl: WebGL2RenderingContext,
  x: number,
  y: number,
  width: number,
  height: number,
): Uint32Array<ArrayBuffer> {
  const pixels = new Uint32Array(width * height);
  gl.readPixels(x, y, width, height, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(pixels.buffer));
  return pixels;
}
