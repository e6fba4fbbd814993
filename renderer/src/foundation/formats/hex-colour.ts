/** "#RRGGBB" of components from 0 to 1. */
export const hexColour = (components: readonly number[]): string =>
  `#${components.map((component) => hexByte(Math.round(Math.min(1, Math.max(0, component)) * 255))).join("")}`;

const hexByte = (byte: number): string => byte.toString(16).padStart(2, "0").toUpperCase();
