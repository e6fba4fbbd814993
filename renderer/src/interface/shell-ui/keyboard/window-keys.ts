/*
 * Finds the action for keys that aren't bound to a command: panels, the sidebar, the command
 * search, the shortcut overlay and committing a tool. It runs nothing itself but answers a
 * function, so the caller can prevent the browser's default first. Undefined leaves the key to the
 * commands.
 */
import { hasPanel } from "#interface/ui-modules/panels.ts";
import { isBarePress, isLetter, shortcutCharacter } from "#store/commands/key-strings.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { isSidebarToggleKey, toggleProjectSidebar } from "../sidebar/toggle-sidebar.ts";
import { uiStore } from "../ui-store.ts";

const PANEL_KEYS = new Map([
  ["s", "items"],
  ["h", "history"],
  ["p", "parameters"],
] as const);

const search = (query: string) => (): void => uiStore.getState().setCommandSearch({ query });

/** What a key does that belongs to no command. */
export function windowActionFor(event: KeyboardEvent): (() => void) | undefined {
  const { shiftKey, altKey } = event;
  const key = shortcutCharacter(event);
  const state = documentStore.getState();
  const lower = key.toLowerCase();
  if (event.ctrlKey || event.metaKey) {
    const panel = [...PANEL_KEYS].find(([letter, id]) => letter === lower && hasPanel(id))?.[1];
    // With Shift held, S is left out, while the other panel letters work with or without it.
    if (altKey && panel && !(shiftKey && panel === "items")) return () => state.togglePanel(panel);
    if (isSidebarToggleKey(event)) return () => toggleProjectSidebar();
    if (!altKey && lower === "f") return search("");
  }
  // This stands before the test for a bare press, so Enter commits with modifiers held too.
  if (key === "Enter" && state.activeTool) return () => state.commit();
  if (!isBarePress(event)) return undefined;
  if (key === "?") return () => uiStore.getState().setShortcutOverlay(!uiStore.getState().shortcutOverlay);
  if (state.activeTool || shiftKey || !isLetter(key)) return undefined;
  // With hotkeys off, a letter starts the search with itself as the query.
  if (!preferencesStore.getState().singleKeyHotkeys) return search(key);
  return lower === "x" ? search("") : undefined;
}
