/*
 * Writes the chosen theme and accent to the document's root element, the theme as a class and the
 * accent as inline custom properties. The two functions share no state, so a caller has to apply
 * each of them.
 */
import type { Preferences } from "#foundation/viewing/preferences/preferences.ts";
import type { Theme } from "#store/preferences/resolved-theme.ts";

type Accent = Preferences["accent"];

interface AccentColours {
  readonly base: string;
  readonly hoverDark: string;
  readonly hoverLight: string;
  readonly fill: string;
}

/** Blue is the style sheet's own. */
const ACCENT_COLOURS: Readonly<Record<Exclude<Accent, "blue">, AccentColours>> = {
  teal: { base: "#14b8a6", hoverDark: "#2dd4bf", hoverLight: "#0f9488", fill: "#0f766e" },
  violet: { base: "#8b5cf6", hoverDark: "#a78bfa", hoverLight: "#7c3aed", fill: "#6d28d9" },
  green: { base: "#22c55e", hoverDark: "#4ade80", hoverLight: "#16a34a", fill: "#15803d" },
  pink: { base: "#ec4899", hoverDark: "#f472b6", hoverLight: "#db2777", fill: "#be185d" },
};

/**
 * The second argument of `toggle` sets or removes the class outright, so repeated calls do no
 * harm.
 */
export function applyTheme(theme: Theme): void {
  const { classList } = document.documentElement;
  classList.toggle("ov-theme-light", theme === "light");
  classList.toggle("ov-theme-dark", theme === "dark");
}

/**
 * Needs the theme for the hover colour: teal takes #0f9488 in light and #2dd4bf in dark. After a
 * change of theme it has to run again.
 */
export function applyAccent(accent: Accent, theme: Theme): void {
  const colours = accent === "blue" ? null : ACCENT_COLOURS[accent];
  const { style } = document.documentElement;
  // An empty value removes the property.
  style.setProperty("--ov-accent-base", colours?.base ?? "");
  style.setProperty("--ov-accent-hover", colours?.[theme === "light" ? "hoverLight" : "hoverDark"] ?? "");
  style.setProperty("--ov-accent-aa-fill", colours?.fill ?? "");
}
