/** A file of some kilobytes can claim pixels that no memory holds. */
const MOST_PIXELS = 150e6;

export interface PictureSize {
  readonly width: number;
  readonly height: number;
}

export const hasTooManyPixels = ({ width, height }: PictureSize): boolean => width * height > MOST_PIXELS;

export const tooManyPixels = ({ width, height }: PictureSize): Error =>
  new Error(`The picture is too large (${width} × ${height} px; at most 150 megapixels).`);
