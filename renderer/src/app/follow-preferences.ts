/*
 * Carries preferences over to the page's colours, the document's grid and the shortcut table.
 * Everything is applied once at the start, then again from subscriptions that compare each
 * preference with its previous value. The function returned ends all the subscriptions together.
 */
import { applyShortcutOverrides } from "#store/commands/shortcuts.ts";
import { documentStore } from "#store/document/document-store.ts";
import { endingAll } from "#store/observable.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { resolvedTheme, subscribeTheme } from "#store/preferences/resolved-theme.ts";

import { applyAccent, applyTheme } from "./apply-theme.ts";
import { watchInputEnvironment } from "./watch-input-environment.ts";

/** Applies the preferences that act outside the stores, now and whenever they change. */
export function followPreferences(): () => void {
  applyColours();
  const { gridVisible, gridStep } = preferencesStore.getState();
  // Taken once and kept for the subscription below, which uses only its setters and reads no
  // values from it.
  const view = documentStore.getState();
  view.setGridVisible(gridVisible);
  view.setGridStep(gridStep);
  applyShortcutOverrides(preferencesStore.getState().shortcuts);
  return endingAll([
    watchInputEnvironment(window),
    subscribeTheme(applyColours),
    preferencesStore.subscribe((preferences, previous) => {
      if (preferences.accent !== previous.accent) applyColours();
      if (preferences.shortcuts !== previous.shortcuts) applyShortcutOverrides(preferences.shortcuts);
      // Each by itself: the other may have been changed for this project only.
      if (preferences.gridVisible !== previous.gridVisible) view.setGridVisible(preferences.gridVisible);
      if (preferences.gridStep !== previous.gridStep) view.setGridStep(preferences.gridStep);
    }),
  ]);
}

/**
 * The accent depends on the theme as well: teal's hover colour is #2dd4bf on dark and #0f9488 on
 * light. A change of either therefore applies both.
 */
function applyColours(): void {
  const theme = resolvedTheme();
  applyTheme(theme);
  applyAccent(preferencesStore.getState().accent, theme);
}
