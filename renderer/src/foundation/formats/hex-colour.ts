/** "#RRGGBB" of components from 0 to 1. */
export const hexColour = (components: readonly number[]): string =>
  `#${components.map((component) => hexByte(Math.round(Math.min(1, Math.max(0, component)) * 255))).join("")}`;

const hexByte = (byte: number): string => byte.toString(16).padStart(2, "0").toUpperCase();

/** The light that a "#RRGGBB" stands for, as renderers count it; grey for anything else. */
export function srgbToLinear(colour: string): readonly number[] {
  const digits = /^#?([\da-f]{2})([\da-f]{2})([\da-f]{2})/iu.exec(colour)?.slice(1);
  return (digits?.map((pair) => Number.parseInt(pair, 16) / 255) ?? [0.72, 0.74, 0.76]).map((part) =>
    part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4,
  );
}

const GREY = [180 / 255, 180 / 255, 180 / 255] as const;

/** The channels of a colour as it is written, from 0 to 1; grey for anything but six digits. */
export function hexToRgb01(colour: string): readonly [red: number, green: number, blue: number] {
  if (!/^#?[\da-f]{6}$/iu.test(colour)) return GREY;
  const bits = Number.parseInt(colour.slice(-6), 16);
  return [(bits >> 16) / 255, ((bits >> 8) & 255) / 255, (bits & 255) / 255];
}
