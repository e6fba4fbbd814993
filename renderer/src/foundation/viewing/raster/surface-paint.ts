import { BRIGHTEST } from "./brightness.ts";
import { opaquePixel, pixelOfBytes, type Rgb } from "./colours.ts";

export const SHADES_PER_LEVEL = 4096;

/** How a surface colours the pixels that it covers. */
export interface SurfacePaint {
  /** The pixels for its degrees of brightness. */
  readonly shades: Uint32Array;
  /** Lets through what is behind the surface; null for solid ones. */
  readonly blend: ((below: number, pixel: number) => number) | null;
  /** Seen through whatever stands before it. */
  readonly throughAll: boolean;
  /** Stands in the picture: other things are before or behind it, and lines are drawn around it. */
  readonly hasDepth: boolean;
  /** Drawn also where it is seen from behind. */
  readonly showsBacks: boolean;
}

export const shadeOf = ([red, green, blue]: Rgb, brightness: number): number =>
  opaquePixel([red * brightness, green * brightness, blue * brightness]);

const shadesOf = (colour: Rgb): Uint32Array =>
  Uint32Array.from({ length: Math.ceil(BRIGHTEST * SHADES_PER_LEVEL) + 2 }, (_, at) =>
    shadeOf(colour, (at + 0.5) / SHADES_PER_LEVEL),
  );

export function surfacePaint(colour: Rgb, opacity: number, isXray: boolean, showsBacks = true): SurfacePaint {
  const shades = shadesOf(colour);
  if (isXray) return { shades, blend: blendXray, throughAll: true, hasDepth: true, showsBacks };
  return opacity < 1
    ? { shades, blend: blendGlass(opacity), throughAll: false, hasDepth: false, showsBacks }
    : { shades, blend: null, throughAll: false, hasDepth: true, showsBacks };
}

const XRAY_SHARE = 0.2;
const XRAY_ALPHA = Math.round(0.55 * 255);

const blendXray = (below: number, pixel: number): number =>
  mixPixels(below, pixel, XRAY_SHARE, Math.max(below >>> 24, XRAY_ALPHA));

function blendGlass(opacity: number) {
  return (below: number, pixel: number): number => {
    const alpha = 255 * opacity + (below >>> 24) * (1 - opacity);
    return mixPixels(below, pixel, (255 * opacity) / alpha, Math.round(alpha));
  };
}

function mixPixels(below: number, pixel: number, share: number, alpha: number): number {
  const mixed = (shift: number): number => {
    const [old, added] = [(below >>> shift) & 255, (pixel >>> shift) & 255];
    return Math.round(old + (added - old) * share);
  };
  return pixelOfBytes(mixed(0), mixed(8), mixed(16), alpha);
}
