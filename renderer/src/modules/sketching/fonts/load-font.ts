import type { Font } from "fontkit";

import { layoutTextOutlines, type TextAlign, type TextLayout } from "#foundation/sketch-edit/text-layout.ts";

import { fontLoads, forgetFonts, loadedFonts } from "./font-cache.ts";
import { SYSTEM_FONT_PREFIX, type PackagedFont, type SketchFont } from "./font-catalogue.ts";
import { readFontCollection } from "./font-collection.ts";
import { sketchFontById, systemFontBytes } from "./installed-fonts.ts";

/** Larger files are not read, in bytes. */
const MAX_SYSTEM_FONT_BYTES = 96 * 1024 * 1024;

/** Gives the file of a packaged font. */
export type BundledFontLoader = (font: PackagedFont) => Promise<Uint8Array>;

let loadBundledFont: BundledFontLoader | undefined;

export function setBundledFontLoader(loader: BundledFontLoader | undefined): void {
  loadBundledFont = loader;
  forgetFonts(() => true);
}

/** Large, and needed only once somebody writes a text. */
const outlineReader = () => import("fontkit");

/** All who ask for a font share one load; after a failure the next one tries again. */
export function loadSketchFont(id: string): Promise<Font> {
  const known = fontLoads.get(id);
  if (known) return known;
  const load = readFont(id);
  fontLoads.set(id, load);
  // Meanwhile the fonts may have been forgotten, and another load begun.
  const isCurrent = () => fontLoads.get(id) === load;
  load.then(
    (font) => isCurrent() && loadedFonts.set(id, font),
    () => isCurrent() && fontLoads.delete(id),
  );
  return load;
}

/** Only a font that has been loaded. */
export const loadedSketchFont = (id: string): Font | undefined => loadedFonts.get(id);

async function readFont(id: string): Promise<Font> {
  const font = sketchFontById(id);
  if (!font) throw new Error(`Unknown font "${id}"`);
  const [bytes, reader] = await Promise.all([fontBytes(font), outlineReader()]);
  return font.source === "system"
    ? readFontCollection(reader, bytes, id.slice(SYSTEM_FONT_PREFIX.length))
    : readFontCollection(reader, bytes);
}

async function fontBytes(font: SketchFont): Promise<Uint8Array> {
  if (font.source === "bundled") {
    if (!loadBundledFont) throw new Error("No font loader is installed");
    return loadBundledFont(font);
  }
  const bytes = await systemFontBytes(font);
  if (bytes.length > MAX_SYSTEM_FONT_BYTES) throw new Error(`The font file of "${font.label}" is too large to read`);
  return bytes;
}

export async function layoutSketchText(fontId: string, text: string, align?: TextAlign): Promise<TextLayout> {
  return layoutTextOutlines(await loadSketchFont(fontId), text, align);
}
