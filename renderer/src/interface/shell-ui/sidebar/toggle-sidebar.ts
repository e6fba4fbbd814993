import { preferencesStore } from "#store/preferences/preferences-store.ts";

export const SIDEBAR_TOGGLE_SHORTCUT = "Ctrl+Shift+\\";

type KeyPress = Pick<KeyboardEvent, "ctrlKey" | "metaKey" | "shiftKey" | "altKey" | "code" | "key">;

/** The backslash lies elsewhere on many keyboards: both the key and the character count. */
export const isSidebarToggleKey = ({ ctrlKey, metaKey, shiftKey, altKey, code, key }: KeyPress): boolean =>
  (ctrlKey || metaKey) &&
  shiftKey &&
  !altKey &&
  (code === "Backslash" || code === "IntlBackslash" || key === "\\" || key === "|");

export function toggleProjectSidebar(shown?: boolean): void {
  const preferences = preferencesStore.getState();
  preferences.setPreference("projectSidebar", shown ?? !preferences.projectSidebar);
}
