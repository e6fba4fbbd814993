import { parseHexColour } from "#foundation/basics/text/hex-colour.ts";
/** "#RRGGBB" of components from 0 to 1. */
export const hexColour = (components: readonly number[]): string =>
  `#${components.map((component) => hexByte(Math.round(Math.min(1, Math.max(0, component)) * 255))).join("")}`;

const hexByte = (byte: number): string => byte.toString(16).padStart(2, "0").toUpperCase();

/** The light that a "#RRGGBB" stands for, as renderers count it; grey for anything else. */
export function srgbToLinear(colour: string): readonly number[] {
  return (parseHexColour(colour) ?? [0.72, 0.74, 0.76]).map((part) =>
    part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4,
  );
}

const GREY = [180 / 255, 180 / 255, 180 / 255] as const;

/** The channels of a colour as it is written, from 0 to 1; grey for anything but six digits. */
export const hexToRgb01 = (colour: string): readonly [red: number, green: number, blue: number] =>
  parseHexColour(colour) ?? GREY;
