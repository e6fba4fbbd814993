/*
 * Keeps components in step with CSS media queries, and derives the phone layout from two of them.
 */
import { useCallback, useSyncExternalStore } from "react";

export function useMediaQuery(query: string): boolean {
  // Stable for the same query; a new function would make React subscribe again at every render.
  const subscribe = useCallback(
    (onChange: () => void) => {
      const list = matchMedia(query);
      list.addEventListener("change", onChange);
      return () => list.removeEventListener("change", onChange);
    },
    [query],
  );
  return useSyncExternalStore(subscribe, () => matchMedia(query).matches);
}

export type PhoneLayout = "portrait" | "landscape" | null;

export function usePhoneLayout(): PhoneLayout {
  const isNarrow = useMediaQuery("(max-width: 599px)");
  const isLow = useMediaQuery("(max-height: 499px)");
  // Width decides first: 500 by 400 is portrait, 700 by 400 landscape, 700 by 600 null.
  if (isNarrow) return "portrait";
  return isLow ? "landscape" : null;
}
