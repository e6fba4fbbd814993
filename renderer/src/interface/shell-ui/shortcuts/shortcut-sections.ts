/*
 * Builds the titled rows of the shortcut sheet from the preferences and the command list.
 * Navigation and touch rows are written out here, with the gestures of the chosen navigation
 * preset mixed in; the other sections are gathered from the commands by their group. Nothing is
 * cached, so a caller has to ask again after a change.
 */
import { describeNavigationPreset, navigationPresetById } from "#foundation/viewing/input/navigation.ts";
import { twistRollEnabled, type Preferences } from "#foundation/viewing/preferences/preferences.ts";
import { isOffered } from "#interface/ui-modules/offered-commands.ts";
import { hasPanel } from "#interface/ui-modules/panels.ts";
import { commandList } from "#store/commands/command-registry.ts";

type Row = readonly [label: string, keys: string];

export interface ShortcutSection {
  readonly title: string;
  readonly rows: readonly Row[];
}

/**
 * The order here is the order of the sections, and each name must equal a command's group:
 * commands of a group that is not listed are left out of the sheet.
 */
const GROUP_TITLES = {
  tools: "Tools",
  transform: "Transform",
  sketch: "Sketch",
  edit: "Edit & selection",
  view: "View",
  display: "Display",
  modes: "Modes",
  file: "File",
};
/**
 * Takes the place of the preset's plain "Box select", matched by that exact text.
 */
const BOX_SELECT = "Box select (towards the right: inside, towards the left: touching)";
const SEARCH_BY_HOTKEY: readonly Row[] = [
  ["Command search", "X"],
  ["Type a command name (letters in quick succession)", "Search"],
];

/**
 * With single-key hotkeys on, the search has a key of its own and names are typed in quick
 * succession; with them off, a letter is enough to start it.
 */
const navigationRows = ({ navigationPreset, singleKeyHotkeys }: Preferences): readonly Row[] => [
  ["Select", "Click"],
  ...describeNavigationPreset(navigationPresetById(navigationPreset)).map(({ action, gesture }): Row => [
    action === "Box select" ? BOX_SELECT : action,
    gesture,
  ]),
  ["Zoom at the cursor", "Wheel"],
  ["Zoom to fit", "Double middle click"],
  ["Context menu", "Right click"],
  ["Box filter while dragging", "Tab / A / B / F / E"],
  ["Add to selection", "Shift+Click"],
  ["Select whole body", "Double-click"],
  ["Look at face under the pointer", "Space"],
  ["Command search", "Ctrl+F"],
  ...(singleKeyHotkeys ? SEARCH_BY_HOTKEY : [["Command search", "Type a letter"] as const]),
  ["Items panel", "Ctrl+Alt+S"],
  ["History panel", "Ctrl+Alt+H"],
  ...(hasPanel("parameters") ? [["Parameters panel", "Ctrl+Alt+P"] as const] : []),
];

const touchRows = (preferences: Preferences): readonly Row[] => [
  ["Orbit", "One finger"],
  [twistRollEnabled(preferences) ? "Pan, zoom, roll" : "Pan, zoom", "Two fingers"],
  ["Select (taps add up)", "Tap"],
  ["Look at face / fit view", "Double tap"],
  ["Context menu / box", "Long press"],
  ["Undo", "Two-finger tap"],
  ["Redo", "Three-finger tap"],
  ["Undo / redo", "Three-finger swipe"],
  ["Line, arc, circle, rectangle", "Pen stroke"],
  ["Erase sketch curves", "Scribble"],
  ["Orbit / pan / zoom (Windows pen)", "Shift / Ctrl / Alt"],
];

/** The gestures, then the keys of the commands as they are now, group by group. */
export function shortcutSections(preferences: Preferences): readonly ShortcutSection[] {
  // Only a bare capital letter depends on the preference: with hotkeys off "E" is dropped, while
  // "Ctrl+E" and "F2" stay.
  const works = (key: string): boolean => preferences.singleKeyHotkeys || !/^[A-Z]$/u.test(key);
  const groups = Object.entries(GROUP_TITLES).map(([id, title]) => ({
    title,
    rows: commandList
      .filter(isOffered)
      .flatMap(({ group, label, shortcut }): Row[] =>
        group === id && shortcut && works(shortcut) ? [[label, shortcut]] : [],
      ),
  }));
  // A group left without rows is dropped, so no heading stands alone.
  return [
    { title: "Navigation & selection", rows: navigationRows(preferences) },
    { title: "Touch and pen", rows: touchRows(preferences) },
    ...groups.filter(({ rows }) => rows.length > 0),
  ];
}
