/*
 * Holds the font listing in React state, beginning with the fonts already known; load replaces it
 * with the answer of listSketchFonts.
 */
import { useCallback, useEffect, useRef, useState } from "react";

import type { SketchFont } from "../fonts/font-catalogue.ts";
import { hasSystemFonts, knownSketchFonts, listSketchFonts } from "../fonts/installed-fonts.ts";

export interface FontChoices {
  readonly fonts: readonly SketchFont[];
  readonly state: "idle" | "loading" | "failed";
  readonly load: () => void;
}

const hasInstalled = (fonts: readonly SketchFont[]): boolean => fonts.some(({ source }) => source === "system");

/** The installed fonts are asked for once a text is being written, and again only at the user's wish. */
export function useFontChoices(isWriting: boolean): FontChoices {
  const [listing, setListing] = useState<Omit<FontChoices, "load">>(() => ({
    fonts: knownSketchFonts(),
    state: "idle",
  }));
  const load = useCallback((): void => {
    // The fonts so far stay in the list while loading, so the menu doesn't empty.
    setListing(({ fonts }) => ({ fonts, state: "loading" }));
    // An answer with bundled fonts alone is shown but counts as "failed"; one system font makes it
    // "idle".
    void listSketchFonts().then((fonts) => setListing({ fonts, state: hasInstalled(fonts) ? "idle" : "failed" }));
  }, []);
  // A ref, as setting it must not cause another render.
  const hasAsked = useRef(false);
  useEffect(() => {
    if (!isWriting || hasAsked.current || !hasSystemFonts()) return;
    hasAsked.current = true;
    load();
  }, [isWriting, load]);
  return { ...listing, load };
}
