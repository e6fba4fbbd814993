/*
 * Turns colour text into numbers, with a grey for text that can't be parsed.
 */
import { parseHexColour } from "#foundation/basics/text/hex-colour.ts";
import type { Rgb } from "#view/render/frame.ts";

const UNREADABLE: Rgb = [0.6, 0.6, 0.6];

/** Reads "#RRGGBB". */
export const rgbOfHex = (text: string): Rgb => parseHexColour(text) ?? UNREADABLE;
