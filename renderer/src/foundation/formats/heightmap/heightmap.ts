/** A picture or a size that makes no relief; the message is for the user. */
export class HeightmapError extends Error {
  override readonly name = "HeightmapError";
}

export interface Heightmap {
  readonly width: number;
  readonly height: number;
  readonly bitDepth: number;
  /** As PNG counts them: 0 grey, 2 RGB, 4 grey and alpha, 6 RGBA. */
  readonly colorType: number;
  /** The brightness of each pixel from 0 to 1, row by row from the top. */
  readonly values: Float32Array;
}

/** The brightness between pixels, at fractions of the picture from its left and from its top. */
export function sampleHeightmap(
  { values, width, height }: Pick<Heightmap, "values" | "width" | "height">,
  u: number,
  v: number,
): number {
  const x = Math.min(Math.max(u, 0), 1) * (width - 1);
  const y = Math.min(Math.max(v, 0), 1) * (height - 1);
  const left = Math.floor(x);
  const right = Math.min(left + 1, width - 1);
  const top = Math.floor(y);
  const along = (row: number): number =>
    (values[row * width + left] ?? 0) * (1 - (x - left)) + (values[row * width + right] ?? 0) * (x - left);
  return along(top) * (1 - (y - top)) + along(Math.min(top + 1, height - 1)) * (y - top);
}
