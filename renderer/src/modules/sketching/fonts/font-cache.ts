import type { Font } from "fontkit";

/** By id, from the first request on; a failed load leaves no entry. */
export const fontLoads = new Map<string, Promise<Font>>();
/** Those that are there, for drawing without a wait. */
export const loadedFonts = new Map<string, Font>();

export function forgetFonts(isStale: (id: string) => boolean): void {
  for (const fonts of [fontLoads, loadedFonts]) {
    for (const id of fonts.keys()) if (isStale(id)) fonts.delete(id);
  }
}
