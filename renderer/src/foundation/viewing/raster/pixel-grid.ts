/** What the pixels show: a picture under way, or only what stands where. The top row comes first. */
export class PixelGrid {
  width = 0;
  height = 0;
  /** Packed as by `opaquePixel`. */
  colours = new Uint32Array();
  /** From −1 near to 1 far; infinite where nothing is. */
  depths = new Float32Array();
  /** See `surfaceId`; 0 where nothing is. */
  ids = new Int32Array();

  /** Buffers that are large enough are used again: pictures of several views are drawn one after the other. */
  clear(width: number, height: number, background: number): void {
    const size = width * height;
    if (this.colours.buffer.byteLength < 4 * size) {
      this.colours = new Uint32Array(size);
      this.depths = new Float32Array(size);
      this.ids = new Int32Array(size);
    } else {
      this.colours = new Uint32Array(this.colours.buffer, 0, size);
      this.depths = new Float32Array(this.depths.buffer, 0, size);
      this.ids = new Int32Array(this.ids.buffer, 0, size).fill(0);
    }
    this.width = width;
    this.height = height;
    this.colours.fill(background);
    this.depths.fill(Infinity);
  }
}

/** Counts from 1 over the faces of all bodies. The lowest bit tells a surface that is seen from behind. */
export const surfaceId = (face: number, isBack: boolean): number => 2 * face + (isBack ? 1 : 0);
export const faceOfSurface = (id: number): number => id >> 1;
