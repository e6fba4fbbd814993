/*
 * Builds one command per theme choice, each of which writes the theme preference.
 */
import { ENABLED, type Command } from "#store/commands/command.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

const THEME_CHOICES = [
  { id: "light", label: "Light theme", keywords: ["light mode", "day", "bright"] },
  { id: "dark", label: "Dark theme", keywords: ["dark mode", "night"] },
  { id: "system", label: "System theme (follow the OS)", keywords: ["automatic"] },
] as const;

export const THEME_COMMANDS: readonly Command[] = THEME_CHOICES.map(({ id, label, keywords }, index) => ({
  id: `view.theme.${id}`,
  label,
  group: "view",
  adaptive: false,
  separatorBefore: index === 0,
  keywords: ["theme", "appearance", ...keywords],
  // Read from the store at each call, so the tick also follows a theme that was set elsewhere. At
  // most one of the three ids can match.
  checked: () => preferencesStore.getState().theme === id,
  availability: () => ENABLED,
  run: () => preferencesStore.getState().setPreference("theme", id),
}));
