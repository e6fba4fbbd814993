/** Window depths from 0, the near plane, to 1, in rows from the top; NaN where there is no surface. */
export interface DepthWindow {
  /** The top left corner on the canvas, in device pixels. */
  readonly x0: number;
  readonly y0: number;
  readonly width: number;
  readonly height: number;
  readonly z: Float32Array;
}

/** The nearest depth in each square block of the canvas. */
export interface CoarseDepthMap {
  /** In blocks. */
  readonly width: number;
  readonly height: number;
  /** The edge of a block in device pixels. */
  readonly block: number;
  /** Where the first row of blocks starts: above the canvas when its height is no multiple of the block. */
  readonly offsetY: number;
  readonly z: Float32Array;
}

/** From the codes of the id pass, in rows from the bottom up: 24 bits of depth under an alpha of 0 or 255. */
export function decodeDepth(codes: Uint32Array, width: number, height: number): Float32Array {
  const depths = new Float32Array(width * height);
  for (let row = 0; row < height; row += 1) {
    const source = (height - 1 - row) * width;
    for (let column = 0; column < width; column += 1) {
      const code = codes[source + column] ?? 0;
      depths[row * width + column] = code >>> 24 === 0 ? Number.NaN : (code & 0xffffff) / 0xffffff;
    }
  }
  return depths;
}
