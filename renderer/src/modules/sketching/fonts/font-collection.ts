/*
 * Opens font bytes with the reader it is given and answers one font, whether they hold a single
 * font or a collection. The collection header is checked before the reader gets the bytes, and an
 * error while the fonts are taken out is reported as the same kind of damage, with its cause.
 */
import type * as Fontkit from "fontkit";
import type { Font, FontCollection } from "fontkit";

import { dataViewOf } from "#foundation/basics/bytes/data-view-of.ts";

/** The module that reads font files. */
export type FontReader = Pick<typeof Fontkit, "create">;

const COLLECTION_TAG = 0x74746366; // "ttcf"
const HEADER_LENGTH = 12;
const MAX_FONTS = 1024;

/** Reads a font file. Of a collection, the font with that PostScript name is taken, or else the first. */
export function readFontCollection(reader: FontReader, bytes: Uint8Array, postScriptName?: string): Font {
  checkHeader(bytes);
  const opened = reader.create(bytes);
  if (!isCollection(opened)) return opened;
  const fonts = fontsOf(opened);
  const font = fonts.find((each) => each.postscriptName === postScriptName) ?? fonts[0];
  if (!font) throw damaged();
  return font;
}

const damaged = (cause?: unknown): Error => new Error("Damaged font collection", { cause });

function checkHeader(bytes: Uint8Array): void {
  // Too short to hold the count at byte 8, so the reader decides what to make of it.
  if (bytes.length < HEADER_LENGTH) return;
  const view = dataViewOf(bytes);
  if (view.getUint32(0) !== COLLECTION_TAG) return;
  const count = view.getUint32(8);
  // Each font needs a 4-byte offset after the header: 2 fonts need at least 20 bytes.
  if (count < 1 || count > MAX_FONTS || HEADER_LENGTH + 4 * count > bytes.length) throw damaged();
}

const isCollection = (opened: Font | FontCollection): opened is FontCollection => "fonts" in opened;

function fontsOf(collection: FontCollection): readonly Font[] {
  try {
    return collection.fonts;
  } catch (error) {
    throw damaged(error);
  }
}
