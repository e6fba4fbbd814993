import { forgetFonts } from "./font-cache.ts";
import { PACKAGED_FONTS, SYSTEM_FONT_PREFIX, type InstalledFont, type SketchFont } from "./font-catalogue.ts";

/** Reaches the fonts installed on the computer, where the host can. */
export interface SystemFontProvider {
  list(): Promise<readonly InstalledFont[]>;
  /** The font's file. */
  bytes(font: InstalledFont): Promise<Uint8Array>;
}

/** What one provider has told. */
class FontListing {
  readonly provider: SystemFontProvider;
  readonly known = new Map<string, InstalledFont>();
  #pending: Promise<readonly InstalledFont[]> | undefined;

  constructor(provider: SystemFontProvider) {
    this.provider = provider;
  }

  /** Asked once, and again after a failure. */
  fonts(): Promise<readonly InstalledFont[]> {
    return (this.#pending ??= this.#list());
  }

  async #list(): Promise<readonly InstalledFont[]> {
    try {
      const fonts = (await this.provider.list()).toSorted((a, b) => a.label.localeCompare(b.label));
      for (const font of fonts) this.known.set(font.id, font);
      return fonts;
    } catch {
      this.#pending = undefined;
      return [];
    }
  }
}

let listing: FontListing | undefined;

export function setSystemFontProvider(provider: SystemFontProvider | undefined): void {
  listing = provider && new FontListing(provider);
  forgetFonts((id) => id.startsWith(SYSTEM_FONT_PREFIX));
}

export const hasSystemFonts = (): boolean => listing !== undefined;

/** The packaged fonts and, where they can be listed, the installed ones by name. */
export async function listSketchFonts(): Promise<readonly SketchFont[]> {
  return [...PACKAGED_FONTS, ...((await listing?.fonts()) ?? [])];
}

/** Without asking for those that nobody has listed yet. */
export const knownSketchFonts = (): readonly SketchFont[] => [...PACKAGED_FONTS, ...(listing?.known.values() ?? [])];

/** An installed font is also found before it is listed: documents name fonts that other computers have. */
export function sketchFontById(id: string): SketchFont | undefined {
  const known = PACKAGED_FONTS.find((font) => font.id === id) ?? listing?.known.get(id);
  if (known || !id.startsWith(SYSTEM_FONT_PREFIX) || id === SYSTEM_FONT_PREFIX) return known;
  return { id, label: id.slice(SYSTEM_FONT_PREFIX.length), source: "system" };
}

export const sketchFontLabel = (id: string): string => sketchFontById(id)?.label ?? id;

export async function systemFontBytes(font: InstalledFont): Promise<Uint8Array> {
  if (listing) return listing.provider.bytes(font);
  throw new Error(`The font "${font.label}" is not available here (installed fonts need the desktop app)`);
}
