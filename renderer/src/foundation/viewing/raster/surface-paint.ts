import { BRIGHTEST } from "./brightness.ts";
import { opaquePixel, pixelOfBytes, type Rgb } from "./colours.ts";

export const SHADES_PER_LEVEL = 4096;

/** How a surface colours the pixels that it covers. */
export interface SurfacePaint {
  /** The pixels for its degrees of brightness. */
  readonly shades: Uint32Array;
  /** Lets through what is behind the surface; null for solid ones. */
  readonly blend: ((below: number, pixel: number) => number) | null;
}

export const shadeOf = ([red, green, blue]: Rgb, brightness: number): number =>
  opaquePixel([red * brightness, green * brightness, blue * brightness]);

export const surfacePaint = (colour: Rgb, isSeeThrough: boolean): SurfacePaint => ({
  shades: Uint32Array.from({ length: Math.ceil(BRIGHTEST * SHADES_PER_LEVEL) + 2 }, (_, at) =>
    shadeOf(colour, (at + 0.5) / SHADES_PER_LEVEL),
  ),
  blend: isSeeThrough ? blendOver : null,
});

const SEE_THROUGH = 0.2;
const LEAST_ALPHA = Math.round(0.55 * 255);

function blendOver(below: number, pixel: number): number {
  const mixed = (shift: number): number => {
    const [old, added] = [(below >>> shift) & 255, (pixel >>> shift) & 255];
    return Math.round(old + (added - old) * SEE_THROUGH);
  };
  return pixelOfBytes(mixed(0), mixed(8), mixed(16), Math.max(below >>> 24, LEAST_ALPHA));
}
