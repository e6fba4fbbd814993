import type { Rgb } from "../render/frame.ts";

const UNREADABLE: Rgb = [0.6, 0.6, 0.6];

/** Reads "#RRGGBB". */
export function rgbOfHex(text: string): Rgb {
  if (!/^#[\da-f]{6}$/iu.test(text)) return UNREADABLE;
  const code = Number.parseInt(text.slice(1), 16);
  return [(code >> 16) / 255, ((code >> 8) & 255) / 255, (code & 255) / 255];
}
