import { preferencesStore } from "./preferences-store.ts";

export type Theme = "light" | "dark";

/** The system's own choice; null where there is no page to ask. */
const systemPrefersDark = (): MediaQueryList | null =>
  "matchMedia" in globalThis ? matchMedia("(prefers-color-scheme: dark)") : null;

/** What the user chose, or the system's choice where they left it to that. */
export function resolvedTheme(): Theme {
  const { theme } = preferencesStore.getState();
  if (theme !== "system") return theme;
  return systemPrefersDark()?.matches === false ? "light" : "dark";
}

/** Calls back whenever the theme may be another. Answers the function that ends this. */
export function subscribeTheme(onChange: () => void): () => void {
  const system = systemPrefersDark();
  system?.addEventListener("change", onChange);
  const stopPreferences = preferencesStore.subscribe(({ theme }, previous) => {
    if (theme !== previous.theme) onChange();
  });
  return () => {
    system?.removeEventListener("change", onChange);
    stopPreferences();
  };
}
