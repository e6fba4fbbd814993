import { parseHexColour } from "#foundation/basics/text/hex-colour.ts";
/** From 0 to 1, as colours are written in style sheets. */
export type Rgb = readonly [red: number, green: number, blue: number];

export const EDGE_COLOUR: Rgb = [0.09, 0.1, 0.11];
export const EDGE_COLOUR_ON_DARK: Rgb = [0.86, 0.88, 0.92];
/** What is to be found at once. */
export const ACCENT_COLOUR: Rgb = [0.082, 0.592, 0.949];
const UNREADABLE: Rgb = [0.62, 0.66, 0.72];

/** In bytes. */
export const RENDER_BACKGROUNDS = {
  light: [244, 245, 247, 255],
  dark: [32, 34, 38, 255],
  transparent: [0, 0, 0, 0],
} as const;
export type RenderBackground = keyof typeof RENDER_BACKGROUNDS;

export const parseBodyColour = (text: string): Rgb => parseHexColour(text.trim()) ?? UNREADABLE;

export const mixColours = ([r, g, b]: Rgb, [red, green, blue]: Rgb, amount: number): Rgb => [
  r + (red - r) * amount,
  g + (green - g) * amount,
  b + (blue - b) * amount,
];

const byteOf = (part: number): number => Math.round(Math.min(1, Math.max(0, part)) * 255);

/** An opaque pixel as one number, whose lowest byte is red: the order in which machines store them. */
export const opaquePixel = ([red, green, blue]: Rgb): number =>
  pixelOfBytes(byteOf(red), byteOf(green), byteOf(blue), 255);

export const pixelOfBytes = (red: number, green: number, blue: number, alpha: number): number =>
  ((alpha << 24) | (blue << 16) | (green << 8) | red) >>> 0;
