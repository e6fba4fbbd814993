/*
 * Turns a font query of the browser's kind into a provider of installed fonts. A listing remembers
 * its fonts by id, and reading a file takes the font from there or else queries for that one name.
 * Queries have a time limit; reading the file has none.
 */
import { SYSTEM_FONT_PREFIX, type InstalledFont } from "./font-catalogue.ts";
import type { SystemFontProvider } from "./installed-fonts.ts";

/** A font as the browser lists it. */
interface LocalFont {
  readonly postscriptName: string;
  readonly fullName: string;
  readonly family: string;
  readonly style: string;
  blob(): Promise<Blob>;
}

export type LocalFontQuery = (options?: {
  readonly postscriptNames: readonly string[];
}) => Promise<readonly LocalFont[]>;

/** The query may wait for a permission that nobody gives. */
const FONT_LIST_TIMEOUT_MS = 6000;

export function localFontProvider(query: LocalFontQuery): SystemFontProvider {
  const listed = new Map<string, LocalFont>();
  return {
    async list() {
      for (const font of await inTime(query())) {
        const id = SYSTEM_FONT_PREFIX + font.postscriptName;
        // Without a PostScript name there is nothing to make an id from. Of fonts that share a
        // name the first stays, also across later listings.
        if (font.postscriptName && !listed.has(id)) listed.set(id, font);
      }
      return Array.from(listed, ([id, { postscriptName, fullName, family, style }]): InstalledFont => ({
        id,
        label: fullName || postscriptName,
        source: "system",
        family,
        style,
      }));
    },

    async bytes({ id, label }) {
      // A font found by name isn't remembered, so it doesn't turn up in `list` by this alone.
      const font =
        listed.get(id) ?? (await inTime(query({ postscriptNames: [id.slice(SYSTEM_FONT_PREFIX.length)] })))[0];
      if (!font) throw new Error(`The font "${label}" is not installed on this computer`);
      return new Uint8Array(await (await font.blob()).arrayBuffer());
    },
  };
}

const inTime = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
  new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error("Installed fonts did not answer")), FONT_LIST_TIMEOUT_MS);
    // An answer after the time limit changes nothing, since a promise settles only once.
    void answer.then(resolve, reject).finally(() => clearTimeout(timer));
  });
